/*
 * Loads the change history of one record, lets the user unfold an entry and can have the
 * automation rules run again for it. Two sources feed one pipeline: the id inputs, and
 * `getTransactionInfo`, through which a host loads again. Requests without an id are dropped, a
 * newer request replaces a pending one, and the answer fills `entries` and folds what was open.
 * Re-evaluation runs apart from this and leaves the list as it is.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { MatDialog } from '@angular/material/dialog';
import { MatExpansionModule } from '@angular/material/expansion';
import { catchError, EMPTY, filter, merge, Subject, switchMap, tap } from 'rxjs';

import { LoginService } from '../core/login.service';
import { MomentPipe } from '../shared/dates/moment.pipe';
import { NoticeService } from '../core/notices/notice.service';
import { ArchiveService } from './archive.service';
import { ArchiveFieldDetailsComponent } from './archive-field-details.component';
import type { Reevaluation } from './archive-fields-reevaluate.dialog';
import type { TransactionHistoryEntry, TransactionInfoRequest } from './change-history.model';

/** Who changed what and when on one record: the one that the host names. */
@Component({
  selector: 'app-archive-fields',
  imports: [ArchiveFieldDetailsComponent, MatButton, MatExpansionModule, MomentPipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './archive-fields.component.html',
  styleUrl: './archive-fields.component.scss',
})
export class ArchiveFieldsComponent {
  readonly #archive = inject(ArchiveService);
  readonly #dialog = inject(MatDialog);
  readonly #notices = inject(NoticeService);

  readonly CustomerGuestInstanceId = input<number | null>();
  readonly CompanyId = input<number | null>();
  readonly MaintenanceId = input<number | null>();
  readonly CustomerTabletId = input<number | null>();
  readonly InvoiceId = input<number | null>();
  readonly BuildingId = input<number | null>();
  readonly OptionId = input<number | null>();

  /** Nothing until they are there. */
  readonly entries = signal<TransactionHistoryEntry[] | undefined>(undefined);
  readonly unfolded = signal<TransactionHistoryEntry | undefined>(undefined);
  readonly superAdmin = inject(LoginService).user.superAdmin;
  readonly actions: Record<number, string | undefined> = { 1: 'New', 2: 'Update' };
  readonly triggers: Record<number, string | undefined> = { 0: 'NO', 1: 'YES' };
  readonly #asked = new Subject<TransactionInfoRequest>();

  constructor() {
    // Null and undefined inputs both become undefined. An `OptionId` of 7 alone gives `dealId` 7
    // and six undefined ids, of which the filter below needs one that is set.
    const ids = computed<TransactionInfoRequest>(() => ({
      customerguestinstanceId: this.CustomerGuestInstanceId() ?? undefined,
      companyId: this.CompanyId() ?? undefined,
      maintenanceId: this.MaintenanceId() ?? undefined,
      customertabletId: this.CustomerTabletId() ?? undefined,
      invoiceId: this.InvoiceId() ?? undefined,
      buildingId: this.BuildingId() ?? undefined,
      dealId: this.OptionId() ?? undefined,
    }));
    // One record's changes never stand under another's name.
    const another = toObservable(ids).pipe(tap(() => this.entries.set(undefined)));
    // Clearing happens in `another`, ahead of the filter, so the old list also goes when no id is
    // left. Requests from `#asked` don't clear: the present entries stay until the answer replaces
    // them.
    merge(another, this.#asked)
      .pipe(
        filter((request) => Object.values(request).some(Boolean)),
        switchMap((request) =>
          this.#archive.getTransactionInfo(request).pipe(
            catchError((failure: unknown) => {
              // Caught within the inner stream, because an error in the outer one would end it and
              // later ids would load nothing.
              console.error(failure);
              return EMPTY;
            }),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((entries) => {
        this.entries.set(entries);
        // Entries are told apart by object and not by id, so one from the former list can't stand
        // for its successor in the new one.
        this.unfolded.set(undefined);
      });
  }

  /** Loads the history again, as after a save. */
  getTransactionInfo(request: TransactionInfoRequest): void {
    this.#asked.next(request);
  }

  toggle(entry: TransactionHistoryEntry): void {
    // Holds a single entry: a click on the open one folds it, a click on another unfolds that one
    // instead.
    this.unfolded.update((present) => (present === entry ? undefined : entry));
  }

  async reevaluate({ transactionId }: TransactionHistoryEntry): Promise<void> {
    const { ArchiveFieldsReevaluateComponent } = await import('./archive-fields-reevaluate.dialog');
    // A dismissed dialog yields undefined and nothing is sent. The choice of all rules is an
    // object whose `selectedRule` is null, so it passes the test and is sent.
    this.#dialog
      .open<unknown, void, Reevaluation>(ArchiveFieldsReevaluateComponent)
      .afterClosed()
      .pipe(
        switchMap((chosen) =>
          chosen
            ? this.#archive.reevaluateTransaction({ transactionId, transactionworkflowId: chosen.selectedRule })
            : EMPTY,
        ),
      )
      .subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }
}
