/*
 * Lists the service categories as panels that can be edited and put in another order, with a panel
 * above them for adding one. The rows come from the list that `ServicesService` shares with the
 * whole app. `Ordering` wraps that list and gets a function that saves a new order, after which
 * the list is loaded again.
 */
import { Component, inject } from '@angular/core';
import { tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { basedOn } from '../core/requests/version.model';
import { EditPanelComponent } from '../shared/lists/edit-panel.component';
import { orderParts } from '../shared/lists/orderable';
import { Ordering } from '../shared/lists/ordering';
import { PanelListPageComponent } from '../shared/lists/panel-list-page.component';
import { ServicesManageCategoriesFormComponent } from './category-form.component';
import type { ServiceCategory } from './service.model';
import { ServicesService } from './services.service';

@Component({
  selector: 'app-services-manage-categories',
  imports: [EditPanelComponent, orderParts, PanelListPageComponent, ServicesManageCategoriesFormComponent],
  template: `
    <app-panel-list-page
      heading="Manage Categories"
      listHeading="Categories"
      what="categories"
      icon="category"
      emptyText="The headings under which the guest app lists the services."
      [list]="categories"
    >
      <app-edit-panel adds aboveList heading="Add New Category"
        ><ng-template><services-manage-categories-form /></ng-template
      ></app-edit-panel>
      <div class="panels" [appOrderable]="categories.rows()" (moved)="categories.move($event)">
        @for (category of categories.rows(); track category.refServiceCategoryId) {
          <app-edit-panel [appOrderRow]="category" [heading]="category.categoryName">
            <button [appOrderHandle]="category.categoryName"></button>
            <ng-template><services-manage-categories-form [categorie]="category" /></ng-template>
          </app-edit-panel>
        }
      </div>
    </app-panel-list-page>
  `,
})
export class ServicesManageCategoriesComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ServicesService);

  protected readonly categories = new Ordering<ServiceCategory>(this.#service.categories, {
    id: 'refServiceCategoryId',
    // The position in `IdList` carries the order: rows with the ids 4, 9 and 7 give `[4, 9, 7]`.
    // Pass on the object from `basedOn` as it is, because `#updateBeside` calls `versionOf` on it.
    save: (all) =>
      this.#service
        .updateServiceCategoryOrder(
          basedOn(all, { IdList: all.map(({ refServiceCategoryId }) => refServiceCategoryId) }),
        )
        .pipe(
          tap((message) => {
            // `tap` runs only when an answer is emitted, so a failed request neither reloads the
            // list nor shows a message from here.
            this.#service.fetchServiceCategoriesByProvider();
            void this.#notices.show(message);
          }),
        ),
  });

  /**
   * The list outlives the page, so it is loaded on each visit; otherwise the rows of an earlier
   * visit could remain.
   */
  constructor() {
    this.#service.fetchServiceCategoriesByProvider();
  }
}
