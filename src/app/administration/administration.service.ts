/*
 * Sends the requests for information items, their categories and the payment methods, and hands
 * the replies on as observables. Most methods go through two private helpers, which add the
 * customer id of the signed-in user to the body. The id is read from the login service at each
 * call, so a user must be signed in by then. Updates also pass on what `versionOf` finds for the
 * caller's object.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { PaymentMethodEntry } from '../invoices/invoice.model';
import type { GuestInfoItem, GuestInfoSubCategory, InfoItemRequest } from './info/info.model';

interface Order {
  sortedIds: number[];
}

/** Requests for the guest app's information pages and for payment methods. The service stores nothing. */
@Injectable({ providedIn: 'root' })
export class AdministrationService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getCustomerInformation(): Observable<GuestInfoItem[]> {
    return this.#appServer.getURL(`/customerinformation/getOpen/?customerId=${this.#customerId}`);
  }

  /**
   * Loads the whole list and picks one item from it, so it costs the same request as the list.
   * Emits undefined if no item has the id.
   */
  getSingleCustomerInformation(id: string): Observable<GuestInfoItem | undefined> {
    // Both ids are converted, because the id may be text on one side and a number on the other:
    // '12' and 12 match. An id that isn't numeric becomes NaN, which equals nothing, so no item is
    // found.
    return this.getCustomerInformation().pipe(
      map((items) => items.find(({ customerinformationid }) => Number(customerinformationid) === Number(id))),
    );
  }

  getInfoTitles(): Observable<GuestInfoSubCategory[]> {
    return this.#appServer.getURL(`/customerInfo/getInfoTitles?customerId=${this.#customerId}`);
  }

  createSubCategory(request: {
    category: string;
    title: string;
    titleImage: string;
  }): Observable<GuestInfoSubCategory[]> {
    return this.#post('/customerInfo/addCustomerInfoTitle/', request);
  }

  /** If `titleImage` is empty, the stored image is kept. */
  updateTitleInfo(request: {
    title: string;
    titleImage: string;
    customerInfoCategoryId: number;
  }): Observable<GuestInfoSubCategory> {
    return this.#update('/customerInfo/updateTitle/', { ...request, currentTitle: request.title });
  }

  updateInfoItemOrder(order: Order): Observable<unknown> {
    // `versionOf` gets the caller's `order`, not the copy that is built for the body. The order is
    // given by the position of the ids in `sortedIds`.
    return this.#appServer.updateBeside(
      '/customerInfo/updateCustomerInfoItemOrder/',
      {
        ...order,
        customerId: this.#customerId,
      },
      versionOf(order),
    );
  }

  updateInfoCategoryOrder(order: Order): Observable<unknown> {
    return this.#appServer.updateBeside(
      '/customerInfo/updateCustomerInfoCategoryOrder/',
      {
        ...order,
        customerId: this.#customerId,
      },
      versionOf(order),
    );
  }

  createItem(item: InfoItemRequest): Observable<unknown> {
    return this.#post('/customerInfo/addCustomerInfo/', item);
  }

  updateItem(item: InfoItemRequest & { customerInfoId: number }): Observable<unknown> {
    // Unlike the calls through `#update`, this sends the item as it is, so the customer id isn't
    // added here.
    return this.#appServer.update('/customerInfo/updateCustomerInfo/', item, versionOf(item));
  }

  deleteItem(request: { infoId: number }): Observable<unknown> {
    return this.#update('/customerInfo/deleteItem/', request);
  }

  deleteImage(request: { customerInfoId: number }): Observable<unknown> {
    // Passes undefined in place of a version and sends only the id of the item, without the
    // customer id.
    return this.#appServer.update('/customerInfo/removeInfoImage', request, undefined);
  }

  toggleBookingAvailability({
    customerinformationid,
    avail,
  }: {
    customerinformationid: number;
    avail: 0 | 1;
  }): Observable<unknown> {
    // The path without the new state is also passed as the third argument, so it's the same for
    // both states of an item. For item 7 and `avail` 1, the request goes to `…/7/1` and the third
    // argument ends in `/7`.
    const item = `/customerInfo/toggleBookingAvailability/${customerinformationid}`;
    return this.#appServer.put(`${item}/${avail}`, null, item);
  }

  getPaymenttypeList(): Observable<PaymentMethodEntry[]> {
    return this.#appServer.query('/financial/getPaymentMethodbycustomer', { customerId: this.#customerId });
  }

  /** Makes the server import the payment methods from the accounting system. Emits the server's message. */
  getlatestPMList(): Observable<string> {
    return this.#update('/invoiceUtilities/getpaymentmethodfromqb', {});
  }

  get #customerId() {
    return this.#login.user.customerId;
  }

  #post<T>(path: string, body: object): Observable<T> {
    // The customer id comes after the spread, so it replaces a `customerId` that the caller may
    // have put in the body.
    return this.#appServer.post(path, { ...body, customerId: this.#customerId });
  }

  #update<T>(path: string, body: object): Observable<T> {
    // The version is taken from the original `body`, before the customer id is added to a copy.
    // Callers that build a new object, as `updateTitleInfo` does, therefore pass that new object
    // to `versionOf`.
    return this.#appServer.update(path, { ...body, customerId: this.#customerId }, versionOf(body));
  }
}
