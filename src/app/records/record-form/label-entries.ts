import { type LabelValue, LabelValueType } from '../../labels/label.model';
import { localNoon, pickedDay } from '../../shared/dates/days';

/** A label value, from the value editor or from the record. */
export type RecordLabelValue = LabelValue & { tagValueTypeId?: number; isguestinstance?: unknown };

/**
 * The value of a label, from whichever field its type uses. A number can be 0. An unchecked yes/no and an empty text count as
 * no value.
 */
export function labelValue(label: RecordLabelValue): unknown {
  if (label.tagValueTypeId === LabelValueType.number && label.valueint === 0) return 0;
  const day = pickedDay(label.valuedate);
  return (
    label.valuebool ||
    label.valuestring ||
    label.valueint ||
    label.valuelist ||
    (day && localNoon(day)) ||
    label.valueuser ||
    label.valuecontact ||
    label.valuecompany ||
    null
  );
}
