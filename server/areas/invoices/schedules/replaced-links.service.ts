import { inField, type Link } from '../../../platform/dependents.ts';
import type { Collection, Stored } from '../../../platform/store.ts';

/** A template on a schedule, for charges or for expenses. */
export interface Replacing extends Stored {
  /** The ids of the removed links whose charges it counts as its own. */
  replaces: number[];
}

/** A charge or an expense. It has a `linkId` if a schedule made it: the id of that link. */
interface ChargeOrExpense {
  linkId?: number;
}

/** Whether this link made a charge, or a removed link that it replaces. */
export const isOwn = ({ id, replaces }: Replacing, { linkId }: ChargeOrExpense): boolean =>
  linkId !== undefined && (linkId === id || replaces.includes(linkId));

/**
 * The ids of the removed links that a new link replaces. `alike` are the charges or expenses from the same template for the
 * same record: they still name the links that made them.
 */
export const removedLinks = <T extends Replacing>(
  links: Collection<T>,
  alike: readonly ChargeOrExpense[],
): number[] => [...new Set(alike.flatMap(({ linkId }) => (linkId && !links.get(linkId) ? linkId : [])))];

/** Removes a link. Its `successors` replace it: links of the same template and record that have made nothing yet. */
export function removeLink<T extends Replacing>(links: Collection<T>, link: T, successors: readonly T[]): void {
  links.remove(link.id);
  for (const successor of successors) replace(links, link, successor);
}

function replace<T extends Replacing>(links: Collection<T>, former: T, present: T): void {
  const replaces = [...new Set([...present.replaces, former.id, ...former.replaces])];
  links.update(present.id, { replaces } as Partial<T>);
}

/** A field that holds the id of a record. Where a merge brings the same schedule together twice, one goes on for both. */
export const oncePerSchedule = <T extends Replacing>(
  field: keyof T,
  isSame: (one: T, other: T) => boolean,
): Link<T> => ({
  ...inField(field),
  absorb(links, moved, to) {
    const standing = links.by(field, to as T[keyof T]).find((other) => isSame(other, { ...moved, [field]: to }));
    if (!standing) return false;
    links.remove(moved.id);
    replace(links, moved, standing);
    return true;
  },
});
