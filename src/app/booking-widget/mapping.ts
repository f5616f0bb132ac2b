import { type LabelFilter, type LabelFilterRow, plainRows, withLabels } from '../label-filter/label-filter.model';
import { type Label, ModuleId } from '../labels/label.model';
import type { BookingWidgetOption, IconItem } from './booking-widget.model';

const isList = ({ optionType }: BookingWidgetOption) =>
  optionType === 'labellist' || optionType === 'iconlist' || optionType === 'frequency';

/** Converts a mapping entry to the form's value. The server may send a filter as JSON text. */
export function heldValue(entry: BookingWidgetOption): unknown {
  const { optionType, value, values } = entry;
  // The server may send ids as text.
  if (isList(entry)) return (values ?? []).map((chosen) => Number(chosen) || chosen);
  if (optionType !== 'labelfilter') return Number(value) || null;
  return plainRows(((typeof value === 'string' && value ? JSON.parse(value) : value) as LabelFilter | null)?.labels);
}

export function withHeld(entry: BookingWidgetOption, held: unknown, roomLabels: readonly Label[]): BookingWidgetOption {
  if (isList(entry)) {
    const values = held as NonNullable<BookingWidgetOption['values']>;
    return entry.values || values.length ? { ...entry, values } : entry;
  }
  if (entry.optionType !== 'labelfilter') return { ...entry, value: held as number };
  return { ...entry, value: { labels: withLabels(held as LabelFilterRow[], roomLabels, ModuleId.room) } };
}

/** The mapping as a save request sends it: each item of an entry becomes an element of the list. */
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
