/*
 * Builds the options of select fields for a service: its message and its department. Both lists
 * start with an option of value 0 that stands for no choice, so they have an entry even without
 * data.
 */
import type { CustomerMessage } from '../../guest-messages/stored-message.model';
import type { ServiceChoice, ServiceDepartment } from '../service.model';

export type TiedMessage = Pick<CustomerMessage, 'CustomerMessageId' | 'Description' | 'workflowId' | 'customerEventId'>;

const none = { value: 0, title: 'None' };

/** The messages that can be chosen for a service. With an event, only those that have one. */
export function messageSelect(
  messageId: number | null,
  eventId: number | null,
  messages?: readonly TiedMessage[] | null,
): ServiceChoice[] {
  // Messages with a `workflowId` other than 0 are left out.
  const choices = (messages ?? [])
    .filter(({ workflowId }) => !workflowId)
    .flatMap(({ CustomerMessageId, Description: title, customerEventId }): ServiceChoice | [] => {
      const value = Number(CustomerMessageId);
      if (eventId === null) return { value, title, selected: value === Number(messageId) };
      // With the event 7, a message whose event is "7" is selected too, as both are compared as
      // numbers. Messages without an event return an empty array, which `flatMap` removes.
      return customerEventId
        ? { value, title, eventId: customerEventId, selected: Number(customerEventId) === Number(eventId) }
        : [];
    });
  return [none, ...choices];
}

export const getDepartmentDropdown = (departments: readonly ServiceDepartment[]): ServiceChoice[] => [
  { value: 0, title: 'Unassigned' },
  ...departments.map((department) => ({ value: department.refDepartmentid, title: department.Description })),
];
