/*
 * Guides a quote from the selected units to a message for a lead. Choosing a lead loads that
 * lead's existing options into the list of the deals service, and an effect waits for this list
 * before it creates options for units that have none. The options are then shown in order, where
 * they can be edited, moved or deleted. The list is shared through the service, so the dialog
 * empties it when it opens and when it is destroyed.
 */
import { Component, computed, DestroyRef, effect, inject, signal, untracked, viewChildren } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';
import { map } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { failureText } from '../../core/notices/failure-text';
import { withRows } from '../../core/requests/loaded-list';
import { GuestSendMessageComponent } from '../../guest-messages/guest-send-message.component';
import { DealsService } from '../../records/deals.service';
import { GuestSelectComponent } from '../../records/guest-select.component';
import type { Deal, RecordData } from '../../records/open-record.model';
import { RoomsService } from '../../rooms/rooms.service';
import { momentInDays } from '../../shared/dates/days';
import { DIALOG_PLACE, injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { buttonParts } from '../../shared/page/button-parts';
import type { DashboardRow, Lead } from '../dashboard.model';
import { LeadDetailsComponent } from './lead-details.component';
import { newOption, orderedOption } from './option-requests';
import { QuoteOptionComponent } from './quote-option.component';

/**
 * `toSorted` returns a new array, so the rows of the loaded list keep their order. The indexes are
 * compared as numbers, because as text "10" would come before "9".
 */
const inOrder = (deals: readonly Deal[]): Deal[] => deals.toSorted((a, b) => Number(a.dealIndex) - Number(b.dealIndex));

/** Creates options for a lead from the selected units, and sends the lead a message about them. */
@Component({
  selector: 'app-send-quote',
  imports: [
    buttonParts,
    DialogComponent,
    GuestSelectComponent,
    GuestSendMessageComponent,
    LeadDetailsComponent,
    ListStateComponent,
    MatExpansionModule,
    orderParts,
    QuoteOptionComponent,
  ],
  templateUrl: './send-quote.dialog.html',
  styleUrl: './send-quote.dialog.scss',
})
export class SendQuoteComponent {
  readonly #deals = inject(DealsService);
  readonly #dialogs = injectDialogs();
  /**
   * If the setting yields 0 or no number, this is falsy and new options get no expiration date.
   */
  readonly #expirationDays = Number(inject(ConfigService).check('DEAL_EXPIRATION_DAYS'));
  /** Whether the lead's existing options are still loading. They must be known first, so that no unit gets a second option. */
  readonly #waitsForDeals = signal(false);
  /**
   * Declared with `private` instead of `#`, because Angular can't fill a query in a field with a
   * `#` name.
   */
  private readonly forms = viewChildren(QuoteOptionComponent);
  readonly dialog = injectDialog<{ list: DashboardRow[]; guest?: Lead }>();

  protected readonly units = this.dialog.data.list.map(({ label }) => label).join(', ');
  protected readonly guestDetails = signal<(Lead & RecordData) | undefined>(undefined);
  /** The units for which no option could be created, and the reason. */
  protected readonly missing = signal<{ labels: string[]; reason: string } | undefined>(undefined);
  /**
   * Holds the ids of the expanded options rather than the rows, so the state survives when a
   * reload brings new row objects.
   */
  protected readonly opened = signal<ReadonlySet<unknown>>(new Set());

  protected readonly deals = new Ordering<Deal>(
    {
      ...withRows(
        this.#deals.list,
        computed(() => inOrder(this.#deals.list.rows())),
      ),
      // Rows fetched anew have to be sorted like the shown ones, or the order would jump after an
      // update.
      newest: () => this.#deals.list.newest().pipe(map(inOrder)),
    },
    {
      id: 'dealId',
      // `map` passes the position as second argument, which becomes the new `dealIndex`: the third
      // option gets 2.
      save: (deals) => this.#deals.orderDeals(deals.map(orderedOption)),
    },
  );

  constructor() {
    this.#deals.list.clear();
    inject(DestroyRef).onDestroy(() => this.#deals.list.clear());
    inject(RoomsService).leaseRateTypes.load();
    const place = inject(DIALOG_PLACE);
    // These two functions report on the forms to the place that holds the dialog. A form without
    // changes counts as sent, so one untouched option doesn't make `isSent` false.
    place.isChanged = () => this.forms().some(({ editor }) => editor.changed());
    place.isSent = () => this.forms().every(({ editor }) => !editor.changed() || editor.isSent());
    // Runs again when the wait or the state of the list changes. After a failed load the wait
    // stays on, so a later successful load still creates the options. `untracked` keeps the
    // signals read while creating from triggering the effect.
    effect(() => {
      const { list } = this.#deals;
      if (this.#waitsForDeals() && !list.loading() && !list.failure()) untracked(() => this.#createMissing());
    });
    if (this.dialog.data.guest) this.selectGuest(this.dialog.data.guest);
  }

  protected selectGuest(lead: Lead): void {
    // `value` has priority, and the stay's own id is the fallback. The next line writes the result
    // to both id fields, so later steps find the same id in either.
    const id = lead.value ?? lead.customerGuestInstanceId;
    this.guestDetails.set({ ...lead, guestId: id, customerGuestInstanceId: id } as Lead & RecordData);
    this.waitForDeals();
  }

  /**
   * Needs a chosen lead, because it reads the id from `guestDetails`. It also removes the former
   * message about missing units, since the coming attempt collects its own failures.
   */
  protected waitForDeals(): void {
    this.missing.set(undefined);
    this.#deals.getDeals(this.guestDetails()!.customerGuestInstanceId);
    this.#waitsForDeals.set(true);
  }

  protected toggle({ dealId }: Deal): void {
    // A copy is needed: a signal compares by reference, so changing the same set wouldn't update
    // the view. `delete` returns false if the id was absent, and then the option is opened.
    const opened = new Set(this.opened());
    if (!opened.delete(dealId)) opened.add(dealId);
    this.opened.set(opened);
  }

  /** Deletes an option. It disappears at once, and comes back if the server refuses (optimistic update). */
  protected async deleteOption(row: Deal): Promise<void> {
    if (!(await this.#dialogs.confirm({ message: `Delete the option for ${row.label}?` }))) return;
    const { dealId } = row;
    this.deals.change({
      row,
      // Compares ids instead of objects, so the option is also found among reloaded rows.
      step: (deals) => deals.filter((deal) => deal.dealId !== dealId),
      save: () => this.#deals.deleteRecord({ deals: [{ dealId }] }),
    });
  }

  /**
   * Sends one request for each unit without an option, so a failure for one unit doesn't stop the
   * others.
   */
  #createMissing(): void {
    // Switched off first, so that changes to the list caused by the new options don't start this
    // step again.
    this.#waitsForDeals.set(false);
    const stayId = this.guestDetails()!.customerGuestInstanceId!;
    const expirationDate = this.#expirationDays ? momentInDays(this.#expirationDays) : undefined;
    // Both sides are converted to numbers, because a set would treat "12" and 12 as different ids
    // and the unit would get a second option.
    const offered = new Set(this.#deals.list.rows().map(({ customerTabletId }) => Number(customerTabletId)));
    const rows = this.dialog.data.list.filter(({ customerTabletid }) => !offered.has(Number(customerTabletid)));
    rows.forEach((row, index) =>
      this.#deals.saveDeal(newOption(stayId, row, index, expirationDate)).subscribe({
        // Errors are collected here, because the notice about one unit would replace that about another.
        error: (failure: unknown) =>
          this.missing.update((known) => ({
            labels: [...(known?.labels ?? []), row.label],
            reason: failureText(failure),
          })),
      }),
    );
  }
}
