import type { LabelFilterRow } from '../label-filter/label-filter.model';

/** An offer that is shown to guests. Empty criteria for its audience exclude nobody. */
export interface Offer {
  offerId: number;
  offerHeadline: string;
  /** HTML, which may contain placeholders. */
  offerDetails: string;
  offerUrl: string | null;
  offerCode: string | null;
  buttonText: string | null;
  /** 1 for active, 0 for inactive. */
  offerStatus: number;
  /** 0: in the feed and in a window. 1: only in the feed. 2: only in a window. */
  displayOn: number;
  providerId: number | null;
  offerMainImage: string | null;
  /** HTML code that embeds a video. */
  offerVideoLink: string | null;
  linkedSurvey: number | null;
  /** 0 means all guests. */
  loyaltyStatusId: number;
  statusFlagsList: number[];
  buildings: number[];
  /** Ids, separated by commas. */
  roomtypes: string | null;
  /** If `negation` is 1, the company's stays are excluded. */
  companyFilter: { negation: number; companyId: number | null }[];
  /** The field is called `tagFilterLines` in save requests. */
  tagFilter: LabelFilterRow[];
}

/** An offer as a save request sends it. */
export interface SavedOffer extends Partial<Omit<Offer, 'tagFilter'>> {
  offerid?: number;
  tagFilterLines: LabelFilterRow[];
}

/** The provider of an offer. */
export interface Partner {
  providerId: number;
  providerName: string;
}

/** The options for `displayOn`. */
export const offerDisplays = ['Feed and Window', 'Only Feed', 'Only Window'].map((text, value) => ({ value, text }));
