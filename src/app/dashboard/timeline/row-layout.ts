import { scaled } from '../../shared/page/text-scale';
import type { DashboardItem, DashboardRow } from '../dashboard.model';
import type { ConfigurationLookup } from '../options';
import { type Axis, midnightOf, sectionsOf, type Span, spanOf } from './geometry';
import { marksOf } from './marks';

/**
 * The heights in pixels, which must match the styles. The height of a row is calculated from its data, so that the list knows
 * it without drawing the row.
 */
const heights = {
  bar: scaled(30),
  marks: scaled(22),
  unit: scaled(44),
  foldedUnit: scaled(27),
  labelLine: scaled(36),
  narrowLabel: scaled(16),
};
/** The space in pixels above the first bar, above the icons of an empty unit, above a collapsed row, and below the last bar. */
const gaps = { bar: scaled(8), marks: scaled(12), folded: scaled(3), below: scaled(6) };
export const labelsInALine = 2;

export interface Look {
  axis: Axis;
  shown: ConfigurationLookup;
  condensed: boolean;
  narrow: boolean;
}

export interface PlacedItem {
  item: DashboardItem;
  top: number;
}

export interface RowLayout {
  row: DashboardRow;
  height: number;
  /** Whether the row is expanded. In a collapsed row, all items share one line. */
  full: boolean;
  items: PlacedItem[];
}

interface Bar extends Span {
  item: DashboardItem;
}

/** Stays come first, so that the first line of a row shows who is there. */
const rank = ({ item }: Bar) => (item.type === 'guest-stay' ? 0 : 1);

function barsOf({ items }: DashboardRow, { start, minutes }: Axis): Bar[] {
  const bars: Bar[] = [];
  for (const item of items) {
    const span = item.display === 'range' && item.type !== 'room' ? spanOf(sectionsOf(item)) : undefined;
    if (span && span.to > start && span.from < start + minutes) bars.push({ item, from: span.from, to: span.to });
  }
  return bars.sort((a, b) => rank(a) - rank(b) || a.from - b.from);
}

/** Distributes the bars over lines. Bars that overlap in time get different lines. */
function lanesOf(bars: Bar[]): Bar[][] {
  const lanes: Bar[][] = [];
  for (const bar of bars) {
    const free = lanes.find((lane) => lane.every(({ from, to }) => to <= bar.from || from >= bar.to));
    if (free) free.push(bar);
    else lanes.push([bar]);
  }
  return lanes;
}

export function layOut(row: DashboardRow, { axis, shown, condensed, narrow }: Look, isOpen = false): RowLayout {
  const bars = barsOf(row, axis);
  const hasMarks = (item: DashboardItem) => marksOf(item, axis, shown).length > 0;
  const strips = row.items.filter((item) => item.type === 'room' && hasMarks(item));
  if (condensed && !isOpen) {
    // Stays are drawn last, so that they cover the other bars.
    const inOneLine = [...bars.toSorted((a, b) => rank(b) - rank(a)).map(({ item }) => item), ...strips];
    return {
      row,
      height: heights.foldedUnit,
      full: false,
      items: inOneLine.map((item) => ({ item, top: gaps.folded })),
    };
  }

  const items: PlacedItem[] = [];
  let top = gaps.bar;
  for (const lane of lanesOf(bars)) {
    for (const { item } of lane) items.push({ item, top });
    top += heights.bar + (lane.some(({ item }) => hasMarks(item)) ? heights.marks : 0);
  }
  for (const item of strips) {
    items.push({ item, top: items.length ? top : gaps.marks });
    top += heights.marks;
  }
  const labels = condensed ? 0 : (row.roomLabels?.length ?? 0);
  const ofUnit = narrow
    ? heights.unit + gaps.below + labels * heights.narrowLabel
    : Math.max(heights.unit, gaps.bar + Math.ceil(labels / labelsInALine) * heights.labelLine);
  return { row, height: Math.max(ofUnit, top + gaps.below), full: true, items };
}

/** The time in which a unit is available. The last day is exclusive. */
export function availabilityOf({ availabilityStart, availabilityEnd }: DashboardRow): Span {
  const [from, to] = [midnightOf(availabilityStart?.[0]?.value), midnightOf(availabilityEnd?.[0]?.value)];
  return { from: Number.isNaN(from) ? -Infinity : from, to: Number.isNaN(to) ? Infinity : to };
}

/**
 * The number of free units in each night. Undefined if the server hasn't sent any free nights. It may omit an empty list, so a
 * missing list counts as "not free". `optionRooms` are rooms for options only, which don't count.
 */
export function freeUnits(rows: readonly DashboardRow[], nights: number, optionRooms: ReadonlySet<number>) {
  const units = rows.filter((row) => !row.withoutRoom && !optionRooms.has(row.customerTabletid));
  if (!units.some(({ freeNights }) => freeNights)) return undefined;
  const free = Array<number>(nights).fill(0);
  for (const night of units.flatMap(({ freeNights }) => freeNights ?? [])) free[night]! += 1;
  return free;
}
