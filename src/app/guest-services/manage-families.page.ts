/*
 * Shows the families of services in one table per service type, each of which can be put in
 * another order, below a panel for adding a family. All tables share one `Ordering` around the
 * list in `ServicesService`, and the sections are computed from its rows. Saving an order loads
 * the list again, which in turn renews the sections.
 */
import { Component, computed, inject } from '@angular/core';
import { tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { basedOn } from '../core/requests/version.model';
import { EditPanelComponent } from '../shared/lists/edit-panel.component';
import { listParts } from '../shared/lists/list-parts';
import { orderParts } from '../shared/lists/orderable';
import { Ordering } from '../shared/lists/ordering';
import { runsOf } from '../shared/lists/runs';
import { ScrollNavContainerComponent } from '../shared/scroll-nav/scroll-nav-container.component';
import { ScrollNavSectionComponent } from '../shared/scroll-nav/scroll-nav-section.component';
import { FamilyFormComponent } from './family-form.component';
import type { ServiceFamily } from './service.model';
import { ServicesService } from './services.service';

@Component({
  selector: 'app-services-manage-families',
  imports: [
    EditPanelComponent,
    FamilyFormComponent,
    listParts,
    orderParts,
    ScrollNavContainerComponent,
    ScrollNavSectionComponent,
  ],
  template: `
    <app-scroll-nav-container heading="Manage Families" [loading]="families.loading()">
      <app-scroll-nav-section title="Add New Family">
        <app-edit-panel adds heading="Add New Family"
          ><ng-template><services-family-form /></ng-template
        ></app-edit-panel>
      </app-scroll-nav-section>
      @if (families.failure() || !families.rows().length) {
        <app-list-state
          what="families"
          icon="category"
          emptyText="A family gathers services of one type, like the most asked for."
          [list]="families"
        />
      }
      @for (type of types(); track $index) {
        <app-scroll-nav-section [title]="type[0].Description">
          <app-table class="small">
            <thead>
              <tr>
                <th class="tick"><span class="cdk-visually-hidden">Order</span></th>
                <th>Family</th>
              </tr>
            </thead>
            <tbody [appOrderable]="type" (moved)="families.move($event)">
              @for (family of type; track family.customerServiceFamilyId) {
                <tr [appOrderRow]="family">
                  <td class="tick"><button [appOrderHandle]="family.familyName"></button></td>
                  <td>{{ family.familyName }}</td>
                </tr>
              }
            </tbody>
          </app-table>
        </app-scroll-nav-section>
      }
    </app-scroll-nav-container>
  `,
  styles: 'app-table.small { --row-height: 2.5rem; }',
})
export class ServicesManageFamiliesComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ServicesService);

  protected readonly families = new Ordering<ServiceFamily>(this.#service.families, {
    id: 'customerServiceFamilyId',
    // Sends the ids in `moved` and ignores the full list. Each table gives `appOrderable` only the
    // families of its own type, while all tables report to the same `families.move`.
    save: (_all, moved) =>
      this.#service
        .updateServiceFamilyOrder(
          basedOn(moved, { IdList: moved.map(({ customerServiceFamilyId }) => customerServiceFamilyId) }),
        )
        .pipe(
          tap(() => {
            // Runs only after a successful answer. The server's text isn't used here; the notice
            // has a fixed wording.
            this.#service.updateFamilyList();
            void this.#notices.show('Family Order Updated');
          }),
        ),
  });
  /**
   * Splits the rows by type: families with the types 1, 1 and 3 give two sections, the first with
   * two rows. The template takes the heading from `type[0]`, so a run must contain at least one
   * family. Rows of the same type should be neighbours in the list, as a run is meant to be a
   * whole type.
   */
  protected readonly types = computed(() => runsOf(this.families.rows(), ({ refServiceId }) => refServiceId));

  constructor() {
    // This class doesn't read the types itself: its headings come from the `Description` of each
    // family. The two loads don't depend on each other, so their order is free.
    this.#service.fetchServiceTypes();
    this.#service.updateFamilyList();
  }
}
