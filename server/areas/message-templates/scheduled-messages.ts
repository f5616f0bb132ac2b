import {
  CustomerMessageType,
  hasNoText,
  MessageRecipientType,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { customers, type Customer } from '../../platform/accounts.ts';
import { dayPlus, shownDay, timeNow, todayOf } from '../../platform/days.ts';
import { foreignKey, inField } from '../../platform/dependents.ts';
import type { JobStep } from '../../platform/jobs.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { misfitOf } from '../guest-messages/limits.service.ts';
import { aboutRecord } from '../guest-messages/render.service.ts';
import { newBatch, sendByItself, tellTooLate } from '../guest-messages/send.service.ts';
import { storedMessages, type StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { asStayed, lastDayOf, type Stay } from '../records/records.service.ts';
import { anchorOf, dueStays, endTest, isOnce, timesOf } from './due-stays.ts';

/** Records that a scheduled message was handled for a stay, even if nobody could be reached. */
interface Turn extends Stored {
  messageId: number;
  stayId: number;
  /** The latest day for which it was handled. */
  day: string;
  /** The day of the stay from which the message counted, and its date at that time; see `anchorOf`. */
  anchor?: string | undefined;
  anchorDate?: string;
}

const turns = (store: Store) => store.collection<Turn>('scheduledMessageTurns');
foreignKey('stay', turns, inField('stayId'), 'remove');

/** Until when each customer's messages were sent, such as "2027-03-31 09:00". Later ones may have been missed. */
const sentUntil = (store: Store) => store.collection<Stored & { moment: string }>('scheduledMessagesSent');

/** Whether a message is sent by its schedule. For all others, the form explains why they are not sent. */
const isScheduled = (message: StoredMessage): boolean =>
  Boolean(message.isAutomaticMessage && message.messageStatus) &&
  message.refCustomerMessageTypeId === CustomerMessageType.guest &&
  message.recipientList.some(({ messagerecipienttypeId }) => messagerecipienttypeId === MessageRecipientType.to) &&
  !hasNoText(message);

export function addScheduledMessages(server: Server): void {
  const { store } = server;
  server.jobs.add('scheduled messages', function* () {
    for (const customer of customers(store).all()) yield* dueSteps(server, customer);
  });
}

function* dueSteps(server: Server, customer: Customer): Generator<JobStep> {
  const { store } = server;
  const [today, time] = [todayOf(store, customer.id), timeNow(store, customer.id)];
  const yesterday = dayPlus(today, { days: -1 });
  const scheduled = storedMessages(store).by('customerId', customer.id).filter(isScheduled);

  const moment = `${today} ${time}`;
  const last = sentUntil(store).get(customer.id)?.moment;
  yield () => tellMissed(server, customer, scheduled, last ?? moment);

  // Shared by all messages of this run, so that a guest with two stays gets an identical letter only once.
  const batch = newBatch();
  for (const message of scheduled) {
    const { from, until } = timesOf(message);
    const isTime = until < from ? time >= from || time <= until : time >= from && time <= until;
    if (!isTime) continue;
    // Messages of yesterday are still sent if they were delayed, because the server was off or the guest checked in at night.
    // If a message may be sent between 10 PM and 1 AM, only yesterday's is due at midnight.
    for (const day of time < from ? [yesterday] : [today, yesterday]) {
      for (const stay of dueStays(store, message, day)) {
        if (hadTurn(store, message, stay, day) || isTooLate(store, message, stay, day)) continue;
        yield () => {
          const about = aboutRecord(store, { customer }, stay);
          // The message doesn't suit the stay yet, for example because it has no room. It is tried again later.
          if (misfitOf(server, message, about)) return;
          const advice =
            'When you add the address today, the message goes out by itself. If this entry stays open, please send it yourself.';
          // If the guest has no address, the message is tried again as long as it is due.
          if (sendByItself(server, message, about, { advice, edits: { batch } }) !== 'unreached')
            noteTurn(store, message, stay, day);
        };
      }
    }
  }

  // This comes last. If the server stops before, the rest of the messages count as missed.
  yield () => {
    if (last) sentUntil(store).update(customer.id, { moment });
    else sentUntil(store).insert({ id: customer.id, moment });
  };
}

/** After a merge, a stay can have two turns for a message. Then the one with the later day counts. */
const turnOf = (store: Store, message: StoredMessage, stay: Stay): Turn | undefined =>
  turns(store)
    .by('stayId', stay.id)
    .filter(({ messageId }) => messageId === message.id)
    .sort((a, b) => b.day.localeCompare(a.day))[0];

/**
 * Whether the message was handled for this day. One that is sent once is due again after the stay was moved to later days. But guests
 * who have left don't get a message for the departure on two days in a row: they have stayed a night longer, and the departure was
 * corrected only at the check-out.
 */
function hadTurn(store: Store, message: StoredMessage, stay: Stay, day: string): boolean {
  const turn = turnOf(store, message, stay);
  if (!turn) return false;
  const { anchor, anchorDate } = anchorOf(message, day);
  const isMoved = anchor && anchor === turn.anchor && anchorDate > turn.anchorDate!;
  const hasLeft = stay.statusFlag === StayStatus.checkedOut;
  const isRepeated = hasLeft && anchor === 'departure' && day === dayPlus(turn.day, { days: 1 });
  return turn.day >= day || (isOnce(message) && (!isMoved || isRepeated));
}

/**
 * Most messages may come a day late, but not "Tomorrow you leave us", not one that is sent again after a move, and none after
 * its last day.
 */
function isTooLate(store: Store, message: StoredMessage, stay: Stay, day: string): boolean {
  const today = todayOf(store, stay.customerId);
  const isForLastNight = anchorOf(message, day).anchor === 'departure' && lastDayOf(stay) === today;
  const isAgain = isOnce(message) && turnOf(store, message, stay) !== undefined;
  const isInactive = message.timeframeEndDate && message.timeframeEndDate < today;
  const isOver = isInactive || (!isOnce(message) && !endTest(store, message, today)(asStayed(stay)));
  return dayPlus(day, { days: isForLastNight || isAgain || isOver ? 0 : 1 }) < today;
}

function noteTurn(store: Store, message: StoredMessage, stay: Stay, day: string): void {
  const turn = turnOf(store, message, stay);
  const handled = { day, ...anchorOf(message, day) };
  if (turn) turns(store).update(turn.id, handled);
  else turns(store).insert({ messageId: message.id, stayId: stay.id, ...handled });
}

/** Tells staff which messages were due after `last`, while the server was off, and would come too late now. */
function tellMissed(server: Server, customer: Customer, scheduled: StoredMessage[], last: string): void {
  const { store } = server;
  const today = todayOf(store, customer.id);
  for (let day = last.slice(0, 10); day < today; day = dayPlus(day, { days: 1 })) {
    for (const message of scheduled.filter((other) => `${day} ${timesOf(other).from}` > last)) {
      const missed = dueStays(store, message, day)
        .filter((stay) => !hadTurn(store, message, stay, day) && isTooLate(store, message, stay, day))
        .toArray();
      if (!missed.length) continue;
      const delay = dayPlus(day, { days: 1 }) < today ? 'more than a day' : 'a day';
      console.warn(
        `"${message.Description}" would have come ${delay} late: not sent for ${shownDay(day)} (stays: ${missed.length})`,
      );
      for (const stay of missed) tellTooLate(server, message, aboutRecord(store, { customer }, stay));
    }
  }
}
