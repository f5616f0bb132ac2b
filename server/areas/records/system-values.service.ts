import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { birthdayIn } from '../../platform/days.ts';
import type { Store } from '../../platform/store.ts';
import { hasBalanceDue } from '../invoices/invoices.service.ts';
import { systemLabel } from '../labels/system-labels.service.ts';
import { contactOf, contacts, stays, type Contact, type Stay } from './records.service.ts';

/** For each system label, whether it applies to a stay. */
const answers: Record<number, (store: Store, stay: Stay, contact: Contact) => boolean> = {
  [systemLabel.returningGuest]: (store, stay, { id }) =>
    stays(store)
      .by('contactId', id)
      .some(({ departure, statusFlag }) => statusFlag === StayStatus.checkedOut && departure <= stay.arrival),
  [systemLabel.birthday]: (_store, stay, { dateOfBirth }) => birthdayDuring(stay, dateOfBirth) !== undefined,
  [systemLabel.balanceDue]: hasBalanceDue,
  [systemLabel.noCard]: (store, { payeeId }, contact) =>
    hasNoCard((payeeId && contacts(store).get(payeeId)) || contact),
};

const hasNoCard = (payee: Contact) =>
  !payee.cctype && !payee.stripeCustomer && !payee.worldNetStoreCardRef && !payee.stripeBankAccount;

/** Returns those of the given system labels that apply to the stay. */
export function systemValues(
  store: Store,
  stay: Stay,
  contact: Contact,
  labels: readonly { tagId: number }[],
): LabelValue[] {
  return labels
    .filter(({ tagId }) => answers[tagId]?.(store, stay, contact))
    .map(({ tagId }) => ({ tagId, valuebool: 1 }));
}

/** All label values that a filter compares for a stay: its own, its guest's and the system labels in the filter. */
export function stayValues(store: Store, stay: Stay, asked: readonly { tagId: number }[]): LabelValue[] {
  const contact = contactOf(store, stay);
  return [...stay.labels, ...contact.labels, ...systemValues(store, stay, contact, asked)];
}

/**
 * The system labels that apply to a contact. "No card" is about the contact; all others apply if they do for one of the stays.
 */
export function contactSystemValues(
  store: Store,
  contact: Contact,
  theirs: Stay[],
  labels: { tagId: number }[],
): LabelValue[] {
  return labels
    .filter(({ tagId }) =>
      tagId === systemLabel.noCard ? hasNoCard(contact) : theirs.some((stay) => answers[tagId]?.(store, stay, contact)),
    )
    .map(({ tagId }) => ({ tagId, valuebool: 1 }));
}

/** The guest's birthday if it falls into the stay. */
export function birthdayDuring(
  { arrival, departure }: Stay,
  dateOfBirth: string | null | undefined,
): string | undefined {
  if (!dateOfBirth) return undefined;
  for (let year = Number(arrival.slice(0, 4)); year <= Number(departure.slice(0, 4)); year++) {
    const birthday = birthdayIn(year, dateOfBirth);
    if (birthday >= arrival && birthday <= departure) return birthday;
  }
  return undefined;
}
