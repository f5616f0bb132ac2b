import { inject, Injectable } from '@angular/core';

import type { Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import type { CreditMemo } from '../credit-memos/credit-memo.model';
import type { OfInvoice, PaymentMethodEntry } from '../invoice.model';
import type { PaymentRequest, PaymentReset, RefundRequest } from './payment.model';

/** Requests for payments and refunds of an invoice. The service stores nothing. */
@Injectable({ providedIn: 'root' })
export class PaymentsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getPaymentMethod(): Observable<PaymentMethodEntry[]> {
    return this.#ask('getPaymentMethod');
  }

  /** If the gateway or a rule refuses the payment, the reply contains an `errMessage`. */
  payCharges(request: PaymentRequest): Observable<{ errMessage?: string }> {
    return this.#send('payCharges', request);
  }

  /** Charges the whole open amount to the payee's stored card or bank account. */
  chargePreAuthCc(
    request: OfInvoice & Pick<PaymentRequest, 'chargeBankAcFlag' | 'paymentamount' | 'total'>,
  ): Observable<{ message?: string }> {
    return this.#send('chargePreAuthCc/', request);
  }

  setAutoChargeFlag(request: OfInvoice & { flagValue: boolean }): Observable<unknown> {
    return this.#appServer.update(
      '/invoices/setAutoChargeFlag',
      {
        ...request,
        customerId: this.#login.user.customerId,
      },
      undefined,
    );
  }

  resetPaymentAmount(request: PaymentReset): Observable<{ result: string }> {
    return this.#send('resetPaymentAmount', request);
  }

  refundPayment(request: RefundRequest): Observable<{ result: string }> {
    return this.#send('refundPayment', request);
  }

  wnRefundPayment(request: RefundRequest): Observable<{ result: string }> {
    return this.#send('wnRefundPayment', request);
  }

  getQBPayment(request: OfInvoice): Observable<string> {
    return this.#send('getQBPayment', request);
  }

  /** Requests the credit memos that the payee can use. `totalamount` is the amount that is left. */
  getCreditmemoforpayee(
    invoiceId: number,
  ): Observable<Pick<CreditMemo, 'creditmemoId' | 'totalamount' | 'description'>[]> {
    return this.#ask('getCreditmemoforpayee', { invoiceId });
  }

  #ask<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.query(`/invoices/${operation}`, { ...body, customerId: this.#login.user.customerId });
  }

  #send<T>(operation: string, body: object = {}): Observable<T> {
    return this.#appServer.post(`/invoices/${operation}`, { ...body, customerId: this.#login.user.customerId });
  }
}
