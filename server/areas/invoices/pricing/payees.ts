import type { PayeeOption } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { Call } from '../../../platform/endpoint.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { ratePayors } from '../../rates/stay-rates.service.ts';
import { contacts, linkableContacts, linkableStays, type Stay, stays } from '../../records/records.service.ts';
import { invoiceItems, itemsOfStay, shares, type StoredItem } from '../invoices.service.ts';
import { scheduleLinks } from '../schedules/schedules.service.ts';
import { itemTemplates } from '../setup/setup.service.ts';
import { labelOn } from './from-template.ts';
import { termsOf } from './terms.service.ts';

// Who may pay a charge, and which stays it may name.

/** The stays that are assigned to the items of this stay, which pays for them. */
export const assignedOn = (store: Store, stayId: number | null | undefined): (number | null)[] =>
  stayId
    ? [...invoiceItems(store).by('stayId', stayId), ...scheduleLinks(store).by('stayId', stayId)].map(
        ({ assignedguestinstanceId }) => assignedguestinstanceId,
      )
    : [];

/** Whether the user can access a record that pays for this stay. */
export const isPaidByOwn = (call: Asker, { id }: Stay): boolean =>
  [
    ...invoiceItems(call.store).by('assignedguestinstanceId', id),
    ...scheduleLinks(call.store).by('assignedguestinstanceId', id),
  ].some(({ stayId, contactId }) => linkableStays.find(call, stayId) ?? linkableContacts.find(call, contactId));

/** The payees who can be chosen: the payors of this rate type, present payees of the stay, its default payee, and its guest. */
export function payeesOf(store: Store, stay: Stay, ratetypeId: number): (number | null)[] {
  const paying = itemsOfStay(store, stay.id)
    .filter((item) => item.ratetypeId === ratetypeId)
    .flatMap((item) => shares(store).by('invoiceitemId', item.id));
  return [
    ...ratePayors(store, stay, ratetypeId),
    ...paying.map(({ payeeId }) => payeeId),
    stay.payeeId,
    stay.contactId,
  ];
}

export function financialPayees(asker: Asker, stay: Stay, ratetypeId: number): PayeeOption[] {
  return [...new Set(payeesOf(asker.store, stay, ratetypeId))]
    .flatMap((id) => linkableContacts.find(asker, id) ?? [])
    .map(({ id, firstName, lastName }) => ({ payeeId: id, firstName, lastName }));
}

type Named = Pick<StoredItem, 'stayId' | 'contactId' | 'assignedguestinstanceId' | 'ratetypeId'> &
  Partial<Pick<StoredItem, 'invoiceitemtemplateId'>>;
type Paid = { payeeId: number | null } | undefined;

/**
 * Checks whether a company user may name these payees and stays. Records from outside the company are allowed if the item, the
 * stay, its rates and schedules or the template already name them.
 */
export function checkNamed(call: Call, item: Named, paid: Paid[], stored: Paid[] = []): void {
  const { store } = call;
  linkableStays.checkChoice(call, item.assignedguestinstanceId, ...assignedOn(store, item.stayId));
  const stay = stays(store).get(item.stayId ?? 0);
  const template = itemTemplates(store).get(item.invoiceitemtemplateId ?? 0);
  const person = contacts(store).get(stay?.contactId ?? item.contactId ?? 0);
  const known = [
    ...stored.map((payer) => payer?.payeeId),
    ...(stay ? payeesOf(store, stay, item.ratetypeId) : []),
    termsOf(store, item)?.payeeId,
    // Without a record, any template would give access to the payee that it names.
    (item.stayId ?? item.contactId ?? item.assignedguestinstanceId) && template?.fixedpayeeId,
    labelOn(template?.payeelabelId, stay, person)?.valuecontact,
  ];
  for (const payer of paid) linkableContacts.checkChoice(call, payer?.payeeId, ...known);
}
