/*
 * Answers the console's request for contacts, in one of two shapes. The sent fields are parsed by
 * `contactList`, then the contacts that the user owns pass through the tests of `contactTest` and
 * the task and invoice sub-filters. A request with `contactAlerts` gets bare id and alert pairs
 * for a badge; other requests get full rows, sorted by name. The right to see contacts is checked
 * before anything is read from the store.
 */
import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { ContactFilter, ContactQuickFilter } from '../../../../src/app/records/filters/record-filters.model.ts';
import { type Call, demand } from '../../../platform/endpoint.ts';
import { field, type FieldsOf } from '../../../platform/fields.ts';
import { passes, type TestsOf } from '../../../platform/lists.ts';
import type { Server } from '../../../platform/server.ts';
import { labelFilter, labelTest } from '../../labels/label-filter.service.ts';
import { systemLabels } from '../../labels/system-labels.service.ts';
import { foldedNames, personTest } from '../../records/names.service.ts';
import { ownContacts, ownStays, stays, type Contact } from '../../records/records.service.ts';
import { contactSystemValues } from '../../records/system-values.service.ts';
import { subFilters, subFilterTest } from './contact-sub-filters.ts';
import { listedContact } from './listed.ts';
import { firstInOrder, orderFields } from './order.ts';

/**
 * Nulls in the sent list are dropped: `[null, 3]` becomes a set with just 3, and `[null]` an empty
 * set, which `contactTest` takes as "no filter".
 */
const ids = field.list(field.id().optional()).map((sent) => new Set(sent.filter((id) => id !== null)));

const contactList = {
  contactAlerts: field.flag(),
  contactActiveStatus: field.wholeNumber().optional(),
  contactStatus: ids,
  contactType: ids,
  contactId: ids,
  messageChanneId: ids,
  companyId: field.id().optional(),
  contactName: field.text().optional(),
  labels: labelFilter,
  ...subFilters,
  ...orderFields,
} satisfies FieldsOf<ContactFilter & ContactQuickFilter>;

type ContactTest = (contact: Contact) => boolean;
/** Fields that need no test here: `addContactList` uses them for the alerts, the tasks and invoices of a contact, and the order. */
type OtherField = 'contactAlerts' | keyof typeof subFilters | keyof typeof orderFields;

export function addContactList(server: Server): void {
  // Every console asks for the number of contacts with alerts. Users who may not see contacts get an empty list.
  server.post('/contacts/getContacts', 'everyone', contactList, (call) => {
    const { user, sent } = call;
    // Must come before `demand`, which would refuse the badge request of a user without the right
    // instead of giving an empty list.
    if (sent.contactAlerts && !may(user, 'contactManager')) return [];
    demand(user, 'contactManager');
    const found = ownContacts.list(call).filter(contactTest(call)).filter(subFilterTest(call, sent));
    if (sent.contactAlerts)
      return found.filter(({ alert }) => alert).map(({ id, alert }) => ({ guestMasterId: id, alert }));
    // Falls back to the last name for a missing or different `orderBy`.
    const by = sent.orderBy === 'firstName' ? 'firstName' : 'lastName';
    const inOrder = firstInOrder(found, found.length, (contact) => foldedNames(contact)[by], sent.orderType === 'DESC');
    return inOrder.map((contact) => listedContact(call.store, contact));
  });
}

function contactTest(call: Call<typeof contactList>): ContactTest {
  const { store, sent } = call;
  const { contactActiveStatus, contactStatus, contactType, contactId, messageChanneId, companyId } = sent;
  const labelled = labelTest(sent.labels);
  const system = systemLabels.filter(({ tagId }) => sent.labels.some((row) => row.tagId === tagId));
  // Counts just the stays that the user may see, so that a system label can't reflect a hidden
  // one.
  const staysOf = ({ id }: Contact) =>
    stays(store)
      .by('contactId', id)
      .filter((stay) => ownStays.find(call, stay.id));
  // System values have to be worked out from a contact's stays, so this is done only if the filter
  // names a system label.
  const valuesOf = (contact: Contact) =>
    system.length
      ? [...contact.labels, ...contactSystemValues(store, contact, staysOf(contact), system)]
      : contact.labels;

  // A filter that wasn't sent leaves a falsy entry instead of a test. The active status is
  // compared with null because 0 is a status to filter by. A contact without a default channel
  // counts as channel 0.
  const tests: TestsOf<typeof contactList, ContactTest, OtherField> = {
    contactActiveStatus: contactActiveStatus !== null && (({ activeStatus }) => activeStatus === contactActiveStatus),
    contactStatus: contactStatus.size && (({ statusId }) => contactStatus.has(statusId)),
    contactType: contactType.size && (({ contactTypes }) => contactTypes.some((id) => contactType.has(id))),
    contactId: contactId.size && (({ id }) => contactId.has(id)),
    messageChanneId: messageChanneId.size && ((contact) => messageChanneId.has(contact.defaultNotificationTypeId ?? 0)),
    companyId: companyId && ((contact) => contact.companyId === companyId),
    contactName: personTest(sent.contactName),
    labels: labelled && ((contact) => labelled(valuesOf(contact))),
  };
  return passes(tests);
}
