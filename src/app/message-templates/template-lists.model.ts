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
