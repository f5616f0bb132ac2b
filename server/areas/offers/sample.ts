/*
 * Fills the demo customer with partners and offers that between them show each status and each
 * place of display that the form allows. Partners are inserted first, since the offers refer to
 * them by id. Each offer is laid together from the usual values, its own texts and its exceptions.
 */
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { Server } from '../../platform/server.ts';
import { samplePicture } from '../core/sample/pictures.service.ts';
import { offers, partners, type StoredOffer } from './offers.service.ts';

const customerId = 1;

/**
 * Every field that a sample may leave out needs a value here, because these records go straight
 * into the store and get no defaults from the form.
 */
const usual = {
  offerUrl: null,
  offerCode: null,
  buttonText: 'Book now',
  offerStatus: 1,
  displayOn: 0,
  linkedSurvey: null,
  offerMainImage: null,
  offerVideoLink: null,
  loyaltyStatusId: 0,
  statusFlagsList: [],
  buildings: [],
  roomTypeIds: [],
  companyFilter: [],
  tagFilter: [],
};

export function addSampleOffers(server: Server): void {
  const { store } = server;
  // The ids come back in the order of the names, so a new partner needs its variable at the same
  // place.
  const [house, ferry, restaurant] = ['Harbour Residences', 'Harbour Ferry', 'The Oyster Shed'].map(
    (providerName) => partners(store).insert({ customerId, providerName }).id,
  );
  const samples: [headline: string, details: string, more: Partial<StoredOffer>][] = [
    [
      'Stay a week longer, pay five nights',
      'Extend your stay by seven nights, and two of them are on us.',
      { offerCode: 'STAY7', offerMainImage: samplePicture(server, 'room'), statusFlagsList: [StayStatus.checkedIn] },
    ],
    [
      'Sunset cruise for two',
      'Two tickets for the price of one, every evening from Pier 4.',
      {
        providerId: ferry,
        offerCode: 'SUNSET',
        offerUrl: 'https://ferry.example',
        offerMainImage: samplePicture(server, 'harbour'),
      },
    ],
    ['Summer on the roof', 'The grill is free of charge in July and August.', { offerStatus: 0 }],
    [
      'A dozen oysters for Gold members',
      'With any two main courses.',
      { providerId: restaurant, loyaltyStatusId: 3, displayOn: 1, offerMainImage: samplePicture(server, 'dining') },
    ],
    [
      'Come back for 15% less',
      'Book your next stay with us directly.',
      { offerCode: 'BACK15', displayOn: 2, statusFlagsList: [StayStatus.checkedOut] },
    ],
  ];
  // The index is the position, so offers are listed in the order written above. `more` is spread
  // last and wins: the cruise names the ferry and so replaces the house as provider. The test of
  // the order names ids 1 to 5, so another sample changes what it has to expect.
  for (const [position, [offerHeadline, details, more]] of samples.entries())
    offers(store).insert({
      ...usual,
      customerId,
      position,
      providerId: house!,
      offerHeadline,
      offerDetails: `<p>${details}</p>`,
      ...more,
    });
}
