import type { DateTime } from 'luxon';

import { companyRow } from '../../companies/company-rows.component';
import { isOn } from '../../core/stored-values.model';
import type { MessageAttachment } from '../../guest-messages/message.model';
import {
  type CustomerMessage,
  CustomerMessageType,
  type MessageRecipient,
  type MessageRecipientKind,
  MessageRecipientType,
  needsHand,
} from '../../guest-messages/stored-message.model';
import { bracketValidation, plainRows, withLabels } from '../../label-filter/label-filter.model';
import type { Label } from '../../labels/label.model';
import { dayText, pickedDay, utcMidnight } from '../../shared/dates/days';
import { changes } from '../../shared/forms/sent-values';
import { isScheduled, type MessageValues } from './message-controls';

/**
 * The value for a choice that contains both the server's days and date labels. Their ids can be equal, so the value starts with
 * a letter for the kind.
 */
export const anchorKey = (id: number | string | null | undefined, isTag: unknown): string =>
  Number(id) ? `${Number(isTag) ? 't' : 's'}${id}` : '-';

/** Converts a stored message into values of the form. */
export function formValues(message: CustomerMessage) {
  return {
    ...message,
    messageStatus: Number(isOn(message.messageStatus)),
    emailFrom: message.emailFrom ?? [message.emailFromType, message.emailFromId].filter(Boolean).join(':'),
    isAutomaticMessage: isOn(message.isAutomaticMessage),
    forceinvoicestatus: isOn(message.forceinvoicestatus),
    autoChargeInvoice: isOn(message.autoChargeInvoice),
    fixedEndDate: isOn(message.fixedEndDate),
    timeframeStartDate: pickedDay(message.timeframeStartDate),
    timeframeEndDate: pickedDay(message.timeframeEndDate),
    eventTime: pickedDay(message.eventTime),
    eventEndTime: pickedDay(message.eventEndTime),
    startAnchor: anchorKey(message.refScheduledDayId, message.isTag),
    endAnchor: anchorKey(message.refScheduledDayIdEnd, message.isTagEnd),
    companyFilter: message.companyFilter?.map(companyRow),
    labelRows: plainRows(message.tagFilterLines?.labels),
  };
}

/** An error text if the message can't be saved although each field is valid. Otherwise empty. */
export function failedCheck(values: MessageValues): string {
  return (isScheduled(values) && needsHand(values)) || (bracketValidation(values.labelRows).message ?? '');
}

/**
 * Builds the request that saves a message: the stored message with the user's changes, and fields that are derived from them.
 */
export function saveForm(
  stored: Partial<CustomerMessage>,
  values: MessageValues,
  attachments: MessageAttachment[],
  labels: Label[],
) {
  const { startAnchor, endAnchor, labelRows, emailFrom, ...plain } = values;
  const [emailFromType, emailFromId] = emailFrom.split(':');
  const [start, end] = [
    anchorOf(startAnchor, stored.refScheduledDayId),
    anchorOf(endAnchor, stored.refScheduledDayIdEnd),
  ];
  const day = (picked: DateTime | null) => (picked ? dayText(picked) : null);
  const edited = {
    ...plain,
    attachments,
    emailFrom: emailFrom || null,
    emailFromType: emailFromType || null,
    emailFromId: emailFromId ?? null,
    isAutomaticMessage: isScheduled(values),
    // Ticked in every new form, but only invoice messages show it.
    forceinvoicestatus: values.forceinvoicestatus && values.refCustomerMessageTypeId === CustomerMessageType.invoice,
    timeframeStartDate: values.timeframeStartDate && utcMidnight(values.timeframeStartDate),
    timeframeEndDate: values.timeframeEndDate && utcMidnight(values.timeframeEndDate),
    eventTime: day(values.eventTime),
    eventEndTime: day(values.eventEndTime),
    refScheduledDayId: start.id,
    isTag: start.isTag,
    refScheduledDayIdEnd: end.id,
    isTagEnd: end.isTag,
    fixedEndDate: values.fixedEndDate ? 1 : null,
    companyFilter: values.companyFilter.flatMap(({ negation, companyId }) =>
      companyId ? { negation, companyId } : [],
    ),
  };
  const message = { ...stored, ...changes(edited, stored) };
  return {
    ...message,
    recipientList: [
      ...recipients(values.messageRecipients, MessageRecipientType.to),
      ...recipients(values.messageCC, MessageRecipientType.cc),
      ...recipients(values.messageBCC, MessageRecipientType.bcc),
    ],
    rateCodeList: message.rateCodeList?.map((rateCodeId) => ({ rateCodeId, part: values.rateCodeFilterType })),
    tagFilterLines: withLabels(
      labelRows.filter(({ tagId }) => tagId),
      labels,
    ),
  };
}

function anchorOf(key: string, stored: unknown): { id: number | string | null; isTag: '0' | '1' | null } {
  if (key === '-') return { id: stored ? key : null, isTag: null };
  return { id: Number(key.slice(1)), isTag: key.startsWith('t') ? '1' : '0' };
}

const recipientKinds: Record<string, MessageRecipientKind | undefined> = {
  'c-1': 'lastsender',
  c2: 'guestphone2',
  c3: 'guestphone3',
  p: 'payee',
  u: 'user',
  t: 'tag',
  d: 'tag',
};

/**
 * Converts the chosen values into recipients. The lists of choices aren't needed for this, so no recipient is lost if they
 * couldn't be loaded.
 */
const recipients = (chosen: string[], messagerecipienttypeId: number): MessageRecipient[] =>
  [...new Set(chosen)].map((value) => ({
    id: value.slice(1),
    type: recipientKinds[value] ?? recipientKinds[value[0]!] ?? 'guest',
    messagerecipienttypeId,
    ...(value.startsWith('d') && { isdeal: 1 }),
  }));
