/*
 * Shows the offers that `OfferService` holds and lets the user move them. The rows pass from the
 * service's list through `order`, which saves moves, to `list`, which filters them by headline and
 * status. The page therefore only has to start the loading.
 */
import { Component, inject } from '@angular/core';
import { tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { basedOn } from '../core/requests/version.model';
import { TranslationService } from '../core/translation.service';
import { FieldHintPipe } from '../shared/fields/field-hint.pipe';
import { listParts } from '../shared/lists/list-parts';
import { contains, ListView } from '../shared/lists/list-view';
import { orderParts } from '../shared/lists/orderable';
import { Ordering } from '../shared/lists/ordering';
import { active, all, statusChoices } from '../shared/lists/status-filter';
import { type Offer, offerDisplays } from './offer.model';
import { OfferService } from './offer.service';

/** Lists the offers in the order in which guests see them. */
@Component({
  selector: 'app-offer-view',
  imports: [FieldHintPipe, listParts, orderParts],
  templateUrl: './offer-view.page.html',
})
export class OfferViewComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(OfferService);
  protected readonly words = inject(TranslationService);
  protected readonly displays = offerDisplays;
  protected readonly statuses = statusChoices;

  protected readonly order = new Ordering<Offer>(this.#service.offers, {
    id: 'offerId',
    // Sends only the ids of the moved offers, in their new order. `basedOn` links the request to
    // the offers on which it rests, and the service reads the version from that request.
    save: (_all, moved) =>
      this.#service
        .updateOfferOrder(basedOn(moved, { IdList: moved.map(({ offerId }) => offerId) }))
        .pipe(tap(() => void this.#notices.show('Offer Order Updated'))),
  });
  /**
   * Built on `order`, so it must be declared after it.
   */
  protected readonly list = new ListView(this.order, {
    filter: { filterVal: active, searchOffer: '' },
    all: { filterVal: all },
    storedAs: 'offersFilterOptions',
    // Both conditions must hold. If the filter isn't "all", an active choice requires status 1 and
    // the other choice status 0.
    fits: ({ offerHeadline, offerStatus }, { filterVal, searchOffer }) =>
      contains(searchOffer, offerHeadline) && (filterVal === all || offerStatus === (filterVal === active ? 1 : 0)),
  });

  constructor() {
    this.#service.getOffersContent();
  }
}
