/*
 * Answers the request for the contact list, either as full rows in name order or, for the alerts
 * badge, as bare ids with their alerts. The body's filters are turned into one test by
 * `contactTest`, which is applied to the customer's contacts before either answer is built.
 */
import { idList, isOn, optionalNumber, optionalText } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import { labelTest } from '../../labels/label-filter.service.ts';
import { listedContact } from './listed.ts';
import { foldedNames, nameTest } from './names.ts';
import { firstInOrder } from './order.ts';
import { contacts, type Contact } from '../records.service.ts';

export function addContactList(server: Server): void {
  const { store } = server;
  server.post('/contacts/getContacts', 'everyone', (call) => {
    const { user, customer, body } = call;
    const onlyAlerts = isOn(body['contactAlerts']);
    if (!isOn(user.security['contactManager'])) {
      // Every console asks for the contacts badge; who may not see contacts has none.
      if (onlyAlerts) return [];
      throw new Refusal(403, 'You do not have the right to do this');
    }
    const found = contacts(store).by('customerId', customer.id).filter(contactTest(call));
    // The badge gets its contacts through the same filters, but unsorted and without the other
    // columns.
    if (onlyAlerts) return found.filter(({ alert }) => alert).map(({ id, alert }) => ({ guestMasterId: id, alert }));
    const by = body['orderBy'] === 'firstName' ? 'firstName' : 'lastName';
    // The limit is the full length, so nothing is cut off. The key for `lastName` also contains
    // the first name, which puts two people called Smith in order of their first names.
    const inOrder = firstInOrder(
      found,
      found.length,
      (contact) => foldedNames(contact)[by],
      body['orderType'] === 'DESC',
    );
    return inOrder.map((contact) => listedContact(store, contact));
  });
}

/**
 * Reads the filters once, before any contact is looked at. An empty filter adds no test, and
 * without tests every contact passes.
 */
function contactTest({ body }: RequestCall): (contact: Contact) => boolean {
  const ids = (name: string) => new Set(idList(body[name], name));
  const tests: ((contact: Contact) => boolean)[] = [];
  const active = optionalNumber(body['contactActiveStatus'], 'contactActiveStatus');
  // Compared with undefined because 0 is a status to filter by, unlike the company below, where 0
  // means no filter.
  if (active !== undefined) tests.push(({ activeStatus }) => activeStatus === active);
  const statuses = ids('contactStatus');
  if (statuses.size) tests.push(({ statusId }) => statuses.has(statusId));
  const types = ids('contactType');
  if (types.size) tests.push(({ contactTypes }) => contactTypes.some((id) => types.has(id)));
  const chosen = ids('contactId');
  if (chosen.size) tests.push(({ id }) => chosen.has(id));
  const channels = ids('messageChanneId');
  // A contact without a channel counts as channel 0, so sending 0 finds those contacts.
  if (channels.size) tests.push(({ defaultNotificationTypeId }) => channels.has(defaultNotificationTypeId ?? 0));
  const company = optionalNumber(body['companyId'], 'companyId');
  if (company) tests.push(({ companyId }) => companyId === company);
  const named = nameTest(optionalText(body['contactName'], 'contactName'));
  if (named) tests.push(named);
  const labelled = labelTest(body['labels']);
  if (labelled) tests.push(({ labels }) => labelled(labels));
  return (contact) => tests.every((test) => test(contact));
}
