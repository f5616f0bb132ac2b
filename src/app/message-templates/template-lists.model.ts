import { DateTime } from 'luxon';

import { ValueOperator } from '../labels/label.model';

export interface MessageInterval {
  refIntervalId: number;
  Description: string;
}

/** The interval of a message that isn't repeated. */
export const once = 1;

/** A message that stands for one of the marks on the stay card. */
export interface WorkflowEntry {
  customerMessageId: number;
  workflowId: number;
  Description: string;
}

/** A missing or empty member doesn't narrow the list. */
export type MessageListFilter = Partial<
  Record<
    'refCustomerMessageTypeId' | 'messageStatus' | 'departmentIds' | 'refNotificationTypeId' | 'sendInternational',
    number[]
  >
>;

/** Under which the device keeps the filter. */
export const messageFilterKey = 'messagefilter';

export const statusChoices = [
  { value: 1, text: 'Enabled' },
  { value: 0, text: 'Disabled' },
];

export const noOrYes = [
  { value: 0, text: 'No' },
  { value: 1, text: 'Yes' },
];

/** The times of day between which a message goes out, as they are stored. */
export const messageTimes = Array.from({ length: 48 }, (_, halfHours) =>
  DateTime.fromMillis(halfHours * 1_800_000, { zone: 'utc', locale: 'en-US' }).toFormat('hh:mm a'),
);

/** How `numberNightsOperatorId` compares a stay's nights. */
export const nightOperators = [
  { value: ValueOperator.equal, text: 'Exactly' },
  { value: ValueOperator.greater, text: 'More than' },
  { value: ValueOperator.atLeast, text: 'At least' },
  { value: ValueOperator.less, text: 'Fewer than' },
  { value: ValueOperator.atMost, text: 'At most' },
  { value: ValueOperator.between, text: 'Between' },
];

/** What `rateCodeFilterType` means. */
export const rateCodeMatches = [
  { value: 0, text: 'The whole code' },
  { value: 1, text: 'A part of the code' },
];
