import { ModuleId } from '../../labels/label.model';
import { utcMidnight } from '../../shared/dates/days';
import { changes } from '../../shared/forms/sent-values';
import type { RecordData } from '../open-record.model';
import { labelValue, type RecordLabelValue } from '../record-form/label-entries';
import { type RecordValues, sentValues } from '../record-form/record-form';

/** What creating a record sends: the fields that hold a value, over those of the stay that it is a copy of. */
export function newRecord(
  values: RecordValues,
  copied: RecordData,
  labels: RecordLabelValue[],
): Record<string, unknown> {
  const dateOfBirth = values.dateOfBirth && utcMidnight(values.dateOfBirth);
  return {
    ...copied,
    ...changes({ ...sentValues(values), dateOfBirth }, copied),
    ...(copied.customerGuestInstanceId && {
      customerguestinstanceId: null,
      customerGuestInstanceId: null,
      guestMasterId: copied.GuestMasterId,
    }),
    labels: labels.map((label) => ({
      isguestinstance: label.isguestinstance,
      moduleId: ModuleId.stay,
      tagId: label.tagId,
      tagValueTypeId: label.tagValueTypeId,
      tagvalue: labelValue(label),
    })),
  };
}
