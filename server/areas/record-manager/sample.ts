/*
 * Fills the store with generated contacts and stays for customer 1, plus one contact with one stay
 * for customer 2. Contacts come first, because stays draw their guests from them; the rooms, room
 * types, labels and companies that are looked up must already be stored. One random generator goes
 * through all helpers, so the order of draws decides the data: an extra or missing draw shifts
 * everything after it. All stays are inserted by one inner function, which derives status,
 * messages and alerts from day offsets relative to today. A last pass moves some departures
 * without drawing.
 */
import { verifiedPhone } from '../../../src/app/records/record.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import type { Draft, Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import {
  cities,
  dayAfter,
  firstNames,
  lastNames,
  randomNumbers,
  type RandomNumbers,
} from '../core/sample/sample-values.service.ts';
import { labels, listValues } from '../labels/labels.service.ts';
import { contacts, stays, type Contact, type Stay } from '../records/records.service.ts';
import { rooms, roomTypes, type Room } from '../rooms/rooms.service.ts';

/**
 * Read with the response minus 1, so a response of 4 is described as "Very good".
 */
const ratings = ['Poor', 'Fair', 'Good', 'Very good', 'Excellent'];

/** Sample stays for half a year before and after today, in all rooms. */
export function addSampleRecords({ store }: Server, { today }: SampleStart): void {
  const random = randomNumbers(7);
  const guests = addContacts(store, random, 320);
  // Offsets count from today, and negative ones lie in the past. The results are compared as text
  // below, which relies on days being written so that text order is date order.
  const day = (offset: number) => dayAfter(today, offset);
  /** A guest who has no other stay at that time. */
  const someGuest = (from: number, to: number): Contact => {
    const guest = random.pick(guests);
    // Two periods overlap when each begins before the other ends. The departure day itself is
    // free: a guest with a stay from 0 to 5 can take one from 5 to 8, because 5 < 5 is false.
    const away = stays(store)
      .by('contactId', guest.id)
      .some(({ arrival, departure }) => arrival < day(to) && day(from) < departure);
    // Draws again until a guest is free, so there must be enough guests for at least one to be
    // free in the period.
    return away ? someGuest(from, to) : guest;
  };
  const types = roomTypes(store).by('customerId', 1);

  // Grows by a positive step with each stay, so confirmation numbers rise and don't repeat.
  let confirmation = 48_200;
  // Counts the stays in house to spread alerts evenly: the 2nd, 8th and 14th get a guest alert,
  // the 5th, 13th and 21st a chat alert.
  let guestsInHouse = 0;
  // Inserts one stay from day offsets. What is passed in `more` is spread last and replaces
  // derived values, but the draws for those values still happen, and messages and alerts still
  // follow the offsets.
  const add = (contact: Contact, room: Room | null, from: number, to: number, more: Partial<Stay> = {}) => {
    const inHouse = from <= 0 && to > 0;
    if (inHouse) guestsInHouse++;
    // The draw happens only for stays that begin today. Earlier arrivals have surely arrived, and
    // later ones can't have.
    const arrived = from < 0 || (inHouse && random.chance(45));
    // The end is tested first: -10 to 0 is checked out, -2 to 3 is checked in and 4 to 9 is
    // reserved.
    const status = to <= 0 ? StayStatus.checkedOut : arrived ? StayStatus.checkedIn : StayStatus.reserved;
    const response = status === StayStatus.checkedOut && random.chance(35) ? random.between(2, 5) : null;
    const draft: Draft<Stay> = {
      customerId: 1,
      contactId: contact.id,
      masterId: null,
      guestinstancetypeId: 1,
      instanceTypeId: to - from > 60 ? random.pick([2, 3]) : random.pick([1, 1, 4]),
      statusFlag: status,
      roomId: (room ?? noRoom(store, 1)).id,
      roomTypeId: room?.roomTypeId ?? random.pick(types).id,
      arrival: day(from),
      departure: day(to),
      checkouttime: '11:00',
      confirmationNumber: `HR${(confirmation += random.between(1, 9))}`,
      rateCode: random.pick(['BAR', 'BAR', 'CORP', 'LONG', null]),
      loyaltyStatusId: random.chance(30) ? random.between(1, 3) : null,
      payeeId: null,
      createdBy: random.between(1, 3),
      response,
      responseDescription: response ? ratings[response - 1]! : null,
      unbrandedConcierge: 0,
      welcomeMessage: from <= 0 || random.chance(70) ? 1 : 0,
      readyroomMessage: from <= 0 && random.chance(80) ? 1 : 0,
      oversatMessage: from < -1 && random.chance(70) ? 1 : 0,
      thankyouMessage: to <= 0 ? 1 : 0,
      guestAlert: inHouse && guestsInHouse % 6 === 2 ? 1 : 0,
      chatAlert: inHouse && guestsInHouse % 8 === 5 ? 1 : 0,
      invoiceMessageId: null,
      manualSendOnly: 0,
      autochargeCC: 0,
      labels: [...stayLabels(store, random), ...floor(store, room)],
      ...more,
    };
    return stays(store).insert(draft);
  };

  // The order of this list matters: the index decides which rooms are leased, and the second room
  // gets the double booking, so at least two rooms must pass the filter.
  const open = rooms(store)
    .by('customerId', 1)
    .filter((room) => room.LocationNumber !== '0' && room.TabletStatus === 1);
  open.forEach((room, index) => {
    // The rooms at index 0, 3, 6 and so on get few long stays, the others many short ones.
    const leased = index % 3 === 0;
    let from = -180 + random.between(0, leased ? 60 : 25);
    // Limits only the start of a stay; the last one may end long after day 170. Each length is at
    // least 1, so the loop ends.
    while (from < 170) {
      const length = leased ? random.between(90, 280) : random.between(1, 24) + (random.chance(25) ? 20 : 0);
      add(someGuest(from, from + length), room, from, from + length);
      // The next stay begins at or after the end of this one, so the room isn't booked twice here.
      // From -150 with length 100 and a gap of 10, the next begins at -40.
      from += length + random.between(0, leased ? 14 : 28);
    }
  });
  // A double booking, which staff have to solve.
  for (const from of [40, 42])
    add(someGuest(from, from + 5), open[1]!, from, from + 5, { statusFlag: StayStatus.reserved });

  // Stays without a room: passing null gives them the placeholder room and a random room type. All
  // begin in the future, so the status passed here replaces "reserved".
  for (let index = 0; index < 14; index++) {
    const from = random.between(10, 150);
    const statusFlag = random.pick([StayStatus.lead, StayStatus.lead, StayStatus.waitlist, StayStatus.cancelled]);
    const to = from + random.between(2, 40);
    add(someGuest(from, to), null, from, to, { statusFlag });
  }

  // Two groups that arrived together: a master stay with a child stay for each further guest. The first guest pays for all.
  const freeRoom = (from: number, to: number) =>
    open.find(
      ({ id }) =>
        !stays(store)
          .by('roomId', id)
          .some(({ arrival, departure }) => arrival < day(to) && day(from) < departure),
    );
  // Start, end and number of further guests: a size of 4 makes five stays, counting the master.
  for (const [from, to, size] of [
    [0, 5, 4],
    [-2, 3, 3],
  ] as const) {
    // Guest and room are searched anew for each member. The stays inserted before already count as
    // taken, so nobody and no room is used twice in a group. Without a free room, the member gets
    // the placeholder.
    const guest = (more: Partial<Stay>) =>
      add(someGuest(from, to), freeRoom(from, to) ?? null, from, to, { instanceTypeId: 4, ...more });
    // Must be inserted before the others, which need its id and its contact as payee.
    const master = guest({ guestinstancetypeId: 2 });
    for (let index = 0; index < size; index++)
      guest({ guestinstancetypeId: 3, masterId: master.id, payeeId: master.contactId });
  }

  // The index 900 lies outside the 0 to 319 of the other contacts, which keeps email and phone
  // number distinct.
  const elsewhere = contacts(store).insert(contact(random, 2, 900));
  // Everything that the inner function takes from customer 1 has to be replaced here: customer,
  // placeholder room, labels and room type.
  add(elsewhere, null, -30, 150, { customerId: 2, roomId: noRoom(store, 2).id, labels: [], roomTypeId: null });

  // Three guests leave today, and one should have left yesterday. Stays are changed for this and not added, because that would
  // change the random numbers of all later sample data.
  stays(store)
    .by('customerId', 1)
    .filter(({ arrival, departure, masterId }) => !masterId && arrival < day(-1) && departure > day(0))
    .sort((a, b) => a.departure.localeCompare(b.departure))
    .slice(0, 4)
    .forEach(({ id }, index) => stays(store).update(id, { departure: day(index ? 0 : -1) }));
}

