import { inField, type Link } from '../../../platform/dependents.ts';
import type { Collection, Stored } from '../../../platform/store.ts';

/** A template on a schedule, for charges or for expenses. */
export interface Replacing extends Stored {
  /** The ids of the removed links whose charges it counts as its own. */
  replaces: number[];
}

/** What a schedule made names the link by which it did so. */
export interface Made {
  linkId?: number;
}

export const isOwn = ({ id, replaces }: Replacing, { linkId }: Made): boolean =>
  linkId !== undefined && (linkId === id || replaces.includes(linkId));

/** What a new link replaces: the links that are no longer there. `alike` was made from its template for the same record. */
export const removedLinks = <T extends Replacing>(links: Collection<T>, alike: readonly Made[]): number[] => [
  ...new Set(alike.flatMap(({ linkId }) => (linkId && !links.get(linkId) ? linkId : []))),
];

/** Removes a link. Those of its template for the same record that have made nothing yet take its place. */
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
