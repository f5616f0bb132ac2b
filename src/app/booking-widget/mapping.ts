import { type LabelFilter, type LabelFilterRow, plainRows } from '../label-filter/label-filter.model';
import type { BookingWidgetOption, IconItem } from './booking-widget.model';

const isList = ({ optionType }: BookingWidgetOption) =>
  optionType === 'labellist' || optionType === 'iconlist' || optionType === 'frequency';

/** What the form holds of an entry. A filter may come as JSON text. */
export function heldValue(entry: BookingWidgetOption): unknown {
  const { optionType, value, values } = entry;
  if (isList(entry)) return values ?? [];
  if (optionType !== 'labelfilter') return Number(value) || null;
  return plainRows(((typeof value === 'string' && value ? JSON.parse(value) : value) as LabelFilter | null)?.labels);
}

export function withHeld(entry: BookingWidgetOption, held: unknown): BookingWidgetOption {
  if (isList(entry)) return { ...entry, values: held as BookingWidgetOption['values'] };
  return {
    ...entry,
    value: entry.optionType === 'labelfilter' ? { labels: held as LabelFilterRow[] } : (held as number),
  };
}

/** The mapping as it is sent: one element for each item of an entry. */
export const flatMapping = (entries: BookingWidgetOption[]): (object | null)[] =>
  entries.flatMap((entry): (object | null)[] => {
    if (!entry.values) {
      return [entry.optionType === 'labelfilter' ? { ...entry, value: JSON.stringify(entry.value) } : entry];
    }
    return entry.values.map((item) => {
      if (!item) return null;
      return { ...entry, ...((item as IconItem).value ? (item as IconItem) : { value: item }), values: null };
    });
  });
