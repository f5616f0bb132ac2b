/*
 * Shows the information items in two levels, category and then sub-category title, and lets staff
 * reorder them, switch their booking on or off and delete them. The stored list is the single
 * source: the ordering wraps it, and the sections are computed from the ordering's rows, so a
 * reload or a move regroups the page by itself. Switching a booking and deleting don't edit rows
 * here but fetch the list again.
 */
import { Component, computed, inject, input } from '@angular/core';
import { finalize, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { EditPanelComponent } from '../../shared/lists/edit-panel.component';
import { listParts } from '../../shared/lists/list-parts';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { PanelListPageComponent } from '../../shared/lists/panel-list-page.component';
import { AdministrationService } from '../administration.service';
import { type GuestInfoItem, unnamed } from './info.model';
import { ItemMediaComponent } from './item-media.component';
import { ItemRowComponent } from './item-row.component';
import { NewInfoItemComponent } from './new-info-item.component';

const infoDeleteConfirmDialog = lazyDialog(() => import('./info-delete-confirm.dialog'));

/** Lists the items of the guest app's information pages by category and sub-category. */
@Component({
  selector: 'app-info-view',
  imports: [
    EditPanelComponent,
    FieldHintPipe,
    ItemMediaComponent,
    ItemRowComponent,
    listParts,
    NewInfoItemComponent,
    orderParts,
    PanelListPageComponent,
  ],
  templateUrl: './info-view.page.html',
  styles: `
    h2 {
      margin: 1.5rem 0 0;
      font: var(--mat-sys-title-medium);
      font-weight: 600;
    }
    h3 {
      margin: 0.75rem 0 0.375rem;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-title-small);
    }
    .item {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 0.5rem;
    }
    .buttons {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;

      span {
        margin-inline-start: auto;
      }
    }
  `,
})
export class InfoViewComponent {
  readonly #administration = inject(AdministrationService);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  /** True if the address opens the form for a new item. */
  readonly adds = input(false);

  protected readonly unnamed = unnamed;

  /**
   * The constructor loads just the item list. This one is declared here without a request for its
   * rows.
   */
  protected readonly subCategories = new LoadedList(() => this.#administration.getInfoTitles());
  protected readonly stored = new LoadedList(() => this.#administration.getCustomerInformation());
  protected readonly items = new Ordering<GuestInfoItem>(this.stored, {
    id: 'customerinformationid',
    // The request carries the ids of `moved` in their new order, not the full list. For example,
    // moved items 7, 3 and 5 are sent as sortedIds [7, 3, 5]. The notice is shown after a reply,
    // so a failed request doesn't claim success.
    save: (_all, moved) =>
      this.#administration
        .updateInfoItemOrder(
          basedOn(moved, { sortedIds: moved.map(({ customerinformationid }) => customerinformationid) }),
        )
        .pipe(tap(() => void this.#notices.show('Item Order Updated'))),
  });
  /**
   * Map.groupBy keeps groups in the order in which their keys first occur, so the row order also
   * decides the order of the headings. Rows with categories FOOD, AMENITIES, FOOD give two
   * sections, FOOD with two items and then AMENITIES with one. Each entry in `groups` is a pair of
   * a title and its items.
   */
  protected readonly sections = computed(() =>
    [...Map.groupBy(this.items.rows(), ({ category }) => category)].map(([category, items]) => ({
      category,
      groups: [...Map.groupBy(items, ({ title }) => title)],
    })),
  );

  constructor() {
    this.stored.load();
  }

  protected isBookable({ bookingAvailable }: GuestInfoItem): boolean {
    // Number comes first because a text '0' would count as true on its own. So 1 and '1' give
    // true, while 0, '0' and null give false.
    return Boolean(Number(bookingAvailable));
  }

  protected toggleBooking(item: GuestInfoItem): void {
    this.#administration
      .toggleBookingAvailability({
        customerinformationid: item.customerinformationid,
        avail: this.isBookable(item) ? 0 : 1,
      })
      // Also after a failure: a colleague may have deleted the item, or only the reply was lost.
      .pipe(finalize(() => this.stored.renew()))
      .subscribe(this.#notices.outcome('Booking Availability Updated'));
  }

  protected async delete({ customerinformationid }: GuestInfoItem): Promise<void> {
    // The dialog's result isn't used. The list is loaded again once the dialog's promise resolves,
    // whatever was chosen.
    await this.#dialogs.open(infoDeleteConfirmDialog, { infoId: customerinformationid });
    this.stored.load();
  }
}
