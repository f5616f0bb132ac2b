/*
 * Shows a customer's loyalty statuses as a column of panels, each with a form for one status. The
 * rows come from the list in `LoyaltyService`, so a status that a form adds or edits there appears
 * here without a reload. A form without a `loyalty` input creates a status, and the panels in the
 * loop pass their row to edit it. The word in the headings falls back to "Loyalty" if the
 * translations have no text for it.
 */
import { Component, inject } from '@angular/core';

import { TranslationService } from '../../core/translation.service';
import { EditPanelComponent } from '../../shared/lists/edit-panel.component';
import { PanelListPageComponent } from '../../shared/lists/panel-list-page.component';
import { LoyaltyFormComponent } from './loyalty-form.component';
import { LoyaltyService } from './loyalty.service';

@Component({
  selector: 'app-loyalty',
  imports: [EditPanelComponent, LoyaltyFormComponent, PanelListPageComponent],
  template: `
    @let word = words.items['loyaltyAlt'] || 'Loyalty';
    <app-panel-list-page
      listHeading="Edit {{ word }} Status"
      what="statuses"
      icon="loyalty"
      emptyText="Guests who come often can get a loyalty status, with their own offers and upgrade prices."
      [heading]="word"
      [list]="service.loyalty"
    >
      <app-edit-panel adds aboveList heading="New {{ word }} Status"
        ><ng-template><loyalty-form /></ng-template
      ></app-edit-panel>
      <div class="panels">
        @for (status of service.loyalty.rows(); track status.gueststatusid) {
          <app-edit-panel [heading]="status.description" [detail]="status.active ? '' : 'Inactive'">
            <ng-template><loyalty-form [loyalty]="status" /></ng-template>
          </app-edit-panel>
        }
      </div>
    </app-panel-list-page>
  `,
})
export class LoyaltyComponent {
  protected readonly words = inject(TranslationService);
  protected readonly service = inject(LoyaltyService);

  constructor() {
    // The request is skipped if the service already holds rows, for example from an earlier visit
    // to this page.
    this.service.getLoyaltyStatuses();
  }
}
