/*
 * Describes the fields that a client may send for a stored message, and checks the rules that join
 * several of them. The entries of `messageForm` validate and convert the single fields, while
 * `schedule` stays an object of its own so that its names can also be compared later. For a save,
 * the values that have been read go through `checked`, and the form that it returns is what
 * `scheduledSince` looks at. Both functions take the message as it was before an update, and do
 * without it for a new message.
 */
import { isDeepStrictEqual } from 'node:util';

import type { MessageAttachment } from '../../../src/app/guest-messages/message.model.ts';
import {
  CustomerMessageType,
  longestTextMessage,
  needsHand,
  type MessageFields,
  type MessageSaveForm,
} from '../../../src/app/guest-messages/stored-message.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import { field, read, type Sent, type FieldsOf } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { ownDocuments } from '../documents/documents.service.ts';
import { ownAttachments } from '../files/attachments.service.ts';
import { isSentByItself, type StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { ownLabels } from '../labels/labels.service.ts';
import { storedLabelFilter } from '../labels/stored-filter.service.ts';
import { ownRateCodes } from '../rooms/rate-codes.service.ts';
import { ownDepartments } from '../staff/staff.service.ts';
import { ownTaskTemplates } from '../tasks/templates.service.ts';
import { intervals } from './schedule-lists.ts';

const longestBody = 2_000_000;
const count = field.wholeNumber(0, 10_000).optional();
const day = field.day().optional();
const unit = field.oneOf([1, 2]).optional();
const offset = field.wholeNumber(-10_000, 10_000).optional();
const isTag = field.oneOf(['0', '1']).optional().like('0');
/**
 * Keeps "-" as text and turns digits into a number, so "12" becomes 12. Whether that number is the
 * id of a label depends on `isTag` or `isTagEnd`, so it can't be looked up here; `checked` does
 * that once the whole form is known.
 */
const anchor = field
  .text(12)
  .must('a day to count from', (id) => /^(-|\d+)$/.test(id))
  .map((id) => (id === '-' ? id : Number(id)))
  .optional()
  .like('-');
/**
 * The hour needs two digits from 01 to 12. So "09:30 AM" passes, while "9:30 AM" and "13:00 PM"
 * don't.
 */
const time = field
  .text(8)
  .must('a time like 09:30 AM', (text) => /^(0[1-9]|1[0-2]):[0-5]\d [AP]M$/.test(text))
  .optional()
  .like('09:30 AM');

/**
 * The id stays text, because a guest has "0" and the last sender "-1". `isKnown` needs the type
 * and the id together, so the check belongs to the group and not to the field `id`.
 */
const recipient = field
  .group({
    id: field.text(12).like('0'),
    type: field.oneOf(['guest', 'lastsender', 'payee', 'guestphone2', 'guestphone3', 'user', 'tag']),
    messagerecipienttypeId: field.oneOf([1, 2, 3]),
    isdeal: field.flag(),
  })
  .must('people or labels of yours', ({ type, id }, asker) => isKnown(asker, type, id));

/**
 * The three ids are optional because an attachment may name a file, a document or a label. The
 * check of the whole list below demands at least one of them.
 */
const attachment = {
  messageAttachmentId: field.idOf(ownAttachments).optional(),
  documentId: field.idOf(ownDocuments).optional(),
  tagId: field.idOf(ownLabels).optional(),
  fileName: field.text(255),
};

/** The attachments of a message. Removed ones are ignored without validation, because their file may be deleted. */
const attachments = field
  .list(field.unread(), 100)
  .map((entries, asker): MessageAttachment[] =>
    entries
      .filter((entry) => (entry as MessageAttachment | null)?.action !== 'remove')
      .map((entry) => read(asker, attachment, entry, 'attachments')),
  )
  .must('files, documents or labels', (all) =>
    all.every((attachment) => attachment.messageAttachmentId ?? attachment.documentId ?? attachment.tagId),
  )
  .like([]);

/**
 * The names in this object also go into `deciding`. A field that is added here therefore restarts
 * the schedule when it changes, and one that is only about the content of the message belongs in
 * `messageForm` instead.
 */
const schedule = {
  refIntervalId: field.choice(intervals, 'refIntervalId', 'Description').optional(),
  timeframeStartDate: day,
  timeframeEndDate: day,
  dateSelectorStartDate: day,
  numberNightsOperatorId: field.oneOf([0, 1, 2, 3, 4, 5]).optional(),
  numberNightsFilter: count,
  numberNightsFilterMax: count,
  companyFilter: field.list({ negation: field.flag(), companyId: field.idOf(ownCompanies) }, 200),
  eventTime: day,
  eventEndTime: day,
  refScheduledDayId: anchor,
  isTag,
  startDateOffset: offset,
  startDateOffsetTypeId: unit,
  fixedEndDate: field.flag().map((on) => on || null),
  refScheduledDayIdEnd: anchor,
  isTagEnd: isTag,
  endDateOffset: offset,
  endDateOffsetTypeId: unit,
  messageTimeStart: time,
  messageTimeEnd: time,
  rateCodeFilterType: field.oneOf([0, 1]).optional(),
  rateCodeList: field.list({ rateCodeId: field.idOf(ownRateCodes), part: field.oneOf([0, 1]).optional() }, 200),
  tagFilterLines: storedLabelFilter,
};

/** The fields of a stored message. Its texts are stored exactly as entered. */
export const messageForm = {
  Description: field.exactText(200).titled('Name'),
  refCustomerMessageTypeId: field.oneOf(Object.values(CustomerMessageType)).titled('Message Type'),
  messageStatus: field.flag(),
  workflowId: field.oneOf([1, 2, 3, 4]).optional(),
  isAutomaticMessage: field.flag(),
  departmentIds: field.list(field.idOf(ownDepartments), 200),
  refNotificationTypeId: field.wholeNumber(1, 12).titled('Message Channel'),
  messageText: field.exactText(longestTextMessage).optional().titled('Text Message'),
  emailSubject: field.exactText().optional().titled('Subject'),
  emailText: field.html(longestBody).optional(),
  mjmlText: field.exactText(longestBody).optional(),
  conciergeText: field.exactText(10_000).optional().titled('Push Message'),
  attachments,
  emailFromType: field.oneOf(['sender', 'guest', 'user', 'tag']).optional(),
  emailFromId: field.text(12).optional(),
  recipientList: field.list(recipient, 2000).titled('Recipients'),
  sentAfterManual: field.wholeNumber(0, 4).optional(),
  guestassignedstatusId: field.oneOf([1, 2, 3]).optional(),
  guestinstancetypeId: field.wholeNumber(-1, 7).optional(),
  /** Null means no limit. */
  sendInternational: field.flag().optional(),
  tasktemplateId: field.idOf(ownTaskTemplates).optional(),
  forceinvoicestatus: field.flag(),
  autoChargeInvoice: field.flag(),
  ...schedule,
} satisfies FieldsOf<MessageFields & MessageSaveForm, 'customerEventId'>;

export type MessageForm = Sent<typeof messageForm>;

/** The fields that decide when a scheduled message is sent, and to which stays. */
const deciding = [
  ...(Object.keys(schedule) as (keyof typeof schedule)[]),
  'isAutomaticMessage',
  'messageStatus',
  'refCustomerMessageTypeId',
  'guestassignedstatusId',
  'guestinstancetypeId',
] as const;

/**
 * The time from which the schedule counts. It restarts when one of these fields changes, so that nothing is sent for days that
 * have passed.
 */
export function scheduledSince(form: MessageForm, before?: StoredMessage): string {
  // Null and a field that isn't stored count as equal, so saving an unchanged form restarts
  // nothing. The comparison is deep because lists such as `companyFilter` arrive as new objects
  // with each request.
  const isSame = before && deciding.every((name) => isDeepStrictEqual(form[name] ?? null, before[name] ?? null));
  // A new message, a change and a stored message without a time all end in the present time. For
  // example, a new `emailText` keeps the old time, but an offset that goes from -1 to -2 doesn't.
  return (isSame && before.scheduledSince) || new Date().toISOString();
}

/** Checks the rules that concern several fields. */
export function checked(asker: Asker, form: MessageForm, before?: StoredMessage): MessageForm {
  // A message may also be sent without a user when its own flag is off, for example as the answer
  // to a keyword. That takes a message that is already stored, so a new one is judged by its flag
  // alone.
  const isAutomatic = form.isAutomaticMessage || (before && isSentByItself(asker.store, before));
  if (isAutomatic && needsHand(form)) throw new Refusal(400, needsHand(form));
  if (!isKnown(asker, form.emailFromType, form.emailFromId)) throw new Refusal(400, "This sender doesn't exist");
  // An anchor is the id of a label only if its tag flag is "1". Otherwise the entry is false, and
  // the next line skips it, as it does for an anchor that is null.
  const anchors = [form.isTag === '1' && form.refScheduledDayId, form.isTagEnd === '1' && form.refScheduledDayIdEnd];
  if (anchors.some((id) => id && !isKnown(asker, 'tag', id))) throw new Refusal(400, "This date label doesn't exist");
  // Recipients count as the same only if all their fields agree. A guest who is named twice as
  // main recipient is kept once, but a guest who is both main recipient and in copy is kept twice.
  // The Map keeps the order in which they first appear.
  const once = new Map(form.recipientList.map((recipient) => [JSON.stringify(recipient), recipient]));
  return { ...form, recipientList: [...once.values()] };
}

/**
 * Only users and labels are looked up, and among those that belong to the asker. Other types, and
 * null for a sender that wasn't chosen, pass with whatever id they have. Ids come as text from
 * recipients and as numbers from anchors, hence the conversion.
 */
function isKnown(asker: Asker, type: string | null, id: string | number | null): boolean {
  if (type !== 'user' && type !== 'tag') return true;
  return Boolean((type === 'user' ? ownUsers : ownLabels).find(asker, Number(id)));
}
