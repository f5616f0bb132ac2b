/*
 * Lists the external review sites as panels that can be edited, with a panel for a new site above
 * them. The page and its forms use the same `ReviewSitesService`, so the page reads
 * `service.sites` and passes no changes between the forms and the list. The page itself only
 * starts the loading.
 */
import { Component, inject } from '@angular/core';

import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { EditPanelComponent } from '../../shared/lists/edit-panel.component';
import { PanelListPageComponent } from '../../shared/lists/panel-list-page.component';
import { ExternalReviewSiteFormComponent } from './review-site-form.component';
import { ReviewSitesService } from './review-sites.service';

/**
 * The form in the upper panel gets no `site` and therefore adds one. Rows are tracked by their id,
 * so Angular keeps the panel of a site when an edit replaces its row object with a new one that
 * has the same id.
 */
@Component({
  selector: 'app-external-review-sites',
  imports: [EditPanelComponent, ExternalReviewSiteFormComponent, FieldHintPipe, PanelListPageComponent],
  template: `
    <app-panel-list-page
      heading="External Review Sites"
      listHeading="Edit Review Sites"
      what="review sites"
      icon="reviews"
      emptyText="Guests are asked for a review on these sites after their stay."
      [list]="service.sites"
    >
      <p aboveList class="field-hint">{{ 'guestApp' | fieldHint }}</p>
      <app-edit-panel adds aboveList heading="Add New Review Site"
        ><ng-template><external-review-site-form /></ng-template
      ></app-edit-panel>
      <div class="panels">
        @for (site of service.sites.rows(); track site.externalReviewSiteId) {
          <app-edit-panel
            untitled="Edit Me"
            [heading]="site.externalReviewSiteName"
            [detail]="site.externalReviewSiteURL"
          >
            <ng-template><external-review-site-form [site]="site" /></ng-template>
          </app-edit-panel>
        }
      </div>
    </app-panel-list-page>
  `,
})
export class ExternalReviewSitesComponent {
  protected readonly service = inject(ReviewSitesService);

  constructor() {
    // The service is a singleton, so its list outlives this page.
    this.service.getExternalReviewSites();
  }
}