/** The placeholder room "0" means that a stay has no room. */
const noRoom = (store: Store, customerId: number): Room =>
  rooms(store)
    .by('customerId', customerId)
    .find(({ LocationNumber }) => LocationNumber === '0')!;

/**
 * At least one company must pass the filter, because about a third of the contacts pick one. The
 * company is drawn after the rest of the contact.
 */
function addContacts(store: Store, random: RandomNumbers, count: number): Contact[] {
  const firms = companies(store)
    .by('customerId', 1)
    .filter(({ companytypeId }) => companytypeId !== 4);
  return Array.from({ length: count }, (_, index) => {
    const draft = contact(random, 1, index);
    return contacts(store).insert({ ...draft, companyId: random.chance(35) ? random.pick(firms).id : null });
  });
}

/**
 * Builds a draft without a company. The index makes email and phone number unique; index 25 gives
 * the number ending in 1025.
 */
function contact(random: RandomNumbers, customerId: number, index: number): Draft<Contact> {
  const firstName = random.pick(firstNames);
  const lastName = random.pick(lastNames);
  const [city, state, postal, country] = random.pick(cities);
  // Leaves only letters and the dot between the names, so spaces, hyphens and apostrophes don't
  // get into the address.
  const mail = `${firstName}.${lastName}`.toLowerCase().replace(/[^a-z.]/g, '');
  // Drawn once for all card fields, so that type, digits, expiry and the Stripe flag agree.
  const hasCard = random.chance(55);
  // The properties draw in the order in which they stand, so moving one changes the data.
  // Birthdays use the months 01 to 09 and the days 10 to 19, which exist in every month and need
  // no padding.
  return {
    customerId,
    guestTitle: random.chance(6) ? 'Dr' : null,
    firstName,
    middleName: null,
    lastName,
    email: random.chance(92) ? `${mail}${index}@example.com` : null,
    MobilePhone: random.chance(90) ? `+1 212 555 ${String(1000 + index)}` : null,
    mobileVerificationStatusId: index % 10 ? verifiedPhone : null,
    mobilePhone2: null,
    mobilePhone3: null,
    dateOfBirth: random.chance(60)
      ? `${random.between(1950, 2004)}-0${random.between(1, 9)}-1${random.between(0, 9)}`
      : null,
    address1_home: `${random.between(1, 240)} ${random.pick(['Main Street', 'Park Avenue', 'Station Road', 'Mill Lane'])}`,
    city_home: city,
    state_home: state,
    postal_home: postal,
    country_home: country,
    defaultNotificationTypeId: index % 12 ? null : 5,
    cctype: hasCard ? random.pick(['Visa', 'Mastercard']) : null,
    ccdigits: hasCard ? String(random.between(1000, 9999)) : null,
    ccexp: hasCard ? '08/29' : null,
    stripeCustomer: hasCard ? 1 : 0,
    worldNetStoreCardRef: 0,
    stripeBankAccount: random.chance(8) ? 1 : 0,
    linkedPayeeHasCC: 0,
    companyId: null,
    contactTypes: random.chance(12) ? [1, random.between(2, 5)] : [1],
    statusId: random.pick([1, 2, 2, 2, 3]),
    activeStatus: random.chance(94) ? 1 : 0,
    sendMessages: 1,
    alert: random.chance(4) ? 1 : 0,
    labels: [],
  };
}

