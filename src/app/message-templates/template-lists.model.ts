import { DateTime } from 'luxon';

import { ValueOperator } from '../labels/label.model';

export interface MessageInterval {
  refIntervalId: number;
  Description: string;
}

/** The id of the interval "once". */
export const once = 1;

/** A stored message that has a mark on the cards of stays. */
export interface WorkflowEntry {
  customerMessageId: number;
  workflowId: number;
  Description: string;
}

/** The filter of the list of messages. Missing or empty fields don't limit the list. */
export type MessageListFilter = Partial<
  Record<
    'refCustomerMessageTypeId' | 'messageStatus' | 'departmentIds' | 'refNotificationTypeId' | 'sendInternational',
    number[]
  >
>;

/** The key under which the filter is stored on the device. */
export const messageFilterKey = 'messagefilter';

export const statusChoices = [
  { value: 1, text: 'Enabled' },
  { value: 0, text: 'Disabled' },
];

export const noOrYes = [
  { value: 0, text: 'No' },
  { value: 1, text: 'Yes' },
];

/** The choices for the time of day at which a message is sent, in the format in which they are stored. */
export const messageTimes = Array.from({ length: 48 }, (_, halfHours) =>
  DateTime.fromMillis(halfHours * 1_800_000, { zone: 'utc', locale: 'en-US' }).toFormat('hh:mm a'),
);

/** The comparisons for the number of nights, by `numberNightsOperatorId`. */
export const nightOperators = [
  { value: ValueOperator.equal, text: 'Exactly' },
  { value: ValueOperator.greater, text: 'More than' },
  { value: ValueOperator.atLeast, text: 'At least' },
  { value: ValueOperator.less, text: 'Fewer than' },
  { value: ValueOperator.atMost, text: 'At most' },
  { value: ValueOperator.between, text: 'Between' },
];

/** The ways to compare rate codes, by `rateCodeFilterType`. */
export const rateCodeMatches = [
  { value: 0, text: 'The whole code' },
  { value: 1, text: 'A part of the code' },
];
