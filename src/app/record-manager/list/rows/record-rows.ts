import type { ContactRecord, StayRecord } from '../../../records/record.model';
import type { ChildStays } from '../../../records/lists/expanded-stays';
import { scaled } from '../../../shared/page/text-scale';
import { shownTags } from './record-marks';

/** "wide" has a column for each detail. "medium" has fewer columns and three lines in each row. "card" is for phones. */
export type RowLayout = 'wide' | 'medium' | 'card';

export interface RecordRow {
  record: StayRecord | ContactRecord;
  /** Whether the row is a child stay, which is listed below its master stay. */
  child: boolean;
  /** Whether the card is expanded. */
  open: boolean;
  height: number;
}

export interface RowSettings {
  layout: RowLayout;
  /** Whether the screen is a phone with large text. Then cards have more and shorter lines. */
  slim: boolean;
  showLabels: boolean;
  /** How many more lines an expanded card has than a collapsed one. */
  moreLines(stay: StayRecord): number;
  isOpen(record: StayRecord): boolean;
  childrenOf(stay: StayRecord): ChildStays | undefined;
}

/** The heights in pixels, including the border below the row. They must match the rows' styles. */
const rowHeights = {
  stay: { wide: scaled(57), medium: scaled(75), card: scaled(81), slim: scaled(122) },
  contact: { wide: scaled(45), medium: scaled(45), card: scaled(61), slim: scaled(124) },
  labels: scaled(24),
  line: scaled(24),
  actions: scaled(48),
};

/** A screen of 1,366 pixels has the wide layout, also beside the drawer and with a scrollbar. */
export const layoutFor = (width: number): RowLayout =>
  width >= scaled(1050) ? 'wide' : width >= scaled(680) ? 'medium' : 'card';

export const isStay = (record: StayRecord | ContactRecord): record is StayRecord => 'customerguestinstanceId' in record;

const heightOf = ({ layout, slim }: Pick<RowSettings, 'layout' | 'slim'>) =>
  layout === 'card' && slim ? 'slim' : layout;

/** Converts the records into the rows of the list. Expanded child stays get rows of their own. */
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
