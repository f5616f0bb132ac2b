/*
 * Shows the catalogue of services grouped by type and, within a type, by category. The rows come
 * from the shared list in `ServicesService`, wrapped in an `Ordering` that saves a new sequence.
 * The groups are computed from those rows, so they follow each load of the list, including the one
 * after the dialog for a service.
 */
import { Component, computed, inject } from '@angular/core';
import { tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { basedOn } from '../core/requests/version.model';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { listParts } from '../shared/lists/list-parts';
import { orderParts } from '../shared/lists/orderable';
import { Ordering } from '../shared/lists/ordering';
import { runsOf } from '../shared/lists/runs';
import { ScrollNavContainerComponent } from '../shared/scroll-nav/scroll-nav-container.component';
import { ScrollNavSectionComponent } from '../shared/scroll-nav/scroll-nav-section.component';
import type { ServiceItem } from './service.model';
import { ServicesService } from './services.service';

/**
 * The dynamic import keeps the dialog's code out of this page's own bundle.
 */
const serviceItemDialog = lazyDialog(() => import('./item/service-item.dialog'));

/** The catalogue of services, by type and category. */
@Component({
  selector: 'app-services-view-services',
  imports: [listParts, orderParts, ScrollNavContainerComponent, ScrollNavSectionComponent],
  templateUrl: './view-services.page.html',
  styles: `
    app-table.small {
      --row-height: 2.5rem;
    }
    app-table + app-table {
      margin-top: 1rem;
    }
    caption {
      padding-bottom: 0.375rem;
      font-weight: 600;
      text-align: start;
    }
    .opens {
      margin-inline-end: 0.5rem;
    }
  `,
})
export class ViewServicesComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ServicesService);

  protected readonly items = new Ordering<ServiceItem>(this.#service.items, {
    id: 'ServiceItemID',
    // Sends only the ids in `moved`. Unlike the pages for categories and families, it doesn't load
    // the list again after saving.
    save: (_all, moved) =>
      this.#service
        .updateServiceItemOrder(basedOn(moved, { IdList: moved.map(({ ServiceItemID }) => ServiceItemID) }))
        .pipe(tap((message) => void this.#notices.show(message))),
  });
  /**
   * Services with the types A, A, B and the categories 1, 2, 1 give A with two runs and B with
   * one. The title is read from the first service, so no run may be empty.
   */
  protected readonly types = computed(() =>
    runsOf(this.items.rows(), ({ ServType }) => ServType).map((items) => ({
      title: items[0].ServType,
      runs: runsOf(items, ({ refServiceCategoryId }) => refServiceCategoryId),
    })),
  );

  constructor() {
    this.#service.serviceItemsByProvider();
  }

  /**
   * Without `item`, the dialog gets undefined. The list is loaded again whatever `open` returned.
   */
  protected async openDialog(item?: ServiceItem): Promise<void> {
    await this.#dialogs.open(serviceItemDialog, item);
    this.#service.serviceItemsByProvider();
  }
}
