/*
 * Fills the store with sample messages for two customers, and with records of messages already
 * sent for the existing stays. Each sample states only what is special about it, and
 * `addSampleMessages` completes it with defaults and stores it. Afterwards `addSent` reads the
 * stored messages back and compares them with the marks on each stay. Documents, contacts and
 * stays must therefore be in the store before this runs.
 */
import {
  CustomerMessageType as type,
  MessageSendLimit as limit,
  RoomAssignment,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { ValueOperator } from '../../../src/app/labels/label.model.ts';
import { linkToken } from '../../../src/app/placeholders/placeholder.model.ts';
import type { SampleStart } from '../../platform/area.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { documents } from '../documents/documents.service.ts';
import { contacts, stays, type Stay } from '../records/records.service.ts';
import { markOf, plainAddress, sentMessages } from './sent-messages.service.ts';
import { storedMessages, type StoredMessage } from './stored-messages.service.ts';

/**
 * Values for `refNotificationTypeId`, which sending uses as the channel. Samples with `sms` fill
 * only `messageText`, those with `email` only the e-mail fields, and the other two need both.
 * Inside `addSent`, the name `email` means the address of the contact instead.
 */
const [sms, email, both, textThenEmail] = [2, 3, 5, 8];

/**
 * Each line becomes a paragraph of its own, and the closing is added as the last one. The line
 * break after the sender's name is inside the condition, so a letter without a sender has no gap
 * before the customer's name. Callers must not add a closing themselves.
 */
const mail = (emailSubject: string, ...lines: string[]) => ({
  emailSubject,
  emailText: [...lines, 'Kind regards,<br>[if|sender.name][sender.name]<br>[endif][customer.name]']
    .map((line) => `<p>${line}</p>`)
    .join('\n'),
});
/**
 * Suits only mails whose main recipient is the guest. Letters to the payee write their own
 * greeting.
 */
const dear = 'Dear [guest.firstName],';
/**
 * `copy` tells main recipients from those who get a copy. Sending treats 1 as a main recipient,
 * and an automatic message that reaches none of them isn't sent to the others either. So
 * `to('user', '2', 2)` gets only a copy.
 */
const to = (kind: 'guest' | 'payee' | 'user', id: string, copy = 1) => ({
  type: kind,
  id,
  messagerecipienttypeId: copy,
});

/**
 * The description and the channel have no default in `add`, so each sample must name them.
 */
type Sample = Pick<StoredMessage, 'Description' | 'refNotificationTypeId'> & Partial<StoredMessage>;

/**
 * A function, because the id of the attached document is known only once the documents are stored.
 * The position in the list becomes the order of the message and also sets its age, so a new sample
 * is best added at the end. Spaces belong inside the conditions: "your room[if|room.number]
 * [room.number][endif] is ready" gives "your room 12 is ready" or "your room is ready", without a
 * double space. A text with `[manual]` is refused on sending until somebody has replaced the tag.
 */
const samples = (termsId: number): Sample[] => [
  {
    Description: 'Welcome',
    refNotificationTypeId: both,
    workflowId: 1,
    sentAfterManual: limit.perStay,
    isAutomaticMessage: 1,
    refIntervalId: 1,
    refScheduledDayId: 1,
    startDateOffset: -7,
    startDateOffsetTypeId: 1,
    numberNightsOperatorId: null,
    messageTimeStart: '10:00 AM',
    messageTimeEnd: '06:00 PM',
    messageText:
      'Hello [guest.firstName], we look forward to having you on [guest.arrival]. Your confirmation number is [guest.confirmationNumber].',
    ...mail(
      'Your stay at [customer.name]',
      dear,
      'We look forward to having you from <strong>[guest.arrival]</strong> to <strong>[guest.departure]</strong>. Your confirmation number is [guest.confirmationNumber].',
      `To save time at the desk, check in ahead: [url]${linkToken('Checkin')}`,
    ),
    attachments: [{ documentId: termsId, fileName: 'Short Stay Terms' }],
  },
  {
    Description: 'Room ready',
    refNotificationTypeId: textThenEmail,
    workflowId: 2,
    sentAfterManual: limit.perStay,
    guestassignedstatusId: RoomAssignment.assigned,
    messageText:
      '[guest.firstName], your room[if|room.number] [room.number][endif] is ready. Come by the front desk for your key.',
    ...mail('Your room is ready', dear, 'Your room is ready. Come by the front desk for your key.'),
  },
  {
    Description: 'Second day',
    refNotificationTypeId: sms,
    workflowId: 3,
    sentAfterManual: limit.perStay,
    isAutomaticMessage: 1,
    refIntervalId: 1,
    refScheduledDayId: 1,
    startDateOffset: 1,
    startDateOffsetTypeId: 1,
    numberNightsOperatorId: ValueOperator.atLeast,
    numberNightsFilter: 2,
    messageTimeStart: '10:00 AM',
    messageTimeEnd: '06:00 PM',
    messageText: 'Hello [guest.firstName], is everything as you like it? Write to us any time.',
  },
  {
    Description: 'Thank you',
    refNotificationTypeId: email,
    workflowId: 4,
    sentAfterManual: limit.perStay,
    ...mail(
      'Thank you for staying with us',
      dear,
      'Thank you for having been our guest from [guest.arrival] to [guest.departure]. We hope to see you again.',
    ),
  },
  {
    Description: 'Parcel at the desk',
    refNotificationTypeId: sms,
    sentAfterManual: limit.perDay,
    sendInternational: 0,
    messageText: 'Hello [guest.firstName], a parcel is waiting for you at the front desk.',
  },
  {
    Description: 'Maintenance visit',
    refNotificationTypeId: both,
    messageText: 'Hello [guest.firstName], our technician will come to your room on [manual].',
    ...mail(
      'A technician is coming',
      dear,
      'Our technician will come to your room on [manual]. You need not be there.',
    ),
    recipientList: [to('guest', '0'), to('user', '2', 2)],
  },
  {
    Description: 'Rooms on offer',
    refNotificationTypeId: email,
    guestinstancetypeId: 5,
    emailFromType: 'sender',
    ...mail(
      'Rooms for your stay',
      dear,
      'These rooms are free for you:',
      '[optionstart.mode:table]',
      'Room Number | [room.number]',
      'Room Type | [room.type]',
      'Rate | [option.rate]',
      'Rate Type | [option.rateType]',
      '[optionend]',
    ),
  },
  {
    Description: 'Late payment notice',
    refNotificationTypeId: email,
    departmentIds: [4],
    ...mail(
      'Your account',
      'Dear [payee.name],',
      'We have not received the payment for the stay of [guest.name].[if|invoice.number] Invoice [invoice.number] was due on [invoice.duedate], and [invoice.remaining] is still open.[endif]',
      'If you have paid in the last days, please ignore this letter.',
    ),
    recipientList: [to('payee', '1')],
  },
  {
    Description: 'Background check invitation',
    refNotificationTypeId: email,
    messageStatus: 0,
    backgroundMessage: 1,
    // It is sent to the applicant, who may be somebody else than the guest.
    ...mail('Your background check', 'Hello,', 'Before you move in, please submit your background check.'),
  },
  {
    Description: 'Repair finished',
    refCustomerMessageTypeId: type.task,
    refNotificationTypeId: sms,
    messageText: 'Hello [guest.firstName], the repair in your room is finished.',
  },
  {
    Description: 'Your invoice',
    refCustomerMessageTypeId: type.invoice,
    refNotificationTypeId: email,
    forceinvoicestatus: 1,
    ...mail(
      'Your invoice from [customer.name]',
      'Dear [payee.name],',
      'Please find your invoice attached.[if|invoice.remaining] [invoice.remaining] is due by [invoice.duedate].[endif]',
      '[invoice.charges]',
    ),
    recipientList: [to('payee', '1')],
  },
  {
    Description: 'Note to the manager',
    refNotificationTypeId: email,
    ...mail(
      'A guest to look after',
      '[guest.name] stays with us from [guest.arrival] to [guest.departure].',
      'Please call before the arrival and ask what we can prepare.',
    ),
    recipientList: [to('user', '2')],
  },
  {
    Description: 'Room needs inspection',
    refCustomerMessageTypeId: type.room,
    refNotificationTypeId: email,
    ...mail('Please inspect room [room.number]', 'Room [room.number] in [building.name] is ready to be inspected.'),
    recipientList: [to('user', '2')],
  },
  {
    Description: 'Please sign',
    refCustomerMessageTypeId: type.document,
    refNotificationTypeId: email,
    ...mail(
      'A document to sign',
      'Hello,',
      'A document for the stay of [guest.name] is waiting for you:',
      '[url][link."type":"Document Link"]',
    ),
  },
  {
    Description: 'Card for payments',
    refNotificationTypeId: email,
    ...mail(
      'A card for your payments',
      'Dear [payee.name],',
      'Please store the card from which we may take your payments:',
      '[url][link."type":"Card Authorization"]',
    ),
    recipientList: [to('payee', '1')],
  },
  {
    Description: 'Greeting at the check-in',
    refNotificationTypeId: both,
    sentAfterManual: limit.perStay,
    messageText:
      'Welcome, [guest.firstName]! [if|room.number]You are in room [room.number]. [endif]Write to us here whenever you need something.',
    ...mail(
      'Welcome to [customer.name]',
      dear,
      'Welcome! [if|room.number]You are in room [room.number]. [endif]Your stay ends on [guest.departure].',
      'Whenever you need something, answer this e-mail or come by the front desk.',
    ),
  },
  {
    Description: 'Deposit before the arrival',
    refNotificationTypeId: email,
    sentAfterManual: limit.perStay,
    departmentIds: [4],
    ...mail(
      'The deposit for your stay',
      'Dear [payee.name],',
      'Please pay the deposit for this stay before it begins, if you have not done so yet:',
      'Guest: [guest.name]<br>Arrival: [guest.arrival]',
      'To pay by card, call us or answer this e-mail, and we send you a secure link.',
    ),
    recipientList: [to('payee', '1')],
  },
];

export function addSampleMessages({ store }: Server, { today }: SampleStart): void {
  // The sample is spread last, so its fields win over the defaults. Lists are replaced, not
  // merged: a sample with its own `recipientList` no longer goes to the guest unless it says so.
  // The date of change lies 9 days before `today` for order 0, 20 for order 1 and 31 for order 2,
  // each plus 15 hours, so it is never later than `today`.
  const add = (customerId: number, sample: Sample, order: number) =>
    storedMessages(store).insert({
      customerId,
      order,
      refCustomerMessageTypeId: type.guest,
      messageStatus: 1,
      isAutomaticMessage: 0,
      sentAfterManual: limit.none,
      sendInternational: 1,
      guestassignedstatusId: RoomAssignment.any,
      guestinstancetypeId: 4,
      departmentIds: [],
      attachments: [],
      recipientList: [to('guest', '0')],
      lastModifiedDate: new Date(today.getTime() - (9 + order * 11) * 86_400_000 + 15 * 3_600_000).toISOString(),
      modifiedByUserId: customerId === 1 ? 2 : null,
      scheduledSince: new Date().toISOString(),
      ...sample,
    });
  // The document is found by its exact name. If it is renamed in the sample documents, reading its
  // id here throws.
  const terms = documents(store).by('documentName', 'Short Stay Terms')[0]!;
  samples(terms.id).forEach((sample, order) => add(1, sample, order));
  const moveIn = mail('Your move-in', dear, 'Your apartment is ready on [guest.arrival].');
  // The second customer has just this message, with an order that starts at 0 again.
  add(2, { Description: 'Move-in', refNotificationTypeId: email, workflowId: 1, ...moveIn }, 0);
  // Must come after the messages are stored, since `addSent` looks them up by the customer of the
  // stay.
  for (const stay of stays(store).all()) addSent(store, stay);
}

/** Adds the sent messages that the card of the stay shows. */
function addSent(store: Store, stay: Stay): void {
  const { id: stayId, customerId, contactId, arrival: day } = stay;
  const { email, MobilePhone } = contacts(store).get(contactId)!;
  // A missing e-mail address or phone number is skipped, so the list may be empty.
  const addresses = [email, MobilePhone].flatMap((address) => (address ? plainAddress(address) : []));
  const reached = [contactId];
  for (const message of storedMessages(store).by('customerId', customerId)) {
    // The mark is the name of a field of the stay. A message without one gets no record here.
    const [mark, to] = [markOf(message), { stayId, contactId, roomId: null }];
    // Only a mark that is set on this stay counts as sent. Each record is dated with the day of
    // arrival, whichever message it is for, and names no sender.
    if (mark && stay[mark])
      sentMessages(store).insert({ ...to, customerId, messageId: message.id, senderId: null, day, reached, addresses });
  }
}
