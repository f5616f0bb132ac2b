import { arranged } from '../../src/app/shared/lists/order.model.ts';
import type { Collection, Stored } from './store.ts';

/** A record of a list that users put in order. */
interface Positioned extends Stored {
  position: number;
}

export const inOrder = <T extends Positioned>(records: readonly T[]): T[] =>
  records.toSorted((a, b) => a.position - b.position);

/** The position for a new record at the end of the list. */
export const nextPosition = (records: readonly Positioned[]): number =>
  records.reduce((next, { position }) => Math.max(next, position + 1), 0);

/** Stores a new order for some records of a list. Only these exchange their positions; the other records keep theirs. */
export function putInOrder<T extends Positioned>(collection: Collection<T>, all: T[], moved: T[]): void {
  for (const [position, record] of arranged(inOrder(all), moved).entries()) {
    if (record.position !== position) collection.update(record.id, { position } as Partial<T>);
  }
}
