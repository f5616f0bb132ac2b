import type { CustomerMessage } from '../../guest-messages/stored-message.model';
import type { ServiceChoice, ServiceDepartment } from '../service.model';

export type TiedMessage = Pick<CustomerMessage, 'CustomerMessageId' | 'Description' | 'workflowId' | 'customerEventId'>;

const none = { value: 0, title: 'None' };

/** The messages that an item can be tied to; with an event, only those that have one. */
export function messageSelect(
  messageId: number | null,
  eventId: number | null,
  messages?: readonly TiedMessage[] | null,
): ServiceChoice[] {
  const choices = (messages ?? [])
    .filter(({ workflowId }) => !workflowId)
    .flatMap(({ CustomerMessageId, Description: title, customerEventId }): ServiceChoice | [] => {
      const value = Number(CustomerMessageId);
      if (eventId === null) return { value, title, selected: value === Number(messageId) };
      return customerEventId
        ? { value, title, eventId: customerEventId, selected: Number(customerEventId) === Number(eventId) }
        : [];
    });
  return [none, ...choices];
}

export const getDepartmentDropdown = (departments: readonly ServiceDepartment[]): ServiceChoice[] => [
  { value: 0, title: 'Unassigned' },
  ...departments.map((one) => ({ value: one.refDepartmentid, title: one.Description })),
];

/** The choices that are the same for every customer, as a select field takes them. */
export const fixedChoices = {
  availableDaysOptions: ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'].map(
    (text, day) => ({ value: day + 1, text }),
  ),
  hours: Array.from({ length: 24 }, (_, hour) => ({
    value: String(hour),
    text: `${hour % 12 || 12}:00 ${hour < 12 ? 'AM' : 'PM'}`,
  })),
  alertTimes: [0, 5, 10, 15, 30, 45, 60].map((value) => ({ value, text: value ? `After ${value} minutes` : 'None' })),
  overdueSettings: ['None', 'When the alert time has passed', 'When the requested time has passed'].map((text, id) => ({
    value: String(id),
    text,
  })),
  special: ['No', 'Yes'].map((text, flag) => ({ value: String(flag), text })),
  selectLimits: [0, 1, 2, 3, 4, 5, 10].map((limit) => ({ value: String(limit), text: String(limit || 'No limit') })),
  availabilities: [
    { value: '1', text: 'Available' },
    { value: '0', text: 'Not Available' },
  ],
};
