import { randomBytes } from 'node:crypto';

import { dayPlus, todayOf } from '../../platform/days.ts';
import { foreignKey, inList } from '../../platform/dependents.ts';
import type { OwnedRecord } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';

/** A link for storing a card. Anybody who has the code can store a card for one of these contacts, but nothing else. */
export interface CardLink extends OwnedRecord {
  shortCode: string;
  contactIds: number[];
  /** "YYYY-MM-DD" */
  validUntil: string;
}

export const cardLinks = (store: Store) => store.collection<CardLink>('cardLinks');
foreignKey('contact', cardLinks, inList('contactIds'), 'set null');

const validDays = 30;

/** The link for these contacts. All messages and previews of one day use the same one. */
export function cardLinkFor(store: Store, customerId: number, contactIds: number[]): CardLink {
  const validUntil = dayPlus(todayOf(store, customerId), { days: validDays });
  const made = cardLinks(store)
    .by('validUntil', validUntil)
    .find((link) => link.customerId === customerId && link.contactIds.join() === contactIds.join());
  const shortCode = randomBytes(12).toString('hex');
  return made ?? cardLinks(store).insert({ customerId, contactIds, validUntil, shortCode });
}

export function getCardLink(store: Store, shortCode: string): CardLink {
  const [link] = cardLinks(store).by('shortCode', shortCode);
  if (!link || link.validUntil < todayOf(store, link.customerId)) throw new Refusal(404, 'This link is not valid');
  return link;
}
