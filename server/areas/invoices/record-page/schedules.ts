/*
 * Serves the requests that list, preview, add and remove the schedules linked to a billed record,
 * and that create a schedule's next charge on demand. Listing and creating both compute the next
 * charge from the stored link through `nextItem`, so what users see and what gets saved come from
 * the same calculation. The preview builds a link like the one that linking saves, but stores
 * nothing. Adding must save the link first, because the room rules and the notes to the user work
 * on the stored link. "Today" is the customer's day throughout.
 */
import { shownEnd } from '../../../../src/app/invoices/pricing/naming.model.ts';
import type {
  ChargesAtOnce,
  ScheduledTemplate,
  ScheduledTemplateCheck,
} from '../../../../src/app/invoices/schedule.model.ts';
import { shownMoney, sum } from '../../../../src/app/shared/money/money.model.ts';
import { atNoon, shownDay, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import { asSentence, Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import { tellResults, tellWarnings } from '../../records/announce.service.ts';
import { contactName, isBooked, linkableStays, stays } from '../../records/records.service.ts';
import { addItem } from '../charges/save-item.ts';
import { isInvoiced, stayFor, stayIdOf } from '../invoices.service.ts';
import { leaveToStaff } from '../room-billing/room-schedules.service.ts';
import { roomIsBilled } from '../room-billing/shared-rooms.service.ts';
import { chargedByBoth, nameWithDays, notesOn } from '../schedules/schedule-texts.service.ts';
import {
  isSameSchedule,
  linksOf,
  ownLinks,
  ownSchedules,
  type ScheduleLink,
  scheduleOf,
  templateOf,
  madeBy,
} from '../schedules/schedules.service.ts';
import { idsOf, ofRecord } from '../setup/billed-record.ts';
import { ownItemTemplates } from '../setup/setup.service.ts';
import { notesOnNewSchedule } from '../stay-schedules/beside-schedules.ts';
import { chargeBooks } from '../stay-schedules/charged-days.ts';
import { addLink, chargesAtOnce, removeLink } from '../stay-schedules/linking.service.ts';
import { nextItem } from '../stay-schedules/next-item.ts';

/**
 * The handlers get the stored link itself, not just its id, which is why they can pass it on
 * without looking it up.
 */
const link = field.record(ownLinks).sentAs('lnkinvoiceiteminvoiceitemscheduleId');

/** A new link, or with `unlink` the one to remove. */
const linking = {
  ...ofRecord,
  invoiceitemtemplateId: field.idOf(ownItemTemplates).optional(),
  invoiceitemscheduleId: field.idOf(ownSchedules).optional(),
  assignedguestinstanceId: field.idOf(linkableStays).optional(),
  unlink: field.flag(),
  link: link.optional(),
};

/**
 * Unlike in `linking`, the template and schedule are required here, because a preview has no
 * variant that sends only a link to remove.
 */
const newLink = {
  ...ofRecord,
  invoiceitemtemplateId: field.idOf(ownItemTemplates),
  invoiceitemscheduleId: field.idOf(ownSchedules),
  assignedguestinstanceId: field.idOf(linkableStays).optional(),
};

/** `startAsSeen` is the first day of the next period, as the user saw it. */
const creating = { link, startAsSeen: field.day().optional().sentAs('nextinvoicedate') };

export function addSchedules(server: Server): void {
  const { store } = server;
  server.get('/invoices/getScheduledTemplates', 'invoices', ofRecord, (call) =>
    linksOf(call, idsOf(call.sent)).map((link) => listed(call, link)),
  );

  server.post('/invoices/linkTemplateSchedule', 'invoices', linking, (call) => {
    const { unlink, link } = call.sent;
    if (!unlink) return linkNew(server, call);
    if (!link) throw new Refusal(400, 'Choose the schedule that you want to remove');
    // The messages are put together while the link still stands. Removing it deletes no charges,
    // so this is where the user learns what remains.
    tellCharged(server, call, link);
    // `takeSchedule` in `room-schedules.service.ts` compares this day with the `linkedOn` of
    // schedules that staff add: one added on the same day or later may replace the removed one at
    // any price. The copy keeps its `roomId`, so a room's schedule that staff remove here isn't
    // added again for the same room.
    removeLink(server, { ...link, removedOn: todayOf(store, call.customer.id) });
    return { lnkinvoiceiteminvoiceitemscheduleId: link.id };
  });

  server.post('/invoices/getChargesAtOnce', 'invoices', newLink, tellAtOnce);

  server.post('/invoices/invoiceItemFromScheduledTemplate', 'invoices', creating, (call) => {
    const { link, startAsSeen } = call.sent;
    // The charge is computed afresh from the link. Of what the browser sends, only the link and
    // the day seen count, never a price or a period.
    const { item, finished } = nextItem(call, link);
    if (finished) throw new Refusal(409, 'This schedule has no further charge');
    // Guards against creating a charge that the user didn't mean. If the page showed a charge from
    // 1 May and a colleague has created that one meanwhile, the next one starts on 1 June and the
    // request is refused. Without `startAsSeen`, the check is left out.
    if (startAsSeen && startAsSeen !== item.startdate)
      throw new Refusal(409, `No charge was created. The next charge now starts on ${shownDay(item.startdate)}.`);
    return addItem(server, call, item);
  });
}

/** Previews what a schedule would charge immediately, before the user links it. */
function tellAtOnce(call: Call<typeof newLink>): ChargesAtOnce {
  const { store, sent, customer } = call;
  const { invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId } = sent;
  const ids = { ...idsOf(sent), invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId };
  const guest = stayFor(store, ids);
  // Without a stay there is no booking to test, and the preview goes on.
  if (guest && !isBooked(guest)) return { count: 0, err: 'Nothing is charged while the stay is not booked.' };
  const draft = { ...ids, customerId: customer.id, linkedOn: todayOf(store, customer.id) };
  const { charges, next, err } = chargesAtOnce(call, draft);
  // If nothing is charged at once, the next charge is shown in its place, so that the user still
  // sees a period and a price.
  const shown = charges.length || !next ? charges : [next.item];
  // `count` covers only what is charged at once. Three charges of 100 give a count of 3, a price
  // of 300 and the days from the first to the last. With none at once and a next one of 100, the
  // count is 0 but the price is 100. With neither, days and price are left out.
  return {
    count: charges.length,
    ...(shown.length && {
      startdate: atNoon(shown[0]!.startdate),
      enddate: atNoon(shownEnd(shown.at(-1)!)),
      price: sum(shown.map(({ price }) => price)),
    }),
    createdOn: next && atNoon(next.createOn),
    err: err && asSentence(err),
  };
}

function linkNew(server: Server, call: Call<typeof linking>) {
  const { store, sent, customer } = call;
  const { invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId } = sent;
  // `linking` leaves both ids optional because a removal doesn't need them, so they have to be
  // tested here.
  if (!invoiceitemtemplateId || !invoiceitemscheduleId) throw new Refusal(400, 'Choose a template and a schedule');
  const ids = idsOf(sent);
  const linked = { ...ids, invoiceitemtemplateId, invoiceitemscheduleId, assignedguestinstanceId };
  if (linksOf(call, ids).some((other) => isSameSchedule(other, linked)))
    throw new Refusal(
      409,
      'This record already has this template with this schedule. For a second charge, like a second car, add another template.',
    );
  // From here on the link is stored, and everything that could refuse the request for a missing
  // choice or a duplicate has run before.
  const link = addLink(store, { ...linked, customerId: customer.id, linkedOn: todayOf(store, customer.id) });
  const guest = stayFor(store, link);
  if (guest) {
    roomIsBilled(server, guest);
    // If the new link replaces one that a room has added for the same rate type, that older link
    // is marked with the stay's present room. `takeSchedule` then finds that this room has had its
    // turn and adds nothing beside the schedule of the staff.
    leaveToStaff(server, guest, link);
  }
  tellWarnings(server, call, 'invoices', stayIdOf(link), 'schedule', notesOnNewSchedule(store, link));
  return { lnkinvoiceiteminvoiceitemscheduleId: link.id };
}

/**
 * Tells staff who remove a schedule which of its open charges are still to come, and which days a newer schedule has charged, too (rule 5
 * in `billed-days.service.ts`). Some of these charges may not be owed.
 */
function tellCharged(server: Server, call: Call, link: ScheduleLink): void {
  const { store, customer } = call;
  const today = todayOf(store, customer.id);
  const twice = chargedByBoth(chargeBooks(store, link), link);
  // The comparison is strict: on the 10th, a charge that begins on the 10th isn't listed, but one
  // from the 11th is, unless it's on an invoice already.
  const coming = madeBy(store, link).filter((item) => item.startdate > today && !isInvoiced(store, item));
  const heading =
    'The schedule is removed. These charges begin after today and stay. Delete the ones that are not owed.';
  // The heading is sent only if charges follow it. Texts about days charged twice come first and
  // don't depend on it.
  tellResults(server, call, 'invoices', stayIdOf(link) ?? undefined, [
    ...[...twice, ...(coming.length ? [heading] : [])].map((text) => ({
      notificationtypeId: 2,
      icon: 'schedule',
      text,
    })),
    ...coming.map((item) => {
      const text = `${nameWithDays(item)}: ${shownMoney(item.price)}`;
      return { notificationtypeId: 1, icon: 'receipt', text };
    }),
  ]);
}

/** Contains the next charge twice: some callers read it from the link itself, others from its `validation`. */
function listed(call: Call, stored: ScheduleLink): ScheduledTemplate {
  const { id, invoiceitemtemplateId, invoiceitemscheduleId } = stored;
  const next = check(call, stored);
  // `next` is spread first, so the ids and names below win over fields of the same name. They're
  // also there when the check has failed, so a schedule that can't be charged still shows up in
  // the list.
  return {
    ...next,
    lnkinvoiceiteminvoiceitemscheduleId: id,
    invoiceitemtemplateId,
    invoiceitemscheduleId,
    invoiceitemtemplatename: templateOf(call.store, stored).invoiceitemtemplatename,
    invoiceitemschedulename: scheduleOf(call.store, stored).invoiceitemschedulename,
    validation: { next },
  };
}

function check(call: Call, stored: ScheduleLink): ScheduledTemplateCheck {
  const { store } = call;
  try {
    const next = nextItem(call, stored);
    const { item, createOn, finished } = next;
    // These fields are taken out so that they don't reach the browser through `...fields`. The
    // start and end go out under other names, and only while a charge is still to come.
    const { stayId, contactId, startdate, enddate, createdDate, ...fields } = item;
    // The assigned guest comes first, then the stay that is billed. If no stay is found, the name
    // below is that of the billed contact.
    const assigned = stays(store).get(item.assignedguestinstanceId ?? stayId ?? 0);
    const notes = notesOn(chargeBooks(store, stored), stored, { ...next, startdate }, todayOf(store, item.customerId));
    return {
      ...fields,
      valid: true,
      finished: Number(finished),
      payee: contactName(store, item.payeeId),
      assignedRecord: contactName(store, assigned?.contactId ?? contactId),
      ratetypename: rateTypeName(item.ratetypeId),
      invoicestartdate: atNoon(item.invoicestartdate),
      invoiceenddate: atNoon(item.invoiceenddate),
      ...(!finished && {
        nextinvoiceitemcreatedate: atNoon(createOn)!,
        nextinvoicedate: atNoon(startdate)!,
        nextinvoiceenddate: atNoon(enddate)!,
        estimatedPrice: item.price,
      }),
      ...(notes && { warn: true, warntext: notes }),
    };
  } catch (failure) {
    // A refusal becomes the result of this one schedule. Otherwise a single schedule that can't be
    // computed would make the whole list fail. Other errors are passed on.
    if (failure instanceof Refusal) return { valid: false, finished: 0, err: failure.message };
    throw failure;
  }
}
