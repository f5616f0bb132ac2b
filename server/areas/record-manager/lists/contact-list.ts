import { may } from '../../../../src/app/core/session/rights.model.ts';
import { type Call, demand } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Server } from '../../../platform/server.ts';
import { labelFilter, labelTest } from '../../labels/label-filter.service.ts';
import { systemLabels } from '../../labels/system-labels.service.ts';
import { foldedNames, personTest } from '../../records/names.service.ts';
import { ownContacts, ownStays, stays, type Contact } from '../../records/records.service.ts';
import { contactSystemValues } from '../../records/system-values.service.ts';
import { subFilters, subFilterTest } from './contact-sub-filters.ts';
import { listedContact } from './listed.ts';
import { firstInOrder, orderFields } from './order.ts';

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
};

export function addContactList(server: Server): void {
  // Every console asks for the number of contacts with alerts. Users who may not see contacts get an empty list.
  server.post('/contacts/getContacts', 'everyone', contactList, (call) => {
    const { user, sent } = call;
    if (sent.contactAlerts && !may(user, 'contactManager')) return [];
    demand(user, 'contactManager');
    const found = ownContacts.list(call).filter(contactTest(call)).filter(subFilterTest(call, sent));
    if (sent.contactAlerts)
      return found.filter(({ alert }) => alert).map(({ id, alert }) => ({ guestMasterId: id, alert }));
    const by = sent.orderBy === 'firstName' ? 'firstName' : 'lastName';
    const inOrder = firstInOrder(found, found.length, (contact) => foldedNames(contact)[by], sent.descending);
    return inOrder.map((contact) => listedContact(call.store, contact));
  });
}

function contactTest(call: Call<typeof contactList>): (contact: Contact) => boolean {
  const { store, sent } = call;
  const {
    contactActiveStatus: active,
    contactStatus: statuses,
    contactType: types,
    contactId: chosen,
    messageChanneId: channels,
  } = sent;
  const tests: ((contact: Contact) => boolean)[] = [];
  if (active !== null) tests.push(({ activeStatus }) => activeStatus === active);
  if (statuses.size) tests.push(({ statusId }) => statuses.has(statusId));
  if (types.size) tests.push((contact) => contact.contactTypes.some((id) => types.has(id)));
  if (chosen.size) tests.push(({ id }) => chosen.has(id));
  if (channels.size) tests.push(({ defaultNotificationTypeId }) => channels.has(defaultNotificationTypeId ?? 0));
  if (sent.companyId) tests.push(({ companyId }) => companyId === sent.companyId);
  const sought = personTest(sent.contactName);
  if (sought) tests.push(sought);
  const labelled = labelTest(sent.labels);
  if (labelled) {
    const system = systemLabels.filter(({ tagId }) => sent.labels.some((row) => row.tagId === tagId));
    const staysOf = ({ id }: Contact) =>
      stays(store)
        .by('contactId', id)
        .filter((stay) => ownStays.find(call, stay.id));
    tests.push((contact) =>
      labelled(
        system.length
          ? [...contact.labels, ...contactSystemValues(store, contact, staysOf(contact), system)]
          : contact.labels,
      ),
    );
  }
  return (contact) => tests.every((test) => test(contact));
}
