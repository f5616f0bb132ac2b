import { LabelValueType, type SystemLabel } from '../../../src/app/labels/label.model.ts';
import type { Store, Stored } from '../../platform/store.ts';

/** A system label that the customer has switched on, with its colour. */
interface SystemLabelLink extends Stored {
  customerId: number;
  tagId: number;
  color: string | null;
}

export const systemLabelLinks = (store: Store) => store.collection<SystemLabelLink>('systemLabelLinks');

/** The ids are so high that they never equal the id of a customer's label. */
export const systemLabel = {
  returningGuest: 1_000_001,
  birthday: 1_000_002,
  balanceDue: 1_000_003,
  noCard: 1_000_004,
} as const;

/** Yes/no labels that nobody sets. The server derives them from the record. */
export const systemLabels = [
  { tagId: systemLabel.returningGuest, tagName: 'Returning Guest', description: 'The contact has stayed before.' },
  {
    tagId: systemLabel.birthday,
    tagName: 'Birthday During Stay',
    description: 'The guest has a birthday during the stay.',
  },
  {
    tagId: systemLabel.balanceDue,
    tagName: 'Balance Due',
    description: 'The guest has not paid an invoice of the stay in full.',
  },
  {
    tagId: systemLabel.noCard,
    tagName: 'No Card on File',
    description: 'No card or bank account of the payee is stored.',
  },
].map((label) => ({ ...label, tagValueTypeId: LabelValueType.yesNo }));

export function customerSystemLabels(store: Store, customerId: number): SystemLabel[] {
  const links = systemLabelLinks(store).by('customerId', customerId);
  return systemLabels.map((label) => {
    const link = links.find(({ tagId }) => tagId === label.tagId);
    return { ...label, selected: link ? 1 : 0, color: link?.color ?? null };
  });
}
