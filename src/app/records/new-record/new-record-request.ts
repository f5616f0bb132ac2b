import { ModuleId } from '../../labels/label.model';
import type { RecordData } from '../open-record.model';
import { labelValue, type RecordLabelValue } from '../record-form/label-entries';
import { type RecordValues, sentValues } from '../record-form/record-form';

/** What creating a record sends: the form's fields, over those of the stay that it is a copy of. */
export function newRecord(
  values: RecordValues,
  copied: RecordData,
  labels: RecordLabelValue[],
): Record<string, unknown> {
  return {
    ...copied,
    ...sentValues(values),
    customerguestinstanceId: null,
    customerGuestInstanceId: null,
    labels: labels.map((label) => ({
      isguestinstance: label.isguestinstance,
      moduleId: ModuleId.stay,
      tagId: label.tagId,
      tagValueTypeId: label.tagValueTypeId,
      tagvalue: labelValue(label),
    })),
  };
}
