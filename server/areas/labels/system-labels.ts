/*
 * Joins the fixed list of system labels with the links that a customer has stored. Only
 * switched-on labels have a link, so the list itself is the same for all customers.
 */
import type { SystemLabel } from '../../../src/app/labels/label.model.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** A system label that a customer switched on. */
interface SystemLabelLink extends Stored {
  customerId: number;
  /**
   * Holds an id from the list below, such as 1,000,003 for "Balance Due", the third entry.
   */
  tagId: number;
  color: string | null;
}

export const systemLabelLinks = (store: Store) => store.collection<SystemLabelLink>('systemLabelLinks');

/** Their ids lie far above those of the customers' own labels. */
const systemLabels = [
  ['Returning Guest', 'The contact has stayed before.'],
  ['Birthday During Stay', 'The date of birth falls into the stay.'],
  ['Balance Due', 'An invoice of the stay is not paid in full.'],
  ['No Card on File', 'The payee has no means of payment yet.'],
].map(([tagName, description], index) => ({ tagId: 1_000_001 + index, tagName: tagName!, description: description! }));

/**
 * Returns every system label in its fixed order. Without a link, `selected` is 0 and the colour is
 * null.
 */
export function customerSystemLabels(store: Store, customerId: number): SystemLabel[] {
  const links = systemLabelLinks(store).by('customerId', customerId);
  return systemLabels.map((label) => {
    const link = links.find(({ tagId }) => tagId === label.tagId);
    return { ...label, selected: link ? 1 : 0, color: link?.color ?? null };
  });
}
