/*
 * Reads the services and their options from the server and places an order for a stay or a
 * contact. The customer comes from the login, so callers pass only the ids of the guest. An order
 * is built from the chosen service, whose ticks and price are worked out by the functions of the
 * order model.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import {
  type ChosenService,
  type OrderableOption,
  type OrderableService,
  orderValue,
  type ServiceOrder,
  tickedOptions,
} from './service-order.model';

/** Loads the services that can be ordered, and sends orders that staff place for a stay or a contact. */
@Injectable({ providedIn: 'root' })
export class GuestRequestService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  getServices(guestId: number | null): Observable<OrderableService[]> {
    const { customerId } = this.#login.user;
    // An answer without `serviceItems` becomes an empty list, so callers can search it without a
    // check.
    return this.#appServer
      .getURL<{ serviceItems?: OrderableService[] }>(
        `/serviceItem/fetchServiceItems/Amenities?customerId=${customerId}&customerguestinstanceId=${guestId}`,
      )
      .pipe(map(({ serviceItems = [] }) => serviceItems));
  }

  getServiceOptions(serviceItemId: number): Observable<OrderableOption[]> {
    return this.#appServer.getURL(`/serviceItemOptions/fetchSubOptions/${serviceItemId}`);
  }

  /**
   * Passes the answer on as it is. The caller must look at `Result`, because an answer alone
   * doesn't mean that the order was accepted.
   */
  sendRequest(
    service: ChosenService,
    guestId: number | null,
    guestMasterId: number | null,
  ): Observable<{ Result?: string }> {
    // The price already includes the ticked options: 10 with a ticked option of 2.5 is sent as
    // "12.50". Instructions are left out if they are empty, and the time of the order is the
    // moment of sending, in UTC.
    const order: ServiceOrder = {
      serviceItemId: service.ServiceItemID,
      orderQty: 1,
      orderValue: orderValue(service),
      orderStatus: 0,
      ...(service.specialRequest && { specialInstructions: service.specialRequest }),
      itemOptions: tickedOptions(service),
      orderETA: new Date().toISOString(),
    };
    const { customerId } = this.#login.user;
    // The server takes a list of orders, here with a single one.
    return this.#appServer.post('/concierge/PlaceOrder/', {
      customerGuestInstanceId: guestId,
      guestMasterId,
      customerId,
      orders: [order],
    });
  }
}
