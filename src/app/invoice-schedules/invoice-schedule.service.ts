/*
 * Reads and saves invoice schedules on the server. The three lists are filled only on request, and
 * pages read their `rows()`. Requests for schedules and payees pass through `#ofCustomer`; the
 * frequency types are the same request for everyone.
 */
import { inject, Injectable } from '@angular/core';
import { EMPTY, map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { InvoiceSchedule, PayeeWithoutSchedule, PaymentFrequencyType } from './invoice-schedule.model';

/** The payees' invoice schedules. Each page that provides this service starts with empty lists. */
@Injectable()
export class InvoiceScheduleService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  readonly invoiceScheduleList = new LoadedList(() =>
    this.#appServer.query<InvoiceSchedule[]>('/invoices/getInvoiceScheduleList/', this.#ofCustomer({})),
  );
  readonly paymentfrequencyList = new LoadedList(() =>
    this.#appServer.getURL<PaymentFrequencyType[]>('/invoices/getPaymentFrequencyTypes/'),
  );

  readonly payeesWithoutSchedule = new LoadedList(() =>
    this.#appServer.query<PayeeWithoutSchedule[]>('/invoices/getPayeesWithoutSchedule/', this.#ofCustomer({})),
  );

  /**
   * Rows that are already there are kept, even if the server has newer ones. An empty list is
   * requested again at the next call.
   */
  getInvoiceScheduleList(): void {
    if (!this.invoiceScheduleList.rows().length) this.invoiceScheduleList.load();
  }

  getPaymentfrequencyList(): void {
    if (!this.paymentfrequencyList.rows().length) this.paymentfrequencyList.load();
  }

  /**
   * For 0, the result completes without emitting a value, and no request is sent.
   */
  getInvoiceSchedule(invoicescheduleId: number): Observable<InvoiceSchedule> {
    if (!invoicescheduleId) return EMPTY;
    return this.#appServer.query('/invoices/getInvoiceSchedule/', this.#ofCustomer({ invoicescheduleId }));
  }

  /**
   * Both save requests return the text of the notice. They don't add the signed-in user's id, because `userId` is the payee.
   */
  insertInvoiceSchedule(schedule: InvoiceSchedule): Observable<string> {
    return this.#appServer
      .post('/invoices/insertInvoiceSchedule/', this.#ofCustomer(schedule), true)
      .pipe(map(() => 'Invoice Schedule Added'));
  }

  /**
   * The separate id replaces the one in `schedule`. The version is taken from `schedule` itself,
   * so pass the stored record with the changes merged in, not the changes alone.
   */
  updateInvoiceSchedule(schedule: InvoiceSchedule, invoicescheduleId: number): Observable<string> {
    return this.#appServer
      .update(
        '/invoices/updateInvoiceSchedule/',
        this.#ofCustomer({ ...schedule, invoicescheduleId }),
        versionOf(schedule),
        true,
      )
      .pipe(map(() => 'Invoice Schedule Updated'));
  }

  /**
   * `customerId` comes last, so it replaces one in `body`. The user is read at each request.
   */
  #ofCustomer(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
