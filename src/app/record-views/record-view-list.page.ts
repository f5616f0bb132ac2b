/*
 * Shows the customer's record views on a page where they can be opened, added and put in a new
 * order. The page works on `customerViews`, while the drawer shows the signed-in user's own views,
 * which the service keeps in a separate list with its own request. So a change made here has to
 * reload that second list too.
 */
import { Component, inject } from '@angular/core';
import { map } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { failsWith } from '../core/requests/newest';
import { listedIds } from '../core/stored-values.model';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { listParts } from '../shared/lists/list-parts';
import { orderParts } from '../shared/lists/orderable';
import { Ordering } from '../shared/lists/ordering';
import type { RecordView } from './record-view.model';
import { RecordViewService } from './record-view.service';

const recordViewFormDialog = lazyDialog(() => import('./record-view-form.dialog'));

/** Lists the customer's record views, in the order of the drawer. */
@Component({
  selector: 'app-record-view-list',
  imports: [listParts, orderParts],
  templateUrl: './record-view-list.page.html',
})
export class RecordViewListComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(RecordViewService);
  protected readonly listedIds = listedIds;

  readonly views = new Ordering<RecordView>(this.#service.customerViews, {
    id: 'customerrecordviewId',
    save: (views) => this.#saveOrder(views),
  });

  constructor() {
    this.#service._getRecordViews();
  }

  /**
   * Without an argument the form gets no id and creates a view. Both lists are loaded again
   * however the dialog was closed, because its result isn't used.
   */
  async open(view: Partial<RecordView> = {}): Promise<void> {
    await this.#dialogs.open(recordViewFormDialog, view);
    this.#service._getRecordViews();
    this.#service._getRecordViewByUserId();
  }

  #saveOrder(views: RecordView[]) {
    return this.#service._updateRecordViewsOrder(views).pipe(
      map(({ status, message }) => {
        // The request itself can succeed with another status in its body. Throwing turns this into
        // a failure for `failsWith` below, so the drawer isn't reloaded.
        if (status !== 200) throw new Error(message);
        // Updates the drawer, which shows the same views.
        this.#service._getRecordViewByUserId();
        void this.#notices.show(message);
      }),
      failsWith(() => 'Error: Please try again'),
    );
  }
}
