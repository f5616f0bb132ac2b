import { inject, Injectable } from '@angular/core';

import type { Observable } from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { LoginService } from '../../core/login.service';
import type { CreditMemo } from '../credit-memos/credit-memo.model';
import type { OfInvoice, PaymentMethodEntry } from '../invoice.model';
import type { PaymentRequest, PaymentReset, RefundRequest } from './payment.model';

/** Paying an invoice, and taking a payment back. It keeps nothing. */
@Injectable({ providedIn: 'root' })
export class PaymentsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getPaymentMethod(): Observable<PaymentMethodEntry[]> {
    return this.#ask('getPaymentMethod');
  }

  /** A payment that the gateway or a rule turns down comes back as `errMessage`. */
  payCharges(request: PaymentRequest): Observable<{ errMessage?: string }> {
    return this.#send('payCharges', request);
  }

  /** Charges all that remains to the payee's stored card or bank account. */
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

  /** The total of each is what it can still pay. */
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
