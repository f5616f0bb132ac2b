/*
 * Turns the filter fields of a list request into a single yes-or-no test for a stay. Each field
 * that is set adds one closure to a list, and a stay passes only when every closure accepts it.
 * Request values, room sets and the current day are worked out once, while the test is built, so
 * that running it over many stays costs little. Days are compared as strings, which works because
 * year, month and day stand in that order.
 */
import type { Customer } from '../../../platform/accounts.ts';
import { idList, isOn, optionalDay, optionalNumber, optionalText } from '../../../platform/read.ts';
import type { Store } from '../../../platform/store.ts';
import { labelsIn, labelTest } from '../../labels/label-filter.service.ts';
import { buildings } from '../../labels/labels.service.ts';
import { systemLabels } from '../../labels/system-labels.service.ts';
import { buildingOf, rooms } from '../../rooms/rooms.service.ts';
import { roomTypeOf } from './listed.ts';
import { nameTest } from './names.ts';
import { contacts, type Stay } from '../records.service.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { systemValues } from './system-values.ts';

export type StayTest = (stay: Stay) => boolean;

/** Reads the filter fields of a list request once, the cheap tests first; nothing when none is set. */
export function stayTest(store: Store, customer: Customer, body: Record<string, unknown>): StayTest | undefined {
  const number = (name: string) => optionalNumber(body[name], name);
  const ids = (name: string) => new Set(idList(body[name], name));
  const people = contacts(store);
  const tests: StayTest[] = [];

  const excluded = ids('excludestatus');
  if (excluded.size) tests.push(({ statusFlag }) => !excluded.has(statusFlag));
  const instanceType = number('instanceTypeId');
  if (instanceType) tests.push(({ instanceTypeId }) => instanceTypeId === instanceType);
  const loyalty = ids('loyaltyTypes');
  // A stay without a loyalty status is looked up as 0, so it passes only if 0 is among the ids
  // sent.
  if (loyalty.size) tests.push(({ loyaltyStatusId }) => loyalty.has(loyaltyStatusId ?? 0));
  if (isOn(body['excludeAttention'])) tests.push(({ guestAlert, chatAlert }) => !guestAlert && !chatAlert);
  const preset = presets[optionalText(body['filterBy'], 'filterBy', 50) ?? ''];
  // The Swedish locale writes a day as YYYY-MM-DD, the form that the presets compare. The
  // customer's time zone decides which day it is: at 23:30 UTC it is already tomorrow in Berlin.
  if (preset) tests.push(preset(new Date().toLocaleDateString('sv', { timeZone: customer.timeZone })));
  tests.push(...dayTests(body, 'arrive', 'arrival'), ...dayTests(body, 'depart', 'departure'));

  const room = number('customertabletId');
  if (room) tests.push(({ roomId }) => roomId === room);
  const roomType = number('roomTypeId');
  if (roomType) tests.push((stay) => roomTypeOf(store, stay) === roomType);
  const inBuildings = withDescendants(store, customer.id, idList(body['buildingFilter'], 'buildingFilter'));
  if (inBuildings.size) {
    // When the chosen buildings hold no rooms, the set stays empty and the test still applies, so
    // no stay passes.
    const those = rooms(store)
      .by('customerId', customer.id)
      .filter((each) => inBuildings.has(buildingOf(store, each) ?? 0));
    const roomIds = new Set(those.map(({ id }) => id));
    tests.push(({ roomId }) => roomIds.has(roomId ?? 0));
  }

  const confirmation = optionalText(body['confirmationNum'], 'confirmationNum')?.trim().toLowerCase();
  if (confirmation) tests.push(({ confirmationNumber }) => confirmationNumber.toLowerCase().includes(confirmation));
  const payee = number('payeeId');
  // A stay without a payee counts as paid by its own contact.
  if (payee) tests.push(({ payeeId, contactId }) => (payeeId ?? contactId) === payee);
  const company = number('companyId');
  if (company) tests.push(({ contactId }) => people.get(contactId)!.companyId === company);
  const named = nameTest(optionalText(body['nameSearch'], 'nameSearch'));
  if (named) tests.push(({ contactId }) => named(people.get(contactId)!));
  const labelled = labelTest(body['labels']);
  if (labelled) {
    // Keeps only the system labels that the filter names, so that no others are worked out for
    // each stay.
    const system = systemLabels.filter(({ tagId }) => labelsIn(body['labels']).has(tagId));
    tests.push((stay) => {
      const contact = people.get(stay.contactId)!;
      return labelled([...stay.labels, ...contact.labels, ...systemValues(store, stay, contact, system)]);
    });
  }
  // The first failing test ends the check, so the order above affects only the cost and not the
  // result.
  return tests.length ? (stay) => tests.every((test) => test(stay)) : undefined;
}

/**
 * Which stays a preset shows. The reset of the filter dialog sets "currentlyStaying" for views of every kind, those of
 * leads and arrivals too, and no control shows it: so it leaves out only what is over.
 */
const presets: Record<string, (today: string) => StayTest> = {
  // A guest who should have left yesterday but is still checked in is shown.
  currentlyStaying:
    (today) =>
    ({ departure, statusFlag }) =>
      departure >= today || statusFlag === StayStatus.checkedIn,
  arrivingToday:
    (today) =>
    ({ arrival }) =>
      arrival === today,
  departingToday:
    (today) =>
    ({ departure }) =>
      departure === today,
  upcoming:
    (today) =>
    ({ arrival }) =>
      arrival > today,
  past:
    (today) =>
    ({ departure }) =>
      departure < today,
};

/**
 * Gives no test or one, ready to be spread. Without a first day, the type and the end day are
 * ignored.
 */
function dayTests(
  body: Record<string, unknown>,
  which: 'arrive' | 'depart',
  field: 'arrival' | 'departure',
): StayTest[] {
  const day = optionalDay(body[`${which}Date`], `${which}Date`);
  if (!day) return [];
  const until = optionalDay(body[`${which}DateTo`], `${which}DateTo`);
  switch (body[`${which}Type`]) {
    case 'before':
      return [(stay) => stay[field] < day];
    case 'after':
      return [(stay) => stay[field] > day];
    case 'between':
      // Both ends count, and without an end day the range stays open.
      return [(stay) => stay[field] >= day && (!until || stay[field] <= until)];
    default:
      return [(stay) => stay[field] === day];
  }
}

/** The named buildings. One of whose parts none is named stands for everything below it. */
function withDescendants(store: Store, customerId: number, ids: number[]): Set<number> {
  const all = ids.length ? buildings(store, customerId) : [];
  const whole = (id: number) => {
    const found = new Set([id]);
    // A Set's loop also visits members added while it runs, so this reaches every level below.
    for (const parent of found) for (const each of all) if (each.parenttagvalueId === parent) found.add(each.id);
    return [...found];
  };
  // Say 1 contains 2 and 3, and 2 contains 4. Naming 1 gives 1, 2, 3 and 4; naming 1 and 2 gives
  // 1, 2 and 4, because 1 then stands only for itself.
  return new Set(ids.flatMap((id) => (whole(id).some((part) => part !== id && ids.includes(part)) ? [id] : whole(id))));
}
