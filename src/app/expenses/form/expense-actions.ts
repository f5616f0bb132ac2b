import { inject } from '@angular/core';
import { firstValueFrom, map, type Observable } from 'rxjs';

import { LoginService } from '../../core/login.service';
import { NoticeService } from '../../core/notices/notice.service';
import { EntryStatus, type ExpenseJournal } from '../expense.model';
import { ExpenseService } from '../expense.service';

/** What the list and both forms do with an expense, each with its notice. */
export function injectExpenseActions() {
  const [login, notices, service] = [inject(LoginService), inject(NoticeService), inject(ExpenseService)];

  /** Whether it was done. */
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

  return {
    send,
    mayReview: (journal: ExpenseJournal | undefined): boolean =>
      Boolean(journal?.journalId) && journal?.entryStatusId === EntryStatus.paid && login.may('expenseReview'),
    reviewExpense: (journal: ExpenseJournal) => send(service.reviewExpense(journal), 'Expense Reviewed'),

    /** Gives the expense; a new one with its id, where the server tells that. */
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