/** The floor label of a room. The stay gets it too. */
const floor = (store: Store, room: Room | null): Stay['labels'] =>
  room?.labels.filter(({ tagId }) => labels(store).get(tagId)?.tagName === 'Floor') ?? [];

/**
 * Labels are found by name and must exist, or the lookup throws.
 */
function stayLabels(store: Store, random: RandomNumbers): Stay['labels'] {
  const id = (name: string) => labels(store).by('tagName', name)[0]!.id;
  const purpose = id('Purpose of Stay');
  const source = id('Booking Source');
  // Also serves as the index of the booking source. One adult gives the second value of that list,
  // so it needs at least four values and its first is never taken.
  const adults = random.between(1, 3);
  return [
    { tagId: purpose, valuelist: random.pick(listValues(store).by('tagId', purpose)).id },
    { tagId: id('Number of Adults'), valueint: adults },
    { tagId: source, valuelist: listValues(store).by('tagId', source)[adults]!.id },
    ...(random.chance(25) ? [{ tagId: id('Parking'), valuebool: 1 }] : []),
    ...(random.chance(8) ? [{ tagId: id('VIP'), valuebool: 1 }] : []),
    ...(random.chance(10) ? [{ tagId: id('Late Arrival'), valuebool: 1 }] : []),
  ];
}
