/*
 * Works as a redirect that looks like an empty list while it waits. An effect follows the state of
 * the record view service and navigates away once there is a view, or an answer without one. If
 * loading fails, the page stays and offers a retry.
 */
import { Component, effect, inject } from '@angular/core';
import { Router } from '@angular/router';

import type { ListSource } from '../../core/requests/loaded-list';
import type { NavigationInfo } from '../../core/routing/navigation-info';
import { RecordViewService } from '../../record-views/record-view.service';
import { ListPageComponent } from '../../shared/lists/list-page.component';

/**
 * The start page of the records area. It opens the user's first record view when the views are loaded. Users without a view see
 * all stays.
 */
@Component({
  selector: 'app-first-view',
  imports: [ListPageComponent],
  template: `<app-list-page heading="Records" what="record views" [list]="list" />`,
})
export class FirstViewComponent {
  readonly #views = inject(RecordViewService);
  /**
   * Never has rows. It counts as loading until there is a failure, because success leaves this
   * page.
   */
  readonly list: ListSource = {
    rows: () => [],
    loading: () => !this.#views.failure(),
    failure: () => this.#views.failure(),
    retry: () => this.#views._getRecordViewByUserId(),
  };

  constructor() {
    const views = this.#views;
    const router = inject(Router);
    effect(() => {
      const first = views.startView;
      // Replacing the history entry keeps the Back button from returning here and being redirected
      // again.
      const info: NavigationInfo = { redirectedFrom: router.url };
      if (first)
        void router.navigate(['/main/records', first.customerrecordviewId, 'list'], { replaceUrl: true, info });
      else if (views.answered() && !views.failure())
        void router.navigateByUrl('/main/records/list', { replaceUrl: true, info });
    });
  }
}
