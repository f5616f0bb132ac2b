/*
 * Sends the requests for offers and for the lists from which an offer's fields are chosen. It
 * keeps the list of offers itself, so that it outlives a single page, while the other replies go
 * straight to the caller. Changes to existing offers also pass on a version, which creating an
 * offer doesn't need.
 */
import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { LoyaltyType, RoomTypeRecord } from '../rooms/room.model';
import type { Offer, Partner, SavedOffer } from './offer.model';

/** Requests for offers, and for the lists in their form. */
@Injectable({ providedIn: 'root' })
export class OfferService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /**
   * The function runs only on loading, so creating the service sends no request.
   */
  readonly offers = new LoadedList(() => this.getSingleOffer());

  getOffersContent(): void {
    this.offers.load();
  }

  /** Requests all offers. The form selects the one that it needs. */
  getSingleOffer(): Observable<Offer[]> {
    return this.#appServer.getURL(`/offer/getAllOffersByCustomerId/${this.#customerId}`);
  }

  /** @public Not used by any page. */
  getOfferByOfferId(id: number): Observable<Offer> {
    return this.#appServer.getURL(`/offer/getOfferByOfferId/${id}`);
  }

  getLoyaltyTypeContent(): Observable<LoyaltyType[]> {
    return this.#appServer.getURL(`/loyalty/getLoyaltyTypesByCustomer/${this.#customerId}`);
  }

  getCustomerPartnerContent(): Observable<Partner[]> {
    return this.#appServer.getURL(`/customerPartner/fetchAllPartners/${this.#customerId}`);
  }

  getRoomTypes(): Observable<RoomTypeRecord[]> {
    return this.#appServer.getURL(`/roomType/getRoomTypesByCustomer?customerId=${this.#customerId}`);
  }

  /** @public Not used by any page. */
  getAdditionalInfo(): Observable<object[]> {
    return this.#appServer.getURL(`/tagging/getAdditionalInfo?customerId=${this.#customerId}`);
  }

  createOffer(offer: SavedOffer): Observable<unknown> {
    // The customer's id comes after the spread and so replaces a `customerid` that the offer may
    // already carry, for instance from a stored offer.
    return this.#appServer.post('/offer/create', { ...offer, customerid: this.#customerId });
  }

  updateOffer(offer: SavedOffer): Observable<unknown> {
    // The version is read from the offer as passed in, not from the copy that is sent.
    return this.#appServer.update('/offer/update', { ...offer, customerid: this.#customerId }, versionOf(offer));
  }

  /** Stores the order of these offers. Other offers keep their positions. */
  updateOfferOrder(order: { IdList: number[] }): Observable<unknown> {
    // Here the server's field is spelled `customerId`, unlike in the requests that save an offer.
    return this.#appServer.updateBeside(
      '/offer/updateOfferOrder/',
      { ...order, customerId: this.#customerId },
      versionOf(order),
    );
  }

  /**
   * Read anew for each request, so the id belongs to the user who is logged in at that moment.
   */
  get #customerId() {
    return this.#login.user.customerId;
  }
}
