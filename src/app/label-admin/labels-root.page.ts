import { Component } from '@angular/core';

import { PageTabsComponent } from '../shared/page/page-tabs.component';

/** The frame of the label administration, with tabs for its pages. */
@Component({
  selector: 'app-labels-root',
  imports: [PageTabsComponent],
  template: '<app-page-tabs label="Labels" [tabs]="tabs" />',
})
export class LabelsRootComponent {
  readonly tabs = [
    { path: 'custom-labels', name: 'Custom Labels' },
    { path: 'custom-labels-reorder', name: 'Custom Labels Reorder' },
  ];
}
