import { DestroyRef, inject } from '@angular/core';
import { map, type Observable, of, switchMap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { RunningSaves } from '../../core/requests/running-saves';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { InvoicesService } from '../invoices.service';

/**
 * Returns a function that asks before a user pays the whole open amount of an invoice which bills days that a stay has lost. It
 * reads the newest invoice, because a colleague may have changed the stay while the page was open. This counts as a running save,
 * because the payment follows at once.
 */
export function injectLostDaysQuestion(): (invoiceId: number) => Observable<boolean> {
  const appServer = inject(AppServerService);
  const dialogs = injectDialogs();
  const notices = inject(NoticeService);
  const owner = inject(DestroyRef);
  const runningSaves = inject(RunningSaves);
  const service = inject(InvoicesService);
  const question = (lostDays: string) => ({
    title: 'Full Payment',
    message: [
      lostDays,
      'To correct the invoice first, open "Payments" on the guest\'s page.',
      'Do you want to enter the full payment?',
    ].join('\n'),
  });
  return (invoiceId) =>
    appServer.blocking(runningSaves.track(service.getInvoice(invoiceId))).pipe(
      switchMap(({ lostDays }) => {
        if (!lostDays) return of(true);
        if (!owner.destroyed) return dialogs.confirm(question(lostDays));
        // The question can't appear any more.
        notices.failed(`Invoice ${invoiceId} was not paid, because you left the page too early.`);
        return of(false);
      }),
      map(Boolean),
    );
}
