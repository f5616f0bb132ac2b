/*
 * Serves the console's offers: lists them in their order, reads one, names the partners to choose
 * from, and creates, changes and reorders them. What a form yields is stored under the form's own
 * keys, while everything read goes out through `listed`, which turns the stored shape back into
 * the one that the client knows. The two shapes differ in the id, in the position, which stays on
 * the server, and in the room types, which are a list here and comma-separated text there.
 */
import type { Offer, Partner } from '../../../src/app/offers/offer.model.ts';
import type { Area } from '../../platform/area.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { inOrder, nextPosition, putInOrder } from '../../platform/positions.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { optionalFile } from '../files/uploads.service.ts';
import { savingTexts } from '../guest-messages/saved-texts.service.ts';
import { ownListValues } from '../labels/labels.service.ts';
import { storedLabelFilter } from '../labels/stored-filter.service.ts';
import { ownLoyaltyStatuses } from '../loyalty/loyalty.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { stayStatuses } from '../records/records.service.ts';
import { ownRoomTypes } from '../rooms/rooms.service.ts';
import { ownSurveys } from '../surveys/surveys.service.ts';
import { offers, ownOffers, ownPartners, type StoredOffer } from './offers.service.ts';
import { addSampleOffers } from './sample.ts';

/**
 * Reading, updating and ordering share this field, so each of them gets a record found through
 * `ownOffers` and not a bare id.
 */
const offer = field.record(ownOffers).sentAs('offerid');

/**
 * The keys are the names under which the values are stored, and `sentAs` gives the client's name
 * where it differs: "2,1" sent as `roomtypes` ends up in `roomTypeIds`. The defaults hold for an
 * update too, so one that leaves out `offerStatus` sets it to 1 again.
 */
const offerForm = {
  offerHeadline: field.text(300).titled('Headline'),
  offerDetails: field.html(2_000_000).or(''),
  offerUrl: field.text(2000).optional().titled('Link'),
  offerCode: field.text(200).optional().titled('Code'),
  buttonText: field.text(200).optional().titled('Button Text'),
  offerStatus: field.oneOf([0, 1]).or(1),
  displayOn: field.oneOf([0, 1, 2]).or(0),
  providerId: field.idOf(ownPartners).optional().titled('Provider'),
  offerMainImage: optionalFile,
  offerVideoLink: field.exactText(5000).optional().titled('Embed Code'),
  linkedSurvey: field.idOf(ownSurveys).optional().titled('Survey'),
  loyaltyStatusId: field.idOf(ownLoyaltyStatuses).or(0),
  statusFlagsList: field.list(field.choice(stayStatuses, 'statusflag', 'statusFlagDesc'), 50),
  buildings: field.list(field.idOf(ownListValues)),
  roomTypeIds: field.list(field.idOf(ownRoomTypes)).sentAs('roomtypes'),
  companyFilter: field.list({ negation: field.flag(), companyId: field.idOf(ownCompanies) }, 200),
  tagFilter: storedLabelFilter.sentAs('tagFilterLines'),
} satisfies FieldsOf<Offer, 'offerId' | 'roomtypes' | 'tagFilter'>;

export const offersArea: Area = {
  name: 'offers',
  setUp(server) {
    const unlimited = unlimitedUsers(server);
    const texts = savingTexts(server);
    const stored = offers(server.store);

    // The handler doesn't read the customer id in the path: whose offers are listed follows from
    // the call.
    server.get('/offer/getAllOffersByCustomerId/:customerId', 'manage', (call) =>
      inOrder(ownOffers.list(call)).map((offer) => listed(call, offer)),
    );
    server.get('/offer/getOfferByOfferId/:offerid', 'manage', { offer }, (call) => listed(call, call.sent.offer));
    server.get('/customerPartner/fetchAllPartners/:customerId', 'manage', (call) =>
      ownPartners.list(call).map(({ id, providerName }): Partner => ({ providerId: id, providerName })),
    );

    texts.post('/offer/create', 'manage', offerForm, (call) => {
      // Worked out before the insert, from the customer's existing offers, so that a new one comes
      // last.
      const position = nextPosition(ownOffers.list(call));
      // The position and the customer stand after the form's values, so nothing in the form can
      // replace them.
      return { insertId: stored.insert({ ...call.sent, position, customerId: call.customer.id }).id };
    });
    texts.post('/offer/update', 'manage', { offer, ...offerForm }, (call) => {
      // The record is taken out of the form, or it would be stored inside itself. Position and
      // customer aren't among the form's fields, so an update leaves both alone.
      const { offer, ...form } = call.sent;
      stored.update(offer.id, form);
    });
    unlimited.post('/offer/updateOfferOrder', 'manage', { IdList: field.list(offer) }, (call) => {
      // It gets the whole list beside the new order, because the request may leave offers out.
      // With 1 to 5 stored, the order 5, 1, 2, 4 gives 5, 1, 3, 2, 4: the third keeps its place.
      putInOrder(stored, ownOffers.list(call), call.sent.IdList);
    });
  },
  sample: addSampleOffers,
};

/** An offer without references to deleted records. The form could neither show nor save them. */
const listed = (asker: Asker, { id, position: _position, roomTypeIds, ...offer }: StoredOffer): Offer => ({
  ...offer,
  offerId: id,
  linkedSurvey: ownSurveys.find(asker, offer.linkedSurvey)?.id ?? null,
  buildings: offer.buildings.filter((building) => ownListValues.find(asker, building)),
  roomtypes: roomTypeIds.filter((type) => ownRoomTypes.find(asker, type)).join(',') || null,
});
