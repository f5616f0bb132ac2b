/*
 * Serves a customer's tax rates: those for an address, a searchable list in pages, and saving them
 * one by one or as an import. Stored rates pass through `sentRate`, which adds the names that
 * `wordsOf` needs for searches and mails. Both ways of saving end in `saveRate`, which makes its
 * checks before it writes or sends anything.
 */
import { fold } from '../../../../src/app/core/fold.model.ts';
import type { TaxPlace, TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import {
  alreadyDefined,
  isDefined,
  placeText,
  ratesPerPage,
  rateTitle,
  type TaxRateSearch,
} from '../../../../src/app/invoices/tax-rates/tax-rate.model.ts';
import type { AddressRecord } from '../../../../src/app/labels/label.model.ts';
import { demand, type Call } from '../../../platform/endpoint.ts';
import { field, type FieldsOf, type Sent } from '../../../platform/fields.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { countryField } from '../../core/countries.service.ts';
import { unlimitedUsers } from '../../record-views/record-view.service.ts';
import { standardRoomTypes } from '../../rooms/rooms.service.ts';
import { metadata } from './metadata.ts';
import { ownTaxRates, taxFigure, taxRates, type StoredTaxRate } from './setup.service.ts';

const text = field.text(200).optional();

/**
 * Saving and importing share these fields. The percentage is a factor of at most 1, so 7 percent
 * is sent as 0.07. An empty day limit counts as 0 in the check for whole numbers.
 */
const form = {
  taxratetypeId: field.choice(metadata.taxRateTypes, 'reftaxratetypeId', 'taxrateTypeName').titled('Tax Rate Type'),
  taxratepercentage: taxFigure(1, 'Percent, as a factor'),
  taxratenightly: taxFigure(99_999, 'Nightly').like(null),
  taxratedaily: taxFigure(99_999, 'Daily').like(null),
  taxableThreshold: taxFigure(36_500, 'Tax Day Limit').must('a whole number', (days) => Number.isInteger(days ?? 0)),
  locations: field.list(
    {
      city: text.titled('City'),
      state: field.text(200).titled('State'),
      zip: text.titled('Zip'),
      countryId: countryField.optional().titled('Country'),
    },
    2000,
  ),
  roomTypes: field
    .list(field.choice(standardRoomTypes, 'standardRoomTypeId', 'standardRoomTypeName'), 100)
    .titled('Room Types'),
};
const saving = { stored: field.record(ownTaxRates).optional().sentAs('taxrateId'), ...form };

const address = { city: text, zip: text, state: text, countryId: field.id().optional().sentAs('country') };
const search = {
  search: field.text(200).or(''),
  expired: field.flag(),
  page: field.wholeNumber().or(0),
} satisfies FieldsOf<TaxRateSearch>;

export function addTaxRates(server: Server): void {
  // All users may request these, because every form with an address shows its taxes.
  server.post('/invoices/getCustomerTaxRates', 'everyone', address, ratesAt);
  server.post('/invoices/getTaxrates', 'everyone', address, ratesAt);

  server.post('/invoices/getAllCustomerTaxRates', 'invoices', search, (call) => {
    const { search, expired, page } = call.sent;
    // `sentRate` has to run before the search, which also looks at type and room type names. The
    // page is cut last, so it counts only matches: page 0 holds the first `ratesPerPage` of them.
    return ownTaxRates
      .list(call)
      .filter((rate) => expired || !rate.expired)
      .map(sentRate)
      .filter((rate) => fold(wordsOf(rate)).includes(fold(search)))
      .slice(page * ratesPerPage, (page + 1) * ratesPerPage);
  });

  const unlimited = unlimitedUsers(server);
  unlimited.post('/invoices/saveTaxRate', 'invoices', saving, (call) => saveRate(server, call, call.sent));
  // With `stored` as null, an import only adds rates. They are saved in turn, so each is also
  // compared with those added before it.
  unlimited.post('/invoices/importTaxrates', 'invoices', { taxrates: field.list(form, 1000) }, (call) =>
    call.sent.taxrates.map((rate) => saveRate(server, call, { ...rate, stored: null })),
  );
}

function ratesAt(call: Call<typeof address>): TaxRate[] {
  // A state or country alone doesn't narrow the request: without city and zip, it asks for all
  // rates.
  const isAll = !call.sent.city && !call.sent.zip;
  // The endpoints are open to everyone, so the right to see the whole list is demanded here.
  if (isAll) demand(call.user, 'invoices');
  return ownTaxRates
    .list(call)
    .filter((rate) => isAll || appliesAt(rate, call.sent))
    .map(sentRate);
}

function saveRate({ outbox }: Server, call: Call, { stored, ...rate }: Sent<typeof saving>) {
  const { store, customer, user } = call;
  if (stored?.expired) throw new Refusal(409, "This tax rate has expired. It can't be changed.");
  // Empty amounts and 0 both drop out. 0.07 with a nightly 0 passes as one amount, but 0.07 with a
  // nightly 5 is refused.
  if ([rate.taxratepercentage, rate.taxratenightly, rate.taxratedaily].filter(Boolean).length !== 1)
    throw new Refusal(400, 'A tax rate needs one amount above 0. Fill in "Percent", "Nightly" or "Daily".');
  if (rate.locations.some(({ city, zip }) => !city && !zip)) throw new Refusal(400, 'A location needs a city or a zip');
  // The list also holds the stored version of a rate that is being changed, so its id goes along.
  // It is undefined for a new rate.
  if (isDefined({ ...rate, taxrateId: stored?.id }, ownTaxRates.list(call).map(sentRate)))
    throw new Refusal(409, alreadyDefined);

  // Such a rate isn't changed here. The request is mailed instead, and the answer has a message in
  // place of an id.
  if (stored?.keptByOperators) {
    // The sent fields replace the stored ones before `sentRate` looks up the names, so the second
    // text shows the new type and room types.
    const [before, after] = [stored, { ...stored, ...rate }].map((version) => wordsOf(sentRate(version)));
    const text = `${user.username} asks to change\n\n${before}\n\nto\n\n${after}`;
    outbox.send({
      channel: 'E-mail',
      to: 'taxes@operators.test',
      subject: `Tax rate change for ${customer.name}`,
      text,
    });
    return { result: 'Message Sent' };
  }
  // An update passes only the form's fields. The customer and the expiry mark are set just once,
  // on insert.
  const { id } = stored
    ? taxRates(store).update(stored.id, rate)
    : taxRates(store).insert({ ...rate, customerId: customer.id, expired: false });
  return { taxrateId: id };
}

const sentRate = ({ id, keptByOperators: _kept, ...rate }: StoredTaxRate): TaxRate => ({
  ...rate,
  taxrateId: id,
  taxrateTypeName: metadata.taxRateTypes.find((type) => type.reftaxratetypeId === rate.taxratetypeId)!.taxrateTypeName,
  roomTypeNames: standardRoomTypes
    .filter((type) => rate.roomTypes.includes(type.standardRoomTypeId))
    .map((type) => type.standardRoomTypeName),
});

const wordsOf = (rate: TaxRate): string =>
  [
    rateTitle(rate),
    rate.taxableThreshold && `First ${rate.taxableThreshold} days`,
    ...rate.locations!.map(placeText),
    ...rate.roomTypeNames!,
  ]
    .filter(Boolean)
    .join('\n');

/**
 * A rate without locations applies everywhere, even if no address is known. Otherwise one matching
 * location is enough.
 */
export const appliesAt = ({ locations }: StoredTaxRate, address: AddressRecord | undefined): boolean =>
  !locations.length || (!!address && locations.some((place) => isAt(place, address)));

function isAt({ city, state, zip, countryId }: TaxPlace, address: AddressRecord): boolean {
  // Turns numbers into text, too, so the country ids 1 and "1" are equal.
  const plain = (text: unknown) => `${text ?? ''}`.trim().toLowerCase();
  const fits = (asked: unknown, given: unknown) => !asked || plain(asked) === plain(given);
  // An address without a country still fits a place that has one. A missing state isn't forgiven:
  // a place with a state then doesn't fit.
  return (
    fits(city, address.city) &&
    fits(state, address.state) &&
    fits(zip, address.zip || address.postal) &&
    (!address.countryId || fits(countryId, address.countryId))
  );
}
