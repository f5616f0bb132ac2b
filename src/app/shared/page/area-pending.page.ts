/*
 * Puts a fixed message in the usual page frame; just the heading varies, taken from the data of
 * the route.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

import { EmptyStateComponent } from './empty-state.component';
import { PageComponent } from './page.component';

/** For an area whose pages are not part of the console yet. */
@Component({
  selector: 'app-area-pending',
  imports: [EmptyStateComponent, PageComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-page [heading]="area">
      <app-empty-state icon="construction" heading="Not here yet" text="This area is not part of the console yet." />
    </app-page>
  `,
})
export class AreaPendingComponent {
  /**
   * Read once, at creation. `pending` makes a separate route for each area, so one area's heading
   * isn't carried over.
   */
  readonly area = inject(ActivatedRoute).snapshot.data['area'] as string;
}
