import type { LabelFilterRow } from '../label-filter/label-filter.model';

/** A promotion that guests are shown. Each part of its audience that is empty leaves nobody out. */
export interface Offer {
  offerId: number;
  offerHeadline: string;
  /** HTML, which may hold placeholders. */
  offerDetails: string;
  offerUrl: string | null;
  offerCode: string | null;
  buttonText: string | null;
  /** 1 active, 0 inactive. */
  offerStatus: number;
  /** 0 feed and window, 1 only the feed, 2 only the window. */
  displayOn: number;
  providerId: number | null;
  offerMainImage: string | null;
  /** An embed code. */
  offerVideoLink: string | null;
  linkedSurvey: number | null;
  /** 0 is all guests. */
  loyaltyStatusId: number;
  statusFlagsList: number[];
  buildings: number[];
  /** Ids, joined by ",". */
  roomtypes: string | null;
  /** A `negation` of 1 leaves the company's stays out. */
  companyFilter: { negation: number; companyId: number | null }[];
  /** A save sends them as `tagFilterLines`. */
  tagFilter: LabelFilterRow[];
}

/** Who provides an offer. */
export interface Partner {
  providerId: number;
  providerName: string;
}

/** The choices of `displayOn`. */
export const offerDisplays = ['Feed and Window', 'Only Feed', 'Only Window'].map((text, value) => ({ value, text }));
