import { may } from '../../../../src/app/core/session/rights.model.ts';
import { isByTime } from '../../../../src/app/invoices/pricing/pricing.model.ts';
import { ScheduleFrequency } from '../../../../src/app/invoices/schedule.model.ts';
import { endedStatuses } from '../../../../src/app/records/stay-status.model.ts';
import { dayPlus, latest, shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import { rates, type StoredRate } from '../../rates/rates.service.ts';
import { rateNear, rateOn, ratesForStay } from '../../rates/stay-rates.service.ts';
import { tellWarnings } from '../../records/announce.service.ts';
import { contactOf, isBooked, personName, type Stay, stayRights, stays } from '../../records/records.service.ts';
import { isSameRoom, roomsInTurn } from '../../records/room-nights.service.ts';
import { realRoom } from '../../rooms/rooms.service.ts';
import { itemsFor, type StoredItem } from '../invoices.service.ts';
import { labelOn } from '../pricing/from-template.ts';
import { makingDay, runOf, spanOf, unlessRefused } from '../schedules/periods.service.ts';
import {
  isSameSchedule,
  linksBeside,
  madeBy,
  removedLinks,
  type ScheduleLink,
  scheduleLinks,
  schedules,
  templateOf,
} from '../schedules/schedules.service.ts';
import { itemTemplates, type StoredTemplate } from '../setup/setup.service.ts';
import { notesOnNewSchedule } from '../stay-schedules/beside-schedules.ts';
import {
  addLink,
  beginLate,
  chargeSameThing,
  isPastCharged,
  joinCharged,
  nextCharge,
  removeLink,
} from '../stay-schedules/linking.service.ts';
import { hasRoom, inRoomFrom, isBilledForRoom, roomIsBilled, sharersOf } from './shared-rooms.service.ts';

/*
 * How guests are billed by the rates of their room
 *
 * The rate of a room can name a template and a schedule. When a stay is booked or gets another room, the schedule is added to the
 * stay. For each rate type:
 *
 *  1. This happens once for each room. If staff remove the schedule, it isn't added again while the stay is in this room.
 *  2. It replaces the schedule of the former room. If the new room's rate names no schedule, the former one continues, because
 *     otherwise the rent would stop.
 *  3. None is added if staff have added one in its place, like an agreed rent. If they added it on the day on which they ended the
 *     former one, or later, it may have any price. Otherwise it must be for the same thing: a desk doesn't replace the rent.
 *  4. If guests of a group share a room, only one of them is billed for it (see `sharersOf`). The others lose the schedules that
 *     were added because of a room.
 *  5. Optional rates and expenses add no schedule.
 *  6. If a stay is entered or imported more than a week after its arrival, the schedule begins with the running period. A schedule
 *     that charges only once begins with the day of the entry. A schedule that is added after the booking begins with a price.
 *  7. A schedule with a fixed price continues in a new room. If the new room has another price, staff are told.
 *  8. A deposit or fee counts as paid if the stay was imported, or the room's price began, more than a week after it was due (see
 *     `countsAsPaid`). Then its schedule isn't added, and that of a former room ends.
 */

/** In days. What was due longer before a stay was entered, or before its price began, may have been billed elsewhere. */
const lateEntry = 7;

/** The rate of the stay's room, unless another price was agreed: the rate for the guest's company, or else the general one. */
function rateInRoom(store: Store, stay: Stay, ratetypeId: number): StoredRate | undefined {
  const found = ratesForStay(store, stay, ratetypeId).filter((rate) => rate.roomId === stay.roomId && !rate.optional);
  return rateNear(found, inRoomFrom(stay));
}

/**
 * Whether a guest has paid a deposit or fee of the room before the house used this console (rule 8). It was due on the day of its
 * schedule, when the guest moved into the room, or when staff entered the stay, whichever came last. What is due today or later
 * doesn't count as paid, because staff may still correct a wrong price.
 */
export function countsAsPaid(store: Store, stay: Stay, ratetypeId: number): boolean {
  const rate = rateInRoom(store, stay, ratetypeId);
  const schedule = schedules(store).get(rate?.invoiceItemScheduleId ?? 0);
  if (!rate || isByTime(rate) || schedule?.invoiceitemschedulefrequencyId !== ScheduleFrequency.once) return false;
  const valueOf = (tagId: number | null | undefined) => labelOn(tagId, stay, contactOf(store, stay));
  const run = unlessRefused(() => runOf(schedule, { linkedOn: '', skipped: [] }, stay, valueOf));
  if (!run || !isBooked(stay)) return false;

  const isAfter = (day: string, due: string) => day > dayPlus(due, { days: lateEntry });
  const scheduled = makingDay(schedule, run.whole);
  // An imported guest who comes back, e.g. after repairs, has paid when moving in for the first time.
  const firstInRoom = roomsInTurn(stay).find(({ roomId }) => isSameRoom(store, roomId, stay.roomId))!.start;
  const dueAfter = (movedIn: string) => latest(scheduled, movedIn, stay.bookedOn ?? '');
  if (stay.importedOn && isAfter(stay.importedOn, dueAfter(latest(stay.arrival, firstInRoom)))) return true;
  const due = dueAfter(inRoomFrom(stay));
  return due < todayOf(store, stay.customerId) && isAfter(rate.startdate, due);
}

type Billing = Pick<ScheduleLink, 'invoiceitemtemplateId' | 'invoiceitemscheduleId'> & { ratetypeId: number };

/** The templates and schedules with which the room's rates bill a stay. */
function billingInRoom(store: Store, stay: Stay): Billing[] {
  const room = realRoom(store, stay);
  const isOver = endedStatuses.includes(stay.statusFlag) || stay.departure < todayOf(store, stay.customerId);
  if (!room || isOver || !isBooked(stay) || !isBilledForRoom(store, stay)) return [];
  const ratetypeIds = new Set(
    rates(store)
      .by('roomId', room.id)
      .map((rate) => rate.ratetypeId),
  );
  return [...ratetypeIds].flatMap((ratetypeId) => {
    const { invoiceItemTemplateId, invoiceItemScheduleId } = rateInRoom(store, stay, ratetypeId) ?? {};
    if (!invoiceItemTemplateId || !invoiceItemScheduleId) return [];
    return { ratetypeId, invoiceitemtemplateId: invoiceItemTemplateId, invoiceitemscheduleId: invoiceItemScheduleId };
  });
}

/** How staff can bill a stay by hand, for messages. */
export const addSchedule = 'add the schedule under "Payments", "Schedule Charges"';

/** The name of the rule in the catalog that adds the schedules of their rooms to all guests who are checked in. */
export const houseRuleName = 'Bill everybody in the house';

/** How staff can bill the whole house, for messages. */
export const createHouseRule = `create the rule "${houseRuleName}" under Automation, Catalog`;

const recordOf = ({ id }: Stay) => ({ stayId: id, contactId: null, assignedguestinstanceId: id });

/** The rate type that a schedule charges: that of its price, or of its charges if the price comes from elsewhere. */
const billedType = (store: Store, link: ScheduleLink): number => typeOf(templateOf(store, link));

const typeOf = ({ priceratetypeId, ratetypeId }: StoredTemplate): number => priceratetypeId ?? ratetypeId;

/** The schedules that charge this stay, whoever pays. */
export const schedulesOf = (store: Store, stay: Stay, links = scheduleLinks(store)): ScheduleLink[] =>
  linksBeside(store, recordOf(stay), links);

/** The rate types that the stay's schedules charge. */
const scheduledTypes = (store: Store, stay: Stay, links = scheduleLinks(store)): number[] =>
  schedulesOf(store, stay, links).map((link) => billedType(store, link));

/** The rate types for which a stay has a schedule or a charge. */
export const chargedTypes = (store: Store, stay: Stay): number[] => [
  ...scheduledTypes(store, stay),
  ...itemsFor(store, stay.id).map(({ ratetypeId }) => ratetypeId),
];

/** Whether a stay has a schedule of this rate type, or charges until its departure. */
export const isBilledToEnd = (store: Store, stay: Stay, ratetypeId: number): boolean =>
  scheduledTypes(store, stay).includes(ratetypeId) ||
  itemsFor(store, stay.id).some((item) => item.ratetypeId === ratetypeId && spanOf(item).nextStart >= stay.departure);

/** Whether a stay needs no schedule of this rate type: it is billed until its departure, or its fee counts as paid. */
export const isBilledOrPaid = (store: Store, stay: Stay, ratetypeId: number): boolean =>
  isBilledToEnd(store, stay, ratetypeId) || countsAsPaid(store, stay, ratetypeId);

/** Whether a schedule was added because of a room. Without that room, `roomId` is null. */
const isByRoom = ({ roomId }: ScheduleLink) => roomId !== undefined;

/** The name of the open entry about a fixed price that goes on in a new room. */
const aboutFixedPrice = (ratetypeId: number) => `fixed price in a new room, rate type ${ratetypeId}`;

type Price = Pick<StoredTemplate, 'price' | 'pricetypeId'>;
export const isSamePrice = (a: Price | undefined, b: Price | undefined): boolean =>
  a?.price === b?.price && a?.pricetypeId === b?.pricetypeId;

/** If a guest has moved, staff read which fixed prices the new room doesn't have (rule 7). `before` is the stay before the change. */
export function tellFixedPrices(server: Server, before: Stay): void {
  const { store } = server;
  const stay = stays(store).get(before.id)!;
  const { id } = stay;
  if (stay.roomId === before.roomId || !realRoom(store, before) || !hasRoom(store, stay)) return;
  const templates = schedulesOf(store, stay).map((link) => templateOf(store, link));
  for (const [ratetypeId, charged] of Map.groupBy(templates, typeOf)) {
    const rateOf = (guest: Stay) => {
      const owed = ratesForStay(store, guest, ratetypeId).filter(({ optional }) => !optional);
      return rateOn(owed, inRoomFrom(stay));
    };
    const rate = rateOf(stay);
    if (isSamePrice(rate, rateOf(before))) continue;
    const about = aboutFixedPrice(ratetypeId);
    const isOther = (template: StoredTemplate) => template.priceFrom === 'fixed' && !isSamePrice(template, rate);
    const text =
      `${rateTypeName(ratetypeId)} goes on at the price of "${charged[0]!.invoiceitemtemplatename}", but the new room has ` +
      'another price. If that one is owed, somebody who may see the charges has to replace the schedule under "Payments", ' +
      '"Schedule Charges".';
    if (rate && charged.every(isOther)) tellStaff(server, 'stay', id, { about, text });
    else pointSettled(server, 'stay', id, about);
  }
}

/**
 * Prevents a new room from adding its schedule if staff have just added another one in its place (rule 3). For this, the schedule of the
 * former room counts as that of the new room.
 */
export function leaveToStaff(server: Server, stay: Stay, added: ScheduleLink): void {
  const { store } = server;
  const ratetypeId = billedType(store, added);
  pointSettled(server, 'stay', stay.id, aboutFixedPrice(ratetypeId));
  for (const link of schedulesOf(store, stay).filter(isByRoom))
    if (billedType(store, link) === ratetypeId && added.replaces.includes(link.id))
      scheduleLinks(store).update(link.id, { roomId: stay.roomId });
}

/** Adds the schedules that belong to the rates of the stay's room. Returns false if there was nothing to change. */
export function billByRoom(server: Server, stay: Stay): boolean {
  const done = billingInRoom(server.store, stay).filter((billing) => takeSchedule(server, stay, billing));
  return billRoomOnce(server, stay) || done.length > 0;
}

/**
 * Of the stays that share a room, only the first is billed for it (see `sharersOf`). The others lose the schedules that were added
 * because of a room. Returns false if there were none.
 */
export function billRoomOnce(server: Server, stay: Stay): boolean {
  const { store } = server;
  let hasChanged = false;
  for (const sharer of sharersOf(store, stay)) {
    const [billed] = sharersOf(store, sharer);
    if (billed!.id === sharer.id) continue;
    const brought = schedulesOf(store, sharer)
      .filter(isByRoom)
      .filter((link) => isBilledOrPaid(store, billed!, billedType(store, link)));
    for (const link of brought) takeBack(server, link);
    tellStillCharged(server, sharer, brought);
    hasChanged ||= brought.length > 0;
  }
  return hasChanged;
}

/** Removes a schedule that a room has added, because it isn't owed any more. */
function takeBack(server: Server, { id }: ScheduleLink): void {
  // Without its room, the link doesn't count as removed by staff. So the schedule may come back in the same room.
  removeLink(server, scheduleLinks(server.store).update(id, { roomId: null }));
}

/** Removing a schedule deletes no charges. Staff have to delete those for days on which the other stay is billed. */
function tellStillCharged(server: Server, { id, customerId }: Stay, removed: ScheduleLink[]): void {
  const { store } = server;
  const today = todayOf(store, customerId);
  const linkIds = removed.map((link) => link.id);
  const isToCome = (item: StoredItem) => linkIds.includes(item.linkId!) && spanOf(item).nextStart > today;
  if (!itemsFor(store, id).some(isToCome)) return;
  const text =
    'This guest now shares a room for which another guest of the group is billed, so the schedule was removed. Its charges ' +
    'stay. Somebody who may see the charges has to delete the ones that are not owed, under "Payments".';
  tellStaff(server, 'stay', id, { about: 'charges in a shared room', text });
}

/** The link with which the rate of its room bills a stay. */
function linkFor(store: Store, stay: Stay, { invoiceitemtemplateId, invoiceitemscheduleId }: Billing) {
  const { customerId, roomId } = stay;
  const linkedOn = todayOf(store, customerId);
  return { ...recordOf(stay), invoiceitemtemplateId, invoiceitemscheduleId, customerId, roomId, linkedOn };
}

/** Tests whether a link of the same rate type is for the same thing as the one that a room would add. */
const forSameThingAs = (store: Store, wanted: ReturnType<typeof linkFor>) => (link: ScheduleLink) =>
  isByRoom(link) || chargeSameThing(store, link, wanted);

/** Adds the schedule that the rate of a new room names, as the rules above say. Returns false if there was nothing to change. */
function takeSchedule(server: Server, stay: Stay, billing: Billing): boolean {
  const { store } = server;
  const { ratetypeId, invoiceitemtemplateId } = billing;
  const { roomId } = stay;
  const ofType = (links: typeof scheduleLinks) =>
    schedulesOf(store, stay, links(store)).filter((link) => billedType(store, link) === ratetypeId);
  const [running, removed] = [ofType(scheduleLinks), ofType(removedLinks)];
  const last = [...running, ...removed].filter(isByRoom).sort((a, b) => b.id - a.id)[0];
  // Rule 1: this room has added its schedule already.
  if (last?.roomId === roomId) return false;

  const former = running.filter(isByRoom);
  // Rule 8. The guest can have a schedule from a wrong room, or from a room during repairs.
  if (countsAsPaid(store, stay, ratetypeId)) {
    for (const link of former) takeBack(server, link);
    tellWrongRoom(server, stay, former);
    return former.length > 0;
  }
  const wanted = linkFor(store, stay, billing);
  // Rule 3: staff have added one in its place.
  const isSameThing = forSameThingAs(store, wanted);
  const ends = removed.filter(isSameThing).flatMap(({ removedOn }) => removedOn ?? []);
  const isAgreed = ({ linkedOn }: ScheduleLink) => ends.length > 0 && ends.every((day) => day <= linkedOn);
  if (!former.length && running.some((link) => isSameThing(link) || isAgreed(link))) return false;

  const same = former.find((link) => isSameSchedule(link, wanted));
  if (same) {
    scheduleLinks(store).update(same.id, { roomId });
    return false;
  }
  const about = `schedule of rate type ${ratetypeId}`;
  const template = itemTemplates(store).get(invoiceitemtemplateId);
  if (template?.priceratetypeId !== ratetypeId) {
    const text =
      `${rateTypeName(ratetypeId)} is not charged automatically: the template "${template?.invoiceitemtemplatename}" no longer ` +
      'takes its price from the rate. Somebody who may see the charges has to add another template under "Payments", ' +
      '"Schedule Charges", and correct the rate.';
    tellStaff(server, 'stay', stay.id, { about, text });
    return false;
  }
  for (const link of former) removeLink(server, link);
  const link = addLink(store, wanted);
  // The days for which an agreed rent was paid aren't charged again, whatever it cost.
  const agreed = removed.filter((other) => !isByRoom(other) && isAgreed(other)).map(({ id }) => id);
  scheduleLinks(store).update(link.id, { replaces: [...new Set([...link.replaces, ...agreed])] });
  if (!last) leaveOutPast(server, stay, link);
  const texts = notesOnNewSchedule(store, link);
  if (texts.length) tellStaff(server, 'stay', stay.id, { about: `charges beside ${link.id}`, text: texts.join(' ') });
  pointSettled(server, 'stay', stay.id, about);
  pointSettled(server, 'stay', stay.id, aboutFixedPrice(ratetypeId));
  roomIsBilled(server, stay);
  return true;
}

/** A room that was chosen by mistake may have charged its fee already. Staff have to delete that charge. */
function tellWrongRoom(server: Server, { id, customerId }: Stay, removed: ScheduleLink[]): void {
  const { store } = server;
  const today = todayOf(store, customerId);
  for (const link of removed.filter(({ linkedOn }) => linkedOn === today)) {
    if (!madeBy(store, link).length) continue;
    const ratetypeId = billedType(store, link);
    const text =
      `${rateTypeName(ratetypeId)} was charged for another room, which this guest had today. If it was the wrong room, somebody ` +
      'who may see the charges has to delete the charge under "Payments".';
    tellStaff(server, 'stay', id, { about: `charge of a wrong room, rate type ${ratetypeId}`, text });
  }
}

/** The name of the open entry about the days before a late entry. */
const aboutPast = (ratetypeId: number) => `days before the entry, rate type ${ratetypeId}`;

/**
 * A stay that was entered late isn't charged for the months before. Staff read from which day on it is charged. Stays that an
 * earlier version has imported lack `importedOn`. For them, the day on which the schedule was added counts.
 */
function leaveOutPast(server: Server, { id, arrival, bookedOn, importedOn }: Stay, link: ScheduleLink): void {
  const isLate = (day: string) => day > dayPlus(arrival, { days: lateEntry });
  const entered = bookedOn ?? importedOn ?? link.linkedOn;
  const cameWithBooking = link.linkedOn === bookedOn;
  if (cameWithBooking ? !isLate(entered) : link.linkedOn <= arrival) return;
  const begun = beginLate(server.store, link, {
    entered: isLate(entered) ? entered : undefined,
    // Without a price at the booking, staff may still correct it. Then the days since the arrival are charged.
    isWithPrice: !cameWithBooking,
  });
  if (!begun) return;
  const why = begun.hadPrice ? 'the stay was entered later' : 'its price begins then';
  const { invoiceitemtemplatename, ratetypeId } = itemTemplates(server.store).get(link.invoiceitemtemplateId)!;
  const text =
    `${rateTypeName(ratetypeId)} is charged only from ${shownDay(begun.firstDay)} on, because ${why}. If the time ` +
    'before is owed, somebody who may see the charges has to press "Add Charge" under "Payments", apply the template ' +
    `"${invoiceitemtemplatename}", and enter the days that are owed.`;
  tellStaff(server, 'stay', id, { about: aboutPast(ratetypeId), text });
}

/** Resolves the open entry about the days before a late entry, once they are charged. */
export function settlePast(server: Server, stay: Stay): void {
  const { store } = server;
  // After a move, the schedule that has left out these days may be removed.
  const links = [scheduleLinks, removedLinks].flatMap((all) => schedulesOf(store, stay, all(store)));
  for (const link of links.filter(isByRoom))
    if (isPastCharged(store, link))
      pointSettled(server, 'stay', stay.id, aboutPast(templateOf(store, link).ratetypeId));
}

/** Removes the schedules that were added because of the room's rates. */
export function stopBillingByRoom(server: Server, stay: Stay): boolean {
  const brought = schedulesOf(server.store, stay).filter(isByRoom);
  for (const link of brought) removeLink(server, link);
  return brought.length > 0;
}

/**
 * Merges two stays. If both have a schedule for the same thing, only that of the remaining stay continues. The user is told
 * which schedules end, because each of the two guests may have paid a part.
 */
export function joinSchedules(server: Server, call: Call, merged: Stay, target: Stay, merge: () => void): void {
  const { store } = server;
  const links = scheduleLinks(store);
  // The remaining stay keeps its room. What it has paid there isn't owed again because of the other stay.
  for (const link of schedulesOf(store, merged).filter(isByRoom))
    if (countsAsPaid(store, target, billedType(store, link))) takeBack(server, link);
  const [own, kept] = [schedulesOf(store, merged), schedulesOf(store, target)];
  const charging = [...new Set([...own, ...links.by('stayId', merged.id)])].filter((link) =>
    unlessRefused(() => nextCharge(call, link)),
  );
  // A room adds one schedule for each rate type. Staff may have added another one, for example for furniture.
  const isLike = (link: ScheduleLink) => (other: ScheduleLink) =>
    isByRoom(link) ? billedType(store, other) === billedType(store, link) : chargeSameThing(store, other, link);
  // The merge itself joins equal schedules.
  const isReplaced = (link: ScheduleLink) =>
    kept.some(isLike(link)) && !kept.some((other) => isSameSchedule(other, { ...link, ...recordOf(target) }));
  const replaced = own.filter(isReplaced);
  for (const link of replaced) removeLink(server, link);
  joinCharged(store, merged, target, merge);
  const texts = charging
    .filter(({ id }) => !links.get(id))
    .map((link) => {
      const { invoiceitemtemplatename, ratetypeId } = templateOf(store, link);
      // A stay can't have the same schedule twice, so an equal one can't be added again.
      const wayOut = replaced.includes(link)
        ? addSchedule
        : 'replace the other one under "Payments", "Schedule Charges", with a schedule for both amounts';
      return (
        `The schedule of "${invoiceitemtemplatename}" has ended with the merge, because another one charges ` +
        `${rateTypeName(ratetypeId)}, too. If both are owed, somebody who may see the charges has to ${wayOut}.`
      );
    });
  tellWarnings(server, call, stayRights, target.id, 'schedule', texts);
}

/**
 * Whether a stay lacks a schedule that its room's rate would add. This happens if it was booked before, or imported. A schedule for
 * something else, like furniture, doesn't replace the rent.
 */
export const lacksSchedule = (store: Store, stay: Stay): boolean =>
  billingInRoom(store, stay).some((billing) => {
    if (countsAsPaid(store, stay, billing.ratetypeId)) return false;
    const wanted = linkFor(store, stay, billing);
    const links = [scheduleLinks, removedLinks].flatMap((all) => schedulesOf(store, stay, all(store)));
    const isBilled = links
      .filter((link) => billedType(store, link) === billing.ratetypeId)
      .some(forSameThingAs(store, wanted));
    const isByHand = ({ linkId, ratetypeId }: StoredItem) => !linkId && ratetypeId === billing.ratetypeId;
    return !isBilled && !itemsFor(store, stay.id).some(isByHand);
  });

const mostNames = 5;

/** Changes rates. Tells the user which guests the new schedule won't bill, because they were booked before. */
export function namingUnbilled<T>(call: Asker & Pick<RequestCall, 'remarks'>, concerned: Stay[], change: () => T): T {
  const { store, user, remarks } = call;
  const unbilled = () => concerned.filter((stay) => lacksSchedule(store, stay));
  const before = unbilled();
  const changed = change();
  const found = unbilled().filter((stay) => !before.includes(stay));
  const shown = may(user, stayRights) ? found.slice(0, mostNames) : [];
  const names = shown.map((stay) => personName(contactOf(store, stay)));
  const others = found.length - shown.length;
  if (others) names.push(`${others} ${shown.length ? 'more' : 'guests'}`);
  if (names.length)
    remarks.push(
      `This schedule doesn't bill guests who were booked before: ${names.join(', ')}. If they owe it, ${addSchedule}, or ` +
        `${createHouseRule}. If you have this rule already, create it once more: it reaches each stay only once.`,
    );
  return changed;
}
