import { arranged } from '../../src/app/shared/lists/order.model.ts';
import type { Collection, Stored } from './store.ts';

/** A record of a list whose order the users make. */
interface Positioned extends Stored {
  position: number;
}

export const inOrder = <T extends Positioned>(records: readonly T[]): T[] =>
  records.toSorted((one, other) => one.position - other.position);

/** The position behind all of these. */
export const nextPosition = (records: readonly Positioned[]): number =>
  records.reduce((next, { position }) => Math.max(next, position + 1), 0);

/** Stores a new order of some records of a list. They share the places that they held; the others keep theirs. */
export function putInOrder<T extends Positioned>(collection: Collection<T>, all: T[], moved: T[]): void {
  for (const [position, record] of arranged(inOrder(all), moved).entries()) {
    if (record.position !== position) collection.update(record.id, { position } as Partial<T>);
  }
}
