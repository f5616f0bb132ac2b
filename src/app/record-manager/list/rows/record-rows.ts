import type { ContactRecord, StayRecord } from '../../../records/record.model';
import type { ChildStays } from '../../../records/records.service';
import { scaled } from '../../../shared/page/text-scale';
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
  /** A phone with large text: cards have more and shorter lines. */
  slim: boolean;
  showLabels: boolean;
  /** How many lines an open card has more than a closed one. */
  moreLines(stay: StayRecord): number;
  isOpen(record: StayRecord): boolean;
  childrenOf(stay: StayRecord): ChildStays | undefined;
}

/** As the styles of the rows draw them; a row's line below it is part of it. */
const rowHeights = {
  stay: { wide: scaled(57), medium: scaled(75), card: scaled(81), slim: scaled(122) },
  contact: { wide: scaled(45), medium: scaled(45), card: scaled(61), slim: scaled(124) },
  labels: scaled(24),
  line: scaled(24),
  actions: scaled(48),
};

export const layoutFor = (width: number): RowLayout =>
  width >= scaled(1080) ? 'wide' : width >= scaled(680) ? 'medium' : 'card';

export const isStay = (record: StayRecord | ContactRecord): record is StayRecord => 'customerguestinstanceId' in record;

const heightOf = ({ layout, slim }: Pick<RowSettings, 'layout' | 'slim'>) =>
  layout === 'card' && slim ? 'slim' : layout;

/** The list as it is scrolled: child stays that are shown are rows of their own. */
export function recordRows(records: readonly (StayRecord | ContactRecord)[], settings: RowSettings): RecordRow[] {
  return records.flatMap((record) => {
    if (!isStay(record)) return { record, child: false, open: false, height: rowHeights.contact[heightOf(settings)] };
    const children = settings.childrenOf(record);
    const shown = children?.shown ? children.stays : [];
    return [stayRow(record, false, settings), ...shown.map((stay) => stayRow(stay, true, settings))];
  });
}

function stayRow(
  record: StayRecord,
  child: boolean,
  { layout, slim, showLabels, moreLines, isOpen }: RowSettings,
): RecordRow {
  const open = layout === 'card' && isOpen(record);
  const labels = showLabels && shownTags(record).length ? rowHeights.labels : 0;
  const more = open ? moreLines(record) * rowHeights.line + rowHeights.actions : 0;
  return { record, child, open, height: rowHeights.stay[heightOf({ layout, slim })] + labels + more };
}
