import { FormGroup } from '@angular/forms';

import { companyRow, companyRows } from '../companies/company-rows.component';
import { listedIds } from '../core/stored-values.model';
import {
  bracketProblem,
  filterLines,
  type LabelFilterRow,
  labelFilterValidation,
  plainRows,
} from '../label-filter/label-filter.model';
import { type Media, mediaOf } from '../shared/files/media-fields.component';
import type { Picture } from '../shared/files/picture';
import { optional, preset, required } from '../shared/forms/controls';
import { changes } from '../shared/forms/sent-values';
import type { Offer } from './offer.model';

export const offerForm = () =>
  new FormGroup({
    offerHeadline: required(),
    offerDetails: preset(''),
    offerUrl: optional(),
    offerCode: optional(),
    providerId: optional<number>(),
    displayOn: preset(0),
    offerStatus: preset(1),
    media: optional<Media>(),
    offerMainImage: optional<Picture>(),
    offerVideoLink: optional(),
    linkedSurvey: optional<number>(),
    buttonText: optional(),
    loyaltyStatusId: preset(0),
    roomtypes: preset<number[]>([]),
    statusFlagsList: preset<number[]>([]),
    companyFilter: companyRows(),
    tagFilterLines: preset<LabelFilterRow[]>([]),
    buildings: preset<number[]>([]),
  });

type OfferValues = ReturnType<ReturnType<typeof offerForm>['getRawValue']>;

/** The values after the upload of a new picture. */
type SentValues = Omit<OfferValues, 'offerMainImage'> & { offerMainImage: string | null };

export const offerValues = (offer: Offer, chosen: Media | null) => ({
  ...offer,
  media: mediaOf(offer.offerMainImage, offer.offerVideoLink, chosen),
  roomtypes: listedIds(offer.roomtypes),
  companyFilter: offer.companyFilter.map(companyRow),
  tagFilterLines: plainRows(offer.tagFilter),
});

/** The error in the offer's audience, as a sentence. Empty if there is none. */
export function audienceProblem({ tagFilterLines }: OfferValues): string {
  return labelFilterValidation(tagFilterLines).message ?? bracketProblem(tagFilterLines);
}

/** The request that creates an offer, or changes a stored one. */
export function offerRequest(values: SentValues, stored?: Offer) {
  const { media, roomtypes, tagFilterLines, offerDetails } = values;
  return {
    ...stored,
    ...changes(values, stored ?? {}),
    offerDetails,
    offerid: stored?.offerId,
    serviceitemid: null,
    refDiscountTypeId: null,
    offerDiscount: null,
    isFaceBookOffer: '0',
    tagFilterLines: filterLines(tagFilterLines),
    roomtypes: roomtypes.join(',') || null,
    ...(media === 'image' && { offerVideoLink: null }),
    ...(media === 'video' && { offerMainImage: null }),
  };
}

/**
 * The offer as the server stores it after this request. Without it, the next save would mistake these values for a colleague's
 * change.
 */
export const savedOffer = (values: SentValues, stored?: Offer): Partial<Offer> => ({
  ...offerRequest(values, stored),
  tagFilter: filterLines(values.tagFilterLines),
});
