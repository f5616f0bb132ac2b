import { inject } from '@angular/core';
import { firstValueFrom, map, type Observable, throwError } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { injectOnNewest } from '../../core/requests/newest';
import { LoginService } from '../../core/session/login.service';
import { asText } from '../../shared/forms/draft';
import { EntryStatus, type ExpenseJournal } from '../expense.model';
import { ExpenseService } from '../expense.service';

const changed = 'A colleague has changed this expense since you opened it. Please check it again.';
const looksLike = (a: ExpenseJournal, b: ExpenseJournal): boolean =>
  (['journalId', 'entryStatusId', 'vendorId', 'totalAmt'] as const).every(
    (name) => asText(a[name]) === asText(b[name]),
  );

/** Actions for an expense that the list and both forms share. Each shows its own notice. */
export function injectExpenseActions() {
  const [login, notices, service] = [inject(LoginService), inject(NoticeService), inject(ExpenseService)];
  const onNewest = injectOnNewest();

  /** The promise tells whether the request succeeded. */
  async function send(request: Observable<unknown>, notice: string): Promise<boolean> {
    try {
      await firstValueFrom(request);
      void notices.show(notice);
      return true;
    } catch (failure) {
      notices.failed(failure);
      return false;
    }
  }

  /**
   * For decisions about expenses that the user has looked at, e.g. a review. Loads the newest versions and passes them to
   * `send`. If a colleague has changed vendor, amount or status meanwhile, nothing is sent, and `reload` shows the change.
   */
  const asSeen = (
    seen: readonly ExpenseJournal[],
    send: (newest: ExpenseJournal[]) => Observable<unknown>,
    reload: () => unknown,
  ) =>
    onNewest(service.getNewest(seen), (newest): Observable<unknown> => {
      if (seen.every((journal) => newest.some((candidate) => looksLike(candidate, journal)))) return send(newest);
      reload();
      return throwError(() => changed);
    });

  return {
    asSeen,
    send,
    mayReview: (journal: ExpenseJournal | undefined): boolean =>
      Boolean(journal?.journalId) && journal?.entryStatusId === EntryStatus.paid && login.may('expenseReview'),
    /** Marks an expense as reviewed. `reload` must show its newest version. */
    async reviewExpense(journal: ExpenseJournal, reload: () => unknown): Promise<void> {
      const request = asSeen([journal], ([newest]) => service.reviewExpense(newest!), reload);
      if (await send(request, 'Expense Reviewed')) reload();
    },

    /** Saves an expense and emits it. A new expense gets its id, if the server's reply contains one. */
    saveJournal(journal: ExpenseJournal): Observable<ExpenseJournal> {
      const request: Observable<unknown> = journal.journalId
        ? service.updateExpenses(journal)
        : service.createExpenses(journal);
      return request.pipe(
        map((reply) => {
          void notices.show(journal.journalId ? 'Expense Saved' : 'Expense Added');
          return { journalId: (reply as Partial<ExpenseJournal> | null)?.journalId, ...journal };
        }),
      );
    },
  };
}
