/*
 * Shows the change history of the record whose id the host sets. An effect follows the id inputs:
 * it empties the list, then loads through `getTransactionInfo`, which the host can also call
 * itself. Which entry is unfolded is local state beside the list. Re-evaluation opens a dialog on
 * demand and sends the choice to the server without loading the list again.
 */
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { ArchiveFieldDetailsComponent } from './archive-field-details.component';
import { ArchiveService } from './archive.service';
import type { TransactionHistoryEntry, TransactionInfoRequest } from './change-history.model';

const archiveFieldsReevaluateDialog = lazyDialog(
  () => import('../../automation/runs/archive-fields-reevaluate.dialog'),
);

/** The history of a record: who has changed what, and when. */
@Component({
  selector: 'app-archive-fields',
  imports: [ArchiveFieldDetailsComponent, listParts, MatExpansionModule],
  templateUrl: './archive-fields.component.html',
  styleUrl: './archive-fields.component.scss',
})
export class ArchiveFieldsComponent {
  readonly #archive = inject(ArchiveService);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);

  readonly CustomerGuestInstanceId = input<number | null>();
  readonly CompanyId = input<number | null>();
  readonly MaintenanceId = input<number | null>();
  readonly CustomerTabletId = input<number | null>();
  readonly InvoiceId = input<number | null>();
  readonly BuildingId = input<number | null>();
  readonly OptionId = input<number | null>();

  readonly entries = new LoadedList((request: TransactionInfoRequest) => this.#archive.getTransactionInfo(request));
  readonly unfolded = signal<TransactionHistoryEntry | undefined>(undefined);
  readonly superAdmin = inject(LoginService).user.superAdmin;
  /**
   * Texts by `actionId`. The type admits undefined, so the template has to allow for an id without
   * a text.
   */
  readonly actions: Record<number, string | undefined> = { 1: 'New', 2: 'Update' };
  readonly triggers: Record<number, string | undefined> = { 0: 'NO', 1: 'YES' };

  constructor() {
    // Null and undefined inputs both become undefined. A `CustomerGuestInstanceId` of 42 alone
    // gives `customerguestinstanceId` 42 and six undefined ids.
    const ids = computed<TransactionInfoRequest>(() => ({
      customerguestinstanceId: this.CustomerGuestInstanceId() ?? undefined,
      companyId: this.CompanyId() ?? undefined,
      maintenanceId: this.MaintenanceId() ?? undefined,
      customertabletId: this.CustomerTabletId() ?? undefined,
      invoiceId: this.InvoiceId() ?? undefined,
      buildingId: this.BuildingId() ?? undefined,
      dealId: this.OptionId() ?? undefined,
    }));
    // Clears the list at once, so that the history of the former record isn't shown for the new one.
    effect(() => {
      // This read ties the effect to the inputs: a change to one of them runs it again.
      const request = ids();
      // Signals that `clear` may read must not become dependencies, since the effect changes this
      // very list and could set itself off again.
      untracked(() => this.entries.clear());
      this.getTransactionInfo(request);
    });
  }

  /** Reloads the history, for example after a save. */
  getTransactionInfo(request: TransactionInfoRequest): void {
    // Loads nothing unless an id is set; 0 counts as unset. So a component without a record stays
    // empty and sends no request.
    if (Object.values(request).some(Boolean)) this.entries.load(request);
  }

  toggle(entry: TransactionHistoryEntry): void {
    // Compares objects and not ids, so an entry from an earlier load doesn't match its counterpart
    // in a new one.
    this.unfolded.update((present) => (present === entry ? undefined : entry));
  }

  async reevaluate({ transactionId }: TransactionHistoryEntry): Promise<void> {
    const chosen = await this.#dialogs.open(archiveFieldsReevaluateDialog);
    // The test is on the answer and not on its rule: a null `selectedRule` stands for all rules
    // and has to go through, while a dismissed dialog ends here.
    if (!chosen) return;
    this.#archive
      .reevaluateTransaction({ transactionId, transactionworkflowId: chosen.selectedRule })
      .subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }
}
