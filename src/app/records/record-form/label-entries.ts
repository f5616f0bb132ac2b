import { type LabelValue, LabelValueType } from '../../labels/label.model';
import { localNoon, pickedDay } from '../../shared/dates/days';

/** A label value as the value editor hands it on, or as the record brings it. */
export type RecordLabelValue = LabelValue & { tagValueTypeId?: number; isguestinstance?: unknown };

/** The one value that a label holds. 0 is a number's value; a switched-off yes/no and an emptied text are none. */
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
