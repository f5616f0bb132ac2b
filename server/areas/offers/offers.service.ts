/*
 * Defines how offers and their partners are stored, and tells the label and placeholder code that
 * offers hold such references.
 */
import type { Offer } from '../../../src/app/offers/offer.model.ts';
import { Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';
import { holdsLabelFilter } from '../labels/value-holders.service.ts';

export interface StoredOffer extends OwnedRecord, Omit<Offer, 'offerId' | 'roomtypes'> {
  position: number;
  /**
   * Kept as ids, so that those of deleted room types can be dropped when an offer is read. The
   * client gets them joined by commas.
   */
  roomTypeIds: number[];
}

export const offers = (store: Store) => store.collection<StoredOffer>('offers');
export const ownOffers = new Owned('offer', offers);
// A label that an offer's filter uses is refused with this reason.
holdsLabelFilter(offers, 'tagFilter', { refuse: 'An offer filters by this label' });

holdsPlaceholders(offers, ({ offerHeadline }) => `the offer "${offerHeadline}"`);

/** The partners who provide offers. The console has no page for editing them. */
export const partners = (store: Store) => store.collection<OwnedRecord & { providerName: string }>('partners');
export const ownPartners = new Owned('partner', partners);
