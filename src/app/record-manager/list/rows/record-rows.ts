import type { ContactRecord, StayRecord } from '../../../records/record.model';
import type { ChildStays } from '../../../records/records.service';
import { shownTags } from './record-marks';

/** Columns, fewer columns with three lines, or a card. */
export type RowLayout = 'wide' | 'medium' | 'card';

export interface RecordRow {
  record: StayRecord | ContactRecord;
  /** A child stay, shown below its master. */
  child: boolean;
  /** A card that shows all it has. */
  open: boolean;
  height: number;
}

export interface RowSettings {
  layout: RowLayout;
  showLabels: boolean;
  /** How many lines an open card has more than a closed one. */
  moreLines(stay: StayRecord): number;
  isOpen(record: StayRecord): boolean;
  childrenOf(stay: StayRecord): ChildStays | undefined;
}

/** In pixels, as `record-card.scss` and `record-columns.scss` draw them; a row's line below it is part of it. */
const rowHeights = {
  stay: { wide: 57, medium: 75, card: 81 },
  contact: { wide: 45, medium: 45, card: 61 },
  labels: 24,
  line: 24,
  actions: 48,
};

export const layoutFor = (width: number): RowLayout => (width >= 1080 ? 'wide' : width >= 680 ? 'medium' : 'card');

export const isStay = (record: StayRecord | ContactRecord): record is StayRecord => 'customerguestinstanceId' in record;

/** The list as it is scrolled: child stays that are shown are rows of their own. */
export function recordRows(records: readonly (StayRecord | ContactRecord)[], settings: RowSettings): RecordRow[] {
  return records.flatMap((record) => {
    if (!isStay(record)) return { record, child: false, open: false, height: rowHeights.contact[settings.layout] };
    const children = settings.childrenOf(record);
    const shown = children?.shown ? children.stays : [];
    return [stayRow(record, false, settings), ...shown.map((stay) => stayRow(stay, true, settings))];
  });
}

function stayRow(
  record: StayRecord,
  child: boolean,
  { layout, showLabels, moreLines, isOpen }: RowSettings,
): RecordRow {
  const open = layout === 'card' && isOpen(record);
  const labels = showLabels && shownTags(record).length ? rowHeights.labels : 0;
  const more = open ? moreLines(record) * rowHeights.line + rowHeights.actions : 0;
  return { record, child, open, height: rowHeights.stay[layout] + labels + more };
}
