import { keyOf, ordered, type UsedField } from './data-set';
import type { SheetCell } from './sheet';

/**
 * A group of records that have the same members in the first fields of an axis. In the order of the axis, these records follow
 * each other, `from` inclusive, `to` exclusive.
 */
export interface Group {
  parent?: Group;
  /** The number of fields by which the records are grouped. 0 for the group of all records. */
  depth: number;
  /** The code of the group's member in the last of these fields. */
  code: number;
  from: number;
  to: number;
}

/** The rows or the columns of a pivot table. Groups are only created when they are needed. */
export class Axis {
  readonly #fields: UsedField[];
  readonly #order: Int32Array;
  /** The position of each record in this order. */
  readonly #places: Int32Array;
  readonly #startFolded: boolean;
  readonly #otherWay: Map<string, string[]>;

  readonly all: Group;

  constructor(records: Int32Array, count: number, fields: UsedField[], startFolded: boolean, otherWay: string[][]) {
    this.#fields = fields;
    this.#order = ordered(records, fields);
    this.#places = placesIn(this.#order, count);
    this.#startFolded = startFolded;
    this.#otherWay = new Map(otherWay.map((path) => [JSON.stringify(path), path]));
    this.all = { depth: 0, code: 0, from: 0, to: records.length };
  }

  get depth(): number {
    return this.#fields.length;
  }

  children(parent: Group): Group[] {
    const codes = this.#fields[parent.depth]?.field.codes;
    if (!codes) return [];
    const order = this.#order;
    const groups: Group[] = [];
    for (let from = parent.from, to = from; from < parent.to; from = to) {
      const code = codes[order[from]!]!;
      while (to < parent.to && codes[order[to]!] === code) to++;
      groups.push({ parent, depth: parent.depth + 1, code, from, to });
    }
    return groups;
  }

  member({ depth, code }: Group): SheetCell {
    const { field } = this.#fields[depth - 1]!;
    return { text: field.heading(code), value: field.value(code) };
  }

  /** The keys of the group's members, outermost first. */
  path({ parent, depth, code }: Group): string[] {
    return parent ? [...this.path(parent), keyOf(this.#fields[depth - 1]!.field.members[code])] : [];
  }

  find(path: string[]): Group | undefined {
    const below = (parent: Group | undefined, key: string) =>
      parent && this.children(parent).find((group) => this.path(group).at(-1) === key);
    return path.reduce(below, this.all);
  }

  canFold({ depth }: Group): boolean {
    return depth > 0 && depth < this.depth;
  }

  isOpen(group: Group): boolean {
    if (!this.canFold(group)) return group.depth < this.depth;
    return this.#startFolded === (this.#otherWay.size > 0 && this.#otherWay.has(JSON.stringify(this.path(group))));
  }

  /** The exceptions to `#startFolded`, after this group was collapsed or expanded. */
  toggled(group: Group): string[][] {
    const [paths, path] = [new Map(this.#otherWay), this.path(group)];
    if (!paths.delete(JSON.stringify(path))) paths.set(JSON.stringify(path), path);
    return [...paths.values()];
  }

  /**
   * The records of a cell. They belong to a group of this axis and to one of the other axis. The smaller group is searched, for
   * speed.
   */
  crossing(group: Group, axis: Axis, other: Group): ArrayLike<number> {
    if (group.to - group.from > other.to - other.from) return axis.crossing(other, this, group);
    if (!other.depth) return this.#order.subarray(group.from, group.to);
    const [order, places] = [this.#order, axis.#places];
    const records: number[] = [];
    for (let at = group.from; at < group.to; at++) {
      const record = order[at]!;
      const place = places[record]!;
      if (place >= other.from && place < other.to) records.push(record);
    }
    return records;
  }
}

function placesIn(order: Int32Array, count: number): Int32Array {
  const places = new Int32Array(count);
  for (let place = 0; place < order.length; place++) places[order[place]!] = place;
  return places;
}
