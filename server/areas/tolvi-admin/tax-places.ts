/*
 * Keeps tax rates by place for all customers and lets super-admins search and change them. The
 * location request offers the names for the next level, the rate request lists matching places
 * with today's rate, and the update stores one rate for a list of places. After an update,
 * `followOperators` gets the figures and the places where the new rate already applies, to bring
 * the customers' own rates in line.
 */
import {
  placeLevels,
  type TaxRateDefinition,
  type TaxRateLocation,
  type TaxRateMatch,
  taxRateTypes,
} from '../../../src/app/tolvi-admin/tolvi-admin.model.ts';
import { atNoon } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { followOperators } from '../invoices/setup/kept-rates.service.ts';
import { taxFigure } from '../invoices/setup/setup.service.ts';

/**
 * `Required` means that an unknown level is stored as null and not left out.
 */
type Place = Stored & Required<TaxRateLocation>;
/**
 * `startDate` is a plain day such as "2030-01-01", so sorting it as text also sorts it by time.
 */
type PlaceRate = Stored & TaxRateDefinition & { placeId: number; taxratetypeId: number; startDate: string };

/**
 * The places with tax rates. There is one for each zip code, or for the smallest known area. They don't belong to a customer.
 */
export const taxPlaces = (store: Store) => store.collection<Place>('taxPlaces');
/** The tax rates. There is one for each place, type and first day. */
export const placeRates = (store: Store) => store.collection<PlaceRate>('taxPlaceRates');

const part = field.text(200).optional().like(null);
const place = { state: field.text(200).like('NY'), county: part, city: part, zip: part };
const taxratetypeId = field.choice(taxRateTypes, 'value', 'text').titled('Tax Rate Type');

/**
 * The percentage is a factor, so 0.06 means 6 percent. For the first day, noon UTC, which is
 * midnight at UTC-12, becomes 23:59:59.999 of the same day. Without the millisecond taken off, it
 * would move to the next day.
 */
const update = {
  taxLocationList: field.list(place, 50_000).must('at least one', ({ length }) => length),
  taxratetypeId,
  taxratepercentage: taxFigure(1, 'Percentage, as a factor'),
  taxratenightly: taxFigure(99_999, 'Nightly'),
  taxratedaily: taxFigure(99_999, 'Daily'),
  taxableThreshold: taxFigure(36_500, 'Threshold').must('a whole number', (days) => Number.isInteger(days ?? 0)),
  // The date is sent as midnight in any time zone. This takes the nearest day.
  startDate: field
    .moment()
    .map((moment) => new Date(Date.parse(moment) + 12 * 3_600_000 - 1).toISOString().slice(0, 10)),
};

export function addTaxPlaces(server: Server): void {
  const { store } = server;
  // A level that isn't asked for matches every place, so an empty request returns them all.
  const within = (asked: TaxRateLocation) =>
    taxPlaces(store).filter((place) => placeLevels.every((level) => !asked[level] || asked[level] === place[level]));

  const around = { state: part, county: part, city: part };
  server.post('/tolviAdmin/getTaxRateLocations', 'superAdmin', around, ({ sent }) => {
    // The first level without a value is the one to list. Places that have null there add no name.
    const level = placeLevels.find((level) => !(sent as TaxRateLocation)[level])!;
    const names = new Set(within(sent).flatMap((place) => place[level] ?? []));
    return [...names].sort().map((name) => ({ [level]: name }));
  });

  server.post('/tolviAdmin/getTaxRates', 'superAdmin', { ...place, taxratetypeId }, ({ sent }) =>
    within(sent).map(({ id, ...where }): TaxRateMatch => {
      const current = findCurrentRate(store, id, sent.taxratetypeId);
      // Places without a current rate stay in the list, so that they can be chosen for a first
      // one.
      if (!current) return { ...where, taxrateId: null };
      const { id: taxrateId, placeId: _place, taxratetypeId: _type, ...rate } = current;
      return { ...where, ...rate, taxrateId, startDate: atNoon(rate.startDate) };
    }),
  );

  server.post('/tolviAdmin/updateTaxRates', 'superAdmin', update, updateRates);
}

/** The rate that applies today: the one with the latest first day that isn't in the future. */
const findCurrentRate = (store: Store, placeId: number, typeId: number): PlaceRate | undefined =>
  placeRates(store)
    .by('placeId', placeId)
    .filter(({ taxratetypeId, startDate }) => taxratetypeId === typeId && new Date(startDate) <= new Date())
    .sort((a, b) => b.startDate.localeCompare(a.startDate))[0];

function updateRates({ store, sent: { taxLocationList, ...rate } }: Call<typeof update>) {
  const { taxratetypeId: typeId, startDate, ...figures } = rate;
  // Zero counts as missing here, and a threshold alone isn't enough.
  if (!rate.taxratepercentage && !rate.taxratenightly && !rate.taxratedaily)
    throw new Refusal(400, 'A tax rate needs a percentage, a nightly amount or a daily amount');
  const all = [...taxPlaces(store).all()];
  // In a JSON array undefined looks the same as null, so a level left out of the request still
  // matches a stored null.
  const keyOf = (where: TaxRateLocation) => JSON.stringify(placeLevels.map((level) => where[level]));
  // The map is built once, because searching all places for each of up to 50,000 locations would
  // be slow.
  const byKey = new Map(all.map((place) => [keyOf(place), place]));
  const inForce = new Set<Place>();
  for (const where of taxLocationList) {
    const found = byKey.get(keyOf(where));
    if (!found) throw new Refusal(404, "This location doesn't exist");
    // A rate with the same place, type and first day is overwritten, which keeps one rate for each
    // combination.
    const before = placeRates(store)
      .by('placeId', found.id)
      .find((stored) => stored.taxratetypeId === typeId && stored.startDate === startDate);
    const saved = before
      ? placeRates(store).update(before.id, rate)
      : placeRates(store).insert({ ...rate, placeId: found.id });
    // A rate that starts later, or that a newer one has already replaced, doesn't count as in
    // force. The comparison is by identity, so it relies on the store returning the same object
    // from a write and a later read.
    if (findCurrentRate(store, found.id, typeId) === saved) inForce.add(found);
  }
  followOperators(store, typeId, figures, all, inForce);
  return { updated: taxLocationList.length };
}
