/*
 * Shows the stored messages with a search, a stored filter and an order that users can change. The
 * rows run from the service's list through `#order`, which handles moves, into `view`, which
 * applies the search. Dragging and the menu both end in `saveMessageOrder`, and `#saveOrder` then
 * sends only the places that differ. The filter works on the server, so each change to it has to
 * be followed by a new request.
 */
import { Component, computed, inject } from '@angular/core';
import { MatMenuModule } from '@angular/material/menu';

import { withRows } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { store } from '../../core/stored-input/preferences';
import { isOn } from '../../core/stored-values.model';
import { type CustomerMessage, CustomerMessageType } from '../../guest-messages/stored-message.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import type { ShownList } from '../../shared/lists/list-state.component';
import { contains, ListView } from '../../shared/lists/list-view';
import { orderParts } from '../../shared/lists/orderable';
import { type Move, Ordering } from '../../shared/lists/ordering';
import { CustomerMessageService } from '../customer-message.service';
import { messageFilterKey } from '../template-lists.model';

/**
 * The dynamic import keeps the code of the dialog out of this page until it is needed.
 */
const messageFilterDialog = lazyDialog(() => import('./message-filter.dialog'));

/** The list of stored messages. Other pages offer them in the same order. */
@Component({
  selector: 'app-messages-listing',
  imports: [listParts, MatMenuModule, orderParts],
  templateUrl: './messages-listing.page.html',
  styleUrl: './messages-listing.page.scss',
})
export class MessagesListingComponent {
  readonly #dialogs = injectDialogs();
  readonly #service = inject(CustomerMessageService);
  readonly #order = new Ordering<CustomerMessage>(this.#service.customerMessage, {
    id: 'CustomerMessageId',
    save: (_all, moved, before) => this.#saveOrder(before, moved),
  });

  readonly view = new ListView(this.#order, {
    atOnce: 24,
    filter: { search: '' },
    fits: ({ Description }, { search }) => contains(search, Description),
  });
  /**
   * Counts the fields in use, not the values chosen in them: two message types and one department
   * give 2.
   */
  protected readonly filterCount = computed(
    () => Object.values(this.#service.filter()).filter((chosen) => chosen?.length).length,
  );
  /** The messages that match the search. The stored filter is applied on the server. */
  protected readonly list: ShownList = {
    ...withRows(this.view, this.view.rows),
    // This and `showAll` replace the members from the spread, because the view knows only about
    // the search and not about the stored filter.
    narrowed: () => this.view.narrowed() || this.filterCount() > 0,
    showAll: () => {
      this.view.showAll();
      // The request waits until the empty filter is stored, so that it doesn't go out with the old
      // one.
      void store(messageFilterKey, {}).then(() => this.#service.getFilterMessages());
    },
  };

  protected readonly types: Record<number, { name: string; icon: string; tooltip?: string } | undefined> = {
    [CustomerMessageType.guest]: { name: 'Guest', icon: 'person' },
    [CustomerMessageType.task]: { name: 'Maintenance', icon: 'build' },
    [CustomerMessageType.invoice]: { name: 'Invoice', icon: 'receipt_long', tooltip: 'Inoice' },
    [CustomerMessageType.noRecord]: { name: 'Non-Record Based', icon: 'campaign' },
    [CustomerMessageType.room]: { name: 'Room', icon: 'meeting_room' },
  };
  protected readonly documentType = CustomerMessageType.document;
  protected readonly isOn = isOn;
  /** Adds the time zone UTC to a date if the server has left it out. */
  protected readonly asUtc = (moment: string) => (/(Z|[+-]\d\d:?\d\d)$/.test(moment) ? moment : `${moment}Z`);
  /** The message whose menu is open. */
  protected moving: CustomerMessage | undefined;

  constructor() {
    this.#service.getFilterMessages();
  }

  async openFilter(): Promise<void> {
    await this.#dialogs.open(messageFilterDialog);
    // Runs after every closing of the dialog, whether or not the filter was changed.
    this.#service.getFilterMessages();
  }

  dragMessage({ row, shown }: Move<CustomerMessage>): void {
    // `shown` already has the row in its new place, while the view still has the old order. The
    // two indexes are therefore the start and the target.
    this.saveMessageOrder(this.view.rows().indexOf(row), shown.indexOf(row));
  }

  /** Moves a message. `from` and `to` are positions in the shown list. A position after its end means the last one. */
  saveMessageOrder(from: number, to: number): void {
    const row = this.view.rows()[from];
    // An index of -1, which `indexOf` gives for a row that isn't shown, finds no row and ends
    // here.
    if (from === to || !row) return;
    // `to` is a place in the list without the moved row. For [a, b, c], a move from 0 to 2 first
    // leaves [b, c] and then gives [b, c, a].
    this.#order.move({ row, shown: this.view.rows().toSpliced(from, 1).toSpliced(to, 0, row) });
  }

  protected moveTo(place: number): void {
    this.saveMessageOrder(this.view.rows().indexOf(this.moving!), place);
  }

  #saveOrder(all: CustomerMessage[], after: CustomerMessage[]) {
    const shown = new Set(after);
    // Reduces the old order to the messages in `after`, so that both can be compared place by
    // place. The set compares objects by identity, so both arrays must hold the same instances.
    const before = all.filter((message) => shown.has(message));
    // If [a, b, c, d] becomes [a, c, b, d], only c with index 1 and b with index 2 are sent. The
    // index counts within `after`.
    return this.#service.updateMessageOrder(
      after.flatMap((message, index) =>
        message === before[index] ? [] : { index, customerMessageId: message.CustomerMessageId! },
      ),
      versionOf(all),
    );
  }
}
