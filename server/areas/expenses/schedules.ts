/*
 * Lets users put expense templates on schedules for a stay, a room or a building, and makes the
 * expenses that follow from this. The stored link between template, schedule and record is what
 * the endpoints and the background job share. Both work out the coming expense with nextExpense
 * and store it with makeExpense. A link's creation also tells the user if expenses for past
 * periods will follow, and the list of links reports for each whether its next expense can be
 * made.
 */
import { asKind, kindOf, type ScheduledExpenseCheck, targetIds } from '../../../src/app/expenses/expense.model.ts';
import { atNoon, shownDay, todayOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import { decided, remove } from '../invoices/schedules/billed-days.service.ts';
import { unlessRefused } from '../invoices/schedules/periods.service.ts';
import { undecided } from '../invoices/schedules/same-thing.service.ts';
import { ownSchedules } from '../invoices/schedules/schedules.service.ts';
import { chargedByBoth, notesOn } from '../invoices/schedules/schedule-texts.service.ts';
import { addScheduledJob } from '../invoices/schedules/scheduled-job.service.ts';
import { listValues } from '../labels/labels.service.ts';
import { rates } from '../rates/rates.service.ts';
import { tellWarnings } from '../records/announce.service.ts';
import { contacts, isBooked, stays } from '../records/records.service.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { expenseTypeName } from './choices.ts';
import {
  assignedBy,
  type ExpenseLink,
  expenseLinks,
  isSameExpenseSchedule,
  ownExpenseLinks,
  ownExpenseTemplates,
  reachesTarget,
  scheduleOf,
  templateOf,
} from './expenses.service.ts';
import { targetName } from './finding.ts';
import { buildingId, roomId, stayId } from './forms.ts';
import { expenseBooks, expensesFor, makeExpense, nextExpense } from './next-expense.service.ts';

/**
 * The stored member is spelled customerTabletid, but requests send customertabletId. The keys here
 * are the stored spelling, so the values can go straight to kindOf and asKind.
 */
const record = {
  customerguestinstanceId: stayId,
  customerTabletid: roomId.sentAs('customertabletId'),
  tagvalueId: buildingId,
};
const link = field.record(ownExpenseLinks).sentAs('lnkexpensetemplatescheduleId');

/** A new link, or with `unlink` the link to remove. */
const linking = {
  ...record,
  expensetemplateId: field.idOf(ownExpenseTemplates).optional(),
  scheduleId: field.idOf(ownSchedules).optional(),
  assignedStayId: stayId.sentAs('assignedcustomerguestinstanceId'),
  assignedRoomId: roomId.sentAs('assignedcustomertabletId'),
  unlink: field.flag(),
  link: link.optional(),
};

export function addSchedules(server: Server): void {
  const { store } = server;
  server.post('/accountPayable/linkExpenseTemplateSchedule', 'invoices', linking, (call) => {
    const { unlink, link } = call.sent;
    // Without the flag the request creates a link, and a link id that was sent along is ignored.
    if (!unlink) return linkNew(server, call);
    if (!link) throw new Refusal(400, 'Choose the schedule that you want to remove');
    // The order matters: the link is settled first, then the warnings about double charges are
    // worked out while the link still stands, and only then is it removed.
    settle(link);
    const books = expenseBooks(store, assignedBy(link));
    const twice = chargedByBoth(books, link);
    remove(books, link, todayOf(store, link.customerId));
    tellWarnings(server, call, 'invoices', link.customerguestinstanceId, 'schedule', twice);
    return { lnkexpensetemplatescheduleId: link.id };
  });

  // A link whose next expense can't be worked out still appears in the list, because check turns a
  // refusal into a validation result.
  server.post('/accountPayable/getScheduledExpenses', 'invoices', record, (call) =>
    linksOf(call, call.sent).map((link) => ({
      lnkexpensetemplatescheduleId: link.id,
      expensetemplateId: link.expensetemplateId,
      expensetemplatename: templateOf(store, link).expensetemplatename,
      scheduleId: link.scheduleId,
      invoiceitemschedulename: scheduleOf(store, link).invoiceitemschedulename,
      validation: check(server, call, link),
    })),
  );

  /** Creates the next expense. Without `isForced`, only if its day has come. */
  const create = (call: Call, link: ExpenseLink, isForced: boolean, startAsSeen?: string | null) => {
    // Returns a list with one id or an empty one, so that the endpoint for many links can join the
    // results with flatMap.
    const { journal, createOn, madeFor, finished } = nextExpense(server, call, link);
    const { startDate } = journal.lineItems[0]!;
    // Asking for an expense of a finished schedule is an error when it is forced. Without force,
    // the same case quietly gives an empty list further down.
    if (finished && isForced) throw new Refusal(409, 'This schedule makes no more expenses');
    // Guards against acting on an old page. If the user saw a period from 1 May and its expense
    // has been made in the meantime, the next one starts on 1 June, and this refuses instead of
    // creating June's expense unasked.
    if (startAsSeen && startAsSeen !== startDate)
      throw new Refusal(409, `No expense was created. The next expense now starts on ${shownDay(startDate!)}.`);
    // The creation day itself counts as come: only a createOn after today holds the expense back.
    if (finished || (!isForced && createOn > todayOf(store, link.customerId))) return [];
    return [{ journalId: makeExpense(call, link, journal, madeFor).id }];
  };
  server.post('/accountPayable/expenseFromScheduledTemplate', 'invoices', { link }, (call) =>
    create(call, call.sent.link, true),
  );
  // One startAsSeen applies to all links of the request, so links with different next periods
  // can't be sent together with it.
  const many = {
    links: field.list(field.record(ownExpenseLinks), 100).sentAs('lnkexpensetemplatescheduleIds'),
    forcecreation: field.flag(),
    /** The first day of the next period, as the user saw it. */
    startAsSeen: field.day().optional().sentAs('nextexpensedate'),
  };
  // Reads the link from the store again for each id. If an id is sent twice, the second pass works
  // with the link as the first one left it.
  server.post('/expensescheduler/getRecordsForExpenseSchedules', 'invoices', many, (call) =>
    call.sent.links.flatMap(({ id }) =>
      create(call, expenseLinks(store).get(id)!, Boolean(call.sent.forcecreation), call.sent.startAsSeen),
    ),
  );
  // The handlers above read settle only when a request arrives, and by then this line has run. The
  // job is registered once, during setup.
  const settle = addJob(server);
}

/** The next expense that a schedule makes by itself, and on which day. Refuses if the record lacks something. */
function nextByItself(server: Server, call: Call, link: ExpenseLink) {
  // The stay is the one that assignedBy names, which need not be the link's own target. The 0
  // stands for no stay, so links without one skip the booking check. An expense that a user
  // requests goes through create, which calls nextExpense directly and doesn't make this check.
  const stay = stays(call.store).get(assignedBy(link).customerguestinstanceId ?? 0);
  if (stay && !isBooked(stay)) return undefined;
  const next = nextExpense(server, call, link);
  return next.finished ? undefined : next;
}

function addJob(server: Server) {
  const { store } = server;
  return addScheduledJob(server, 'scheduled expenses', {
    links: expenseLinks(store),
    nextOf(call, link) {
      const next = nextByItself(server, call, link);
      // The make function keeps the journal worked out here, so what is stored is the same expense
      // whose createOn was reported.
      return next && { createOn: next.createOn, make: () => makeExpense(call, link, next.journal, next.madeFor) };
    },
    basisOf(link) {
      const { customerguestinstanceId, customerTabletid, tagvalueId } = assignedBy(link);
      const stay = stays(store).get(customerguestinstanceId ?? 0);
      // These are the records that can change the next expense or whether it can be made: for a
      // stay also its contact, room and rates. A record that doesn't apply leaves undefined in its
      // place. If nextExpense starts to depend on another record, add it here too.
      return [
        ...[link, stay, contacts(store).get(stay?.contactId ?? 0)],
        ...[rooms(store).get(customerTabletid ?? stay?.roomId ?? 0), listValues(store).get(tagvalueId ?? 0)],
        ...[scheduleOf(store, link), templateOf(store, link)],
        stay && rates(store).by('stayId', stay.id),
        ...expensesFor(store, link),
      ];
    },
    // Rooms and buildings have no journey. Their pages show what is missing.
    placeOf(link) {
      // Looks at the link's own target, not at the assigned stay. A link on a building that is
      // assigned to a stay therefore gives no place.
      const { customerguestinstanceId: id } = link;
      if (!id) return undefined;
      const { expensetemplatename } = templateOf(store, link);
      const { invoiceitemschedulename } = scheduleOf(store, link);
      const what = `The expense "${expensetemplatename}" is not made on the schedule "${invoiceitemschedulename}".`;
      return { kind: 'stay', id, what, wayOut: 'See "Schedule Expenses" under "Expenses".' };
    },
  });
}

function linksOf(call: Call, ids: Sent<typeof record>): ExpenseLink[] {
  // Uses the first target id that is set. If none is, the result is empty and not every link of
  // the customer.
  const name = targetIds.find(([, member]) => ids[member])?.[1];
  return name ? ownExpenseLinks.by(call, name, ids[name]) : [];
}

/**
 * Checks from the simple to the specific: a template and schedule are chosen, a record is chosen,
 * the user may reach it, and the same link doesn't exist yet. Nothing is stored before all of
 * these pass.
 */
function linkNew(server: Server, call: RequestCall<typeof linking>) {
  const { store, sent, customer, remarks } = call;
  const { expensetemplateId, scheduleId, assignedStayId, assignedRoomId } = sent;
  if (!expensetemplateId || !scheduleId) throw new Refusal(400, 'Choose a template and a schedule');
  const target = asKind(sent, kindOf(sent));
  if (!target.moduleId) throw new Refusal(400, 'Choose a stay, a room or a building');
  if (!reachesTarget(call)(target))
    throw new Refusal(403, 'You can schedule expenses only for the stays of your company');
  const linked = { ...target, expensetemplateId, scheduleId, assignedStayId, assignedRoomId };
  // Compares only with links on the same record, so a template can run on the same schedule for
  // two different rooms.
  if (linksOf(call, sent).some((other) => isSameExpenseSchedule(other, linked)))
    throw new Refusal(409, 'This template already runs on this schedule');
  // The draft already carries the id that the store gives out next, so that decided gets a
  // complete link before it is stored. No other link may be inserted between this line and the
  // insert.
  const now = { customerId: customer.id, linkedOn: todayOf(store, customer.id), id: expenseLinks(store).nextId };
  const draft = decided(expenseBooks(store, assignedBy(linked)), { ...linked, ...now, ...undecided });
  const link = expenseLinks(store).insert(draft);
  // Runs after the insert and only informs. The link stays, whatever the remark says.
  const remark = pastAtOnce(server, call, link);
  if (remark) remarks.push(remark);
  return { lnkexpensetemplatescheduleId: link.id };
}

/** What the user reads if a new schedule also makes expenses for past periods. Often, the former vendor was paid for these. */
function pastAtOnce(server: Server, call: Call, link: ExpenseLink): string | undefined {
  const today = todayOf(call.store, link.customerId);
  // A link that can't make an expense yet gets no remark here. The user finds the reason in the
  // validation from check.
  const next = unlessRefused(() => nextByItself(server, call, link));
  if (!next || next.createOn > today) return undefined;
  const { startDate, endDate } = next.journal.lineItems[0]!;
  // A period that still runs today is not past. On 15 March, a next expense for 1 to 28 February
  // gives the remark, but one for 1 to 31 March doesn't.
  if (endDate! >= today) return undefined;
  const { expensetemplatename } = templateOf(call.store, link);
  return `Within a minute, "${expensetemplatename}" also makes the expenses since ${shownDay(startDate!)}. Delete the ones that are not owed.`;
}

/**
 * Describes the next expense of a link without storing it. A finished schedule still counts as
 * valid, but the fields about the next period, its price and its text are left out.
 */
function check(server: Server, call: Call, stored: ExpenseLink): ScheduledExpenseCheck {
  try {
    const { store } = call;
    const next = nextExpense(server, call, stored);
    // The answer carries two spans: whole holds the dates of the schedule as a whole, the
    // journal's line those of the next period.
    const { journal, whole, priced, createOn, finished } = next;
    const { moduleId, customerguestinstanceId, customerTabletid: customertabletId, tagvalueId } = journal;
    const { vendorId, vendorcontactId, paymentmethodId } = journal;
    const line = journal.lineItems[0]!;
    const notes = notesOn(expenseBooks(store, assignedBy(stored)), stored, next, todayOf(store, stored.customerId));
    return {
      valid: true,
      finished: Number(finished),
      customerId: stored.customerId,
      ratetypeId: line.ratetypeId,
      moduleId,
      customerguestinstanceId,
      customertabletId,
      tagvalueId,
      vendorId,
      vendorcontactId,
      paymentmethodId,
      assignedRecord: targetName(call.store, journal),
      ratetypename: expenseTypeName(line.ratetypeId),
      baseprice: priced.baseprice,
      expensestartdate: atNoon(whole.startdate),
      expenseenddate: atNoon(whole.enddate),
      ...(!finished && {
        nextexpensecreatedate: atNoon(createOn),
        nextexpensedate: atNoon(line.startDate),
        nextexpenseenddate: atNoon(line.endDate),
        dueDate: atNoon(journal.dueDate),
        quantity: priced.quantity,
        estimatedPrice: line.amount,
        price: line.amount,
        description: line.entryDetails,
        expensenotes: journal.entryComment ?? '',
        financiallist: line.financiallist,
      }),
      ...(notes && { warn: true, warntext: notes }),
    };
  } catch (failure) {
    // A refusal is an expected result, such as a missing detail, and its message goes to the user.
    // Other failures are thrown on, so that programming errors don't look like invalid schedules.
    if (failure instanceof Refusal) return { valid: false, finished: 0, err: failure.message };
    throw failure;
  }
}
