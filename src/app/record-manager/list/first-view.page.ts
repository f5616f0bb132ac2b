import { ChangeDetectionStrategy, Component, effect, inject } from '@angular/core';
import { Router } from '@angular/router';

import { RecordViewService } from '../../record-views/record-view.service';
import { PageComponent } from '../../shared/page/page.component';

/** The records area without a view leads to the user's first one, as soon as that is known; who has none sees all stays. */
@Component({
  selector: 'app-first-view',
  imports: [PageComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<app-page heading="Records" [loading]="true" />`,
})
export class FirstViewComponent {
  constructor() {
    const views = inject(RecordViewService);
    const router = inject(Router);
    effect(() => {
      const first = views.recordViews[0];
      if (first) void router.navigate(['/main/records', first.customerrecordviewId, 'list'], { replaceUrl: true });
      else if (views.answered()) void router.navigateByUrl('/main/records/list', { replaceUrl: true });
    });
  }
}
