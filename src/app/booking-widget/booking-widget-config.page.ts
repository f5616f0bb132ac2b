/*
 * Shows the booking widget's settings, its mapping and its rate mapping in three tabs. The page
 * holds no data of its own: the constructor starts the loads in shared services, and the template
 * follows the state of the settings list. That list alone decides the loading state of the page
 * and of the first two tabs.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatTabsModule } from '@angular/material/tabs';
import { RouterLink } from '@angular/router';

import { InvoicesService } from '../invoices/invoices.service';
import { FieldHintPipe } from '../shared/fields/field-hint.pipe';
import { ListStateComponent } from '../shared/lists/list-state.component';
import { PageComponent } from '../shared/page/page.component';
import { BookingConfigService } from './booking-config.service';
import { RateMappingComponent } from './rate-mapping.component';
import { WidgetMappingComponent } from './widget-mapping.component';
import { WidgetSettingComponent } from './widget-setting.component';

/**
 * Saving replaces the option object in the list, so the loop tracks propertyname; tracking the
 * object would rebuild the field while the user may be working in it. The Mapping tab is created
 * when it is first opened, because of matTabContent, whereas Rate Mapping is created together with
 * the page. With preserveContent, a tab that was opened stays in the DOM when the user switches.
 */
@Component({
  selector: 'app-booking-widget-config',
  imports: [
    FieldHintPipe,
    RouterLink,
    ListStateComponent,
    MatButton,
    MatTabsModule,
    PageComponent,
    RateMappingComponent,
    WidgetMappingComponent,
    WidgetSettingComponent,
  ],
  template: `
    <app-page heading="Booking Widget Config" [loading]="config.loading()">
      <a pageActions matButton routerLink="/main/ecosystem">View the widget</a>
      <p class="field-hint">{{ 'otherProgram' | fieldHint }}</p>
      <mat-tab-group preserveContent mat-stretch-tabs="false" animationDuration="0">
        <mat-tab label="Config">
          <app-list-state what="settings" [list]="config">
            <div class="sections">
              <section>
                <p>Each change is saved at once.</p>
                <div class="field-row">
                  @for (option of config.rows(); track option.propertyname) {
                    <app-widget-setting class="long" [option]="option" />
                  }
                </div>
              </section>
            </div>
          </app-list-state>
        </mat-tab>
        <mat-tab label="Mapping">
          <ng-template matTabContent>
            <app-list-state what="settings" [list]="config"><app-widget-mapping /></app-list-state>
          </ng-template>
        </mat-tab>
        <mat-tab label="Rate Mapping"><app-rate-mapping /></mat-tab>
      </mat-tab-group>
    </app-page>
  `,
  styles: `
    app-list-state,
    app-rate-mapping {
      display: block;
      margin-top: 1rem;
    }
    p {
      margin: 0 0 1rem;
      color: var(--mat-sys-on-surface-variant);
    }
    /* The whole page scrolls, not only the tab, so that the save bar stays visible. */
    :host ::ng-deep :is(.mat-mdc-tab-body-wrapper, .mat-mdc-tab-body-active, .mat-mdc-tab-body-active > div) {
      overflow: visible !important;
    }
  `,
})
export class BookingWidgetConfigComponent {
  readonly #service = inject(BookingConfigService);
  /**
   * The same list that saveBookingConfig changes, so a saved value shows up here without another
   * load.
   */
  protected readonly config = this.#service.bookingConfig;

  constructor() {
    // These loads run side by side and none waits for another, so a field can appear before the
    // documents, messages or labels that it offers have arrived.
    this.#service.getBookingWidgetConfig();
    this.#service.getDocuments();
    this.#service.getMessages();
    this.#service.getConfigLabels();
    // inject() works here because a constructor runs in an injection context; in a later callback
    // it would throw.
    const invoices = inject(InvoicesService);
    invoices.getInvoiceItemSchedules();
    invoices.getInvoiceItemTemplates();
  }
}
