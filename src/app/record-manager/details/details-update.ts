import { type RecordData, RecordDataType, type RecordKey, type RecordUpdate } from '../../records/open-record.model';
import { labelValue, type RecordLabelValue } from '../../records/record-form/label-entries';
import { formValues, type RecordValues, sentValues } from '../../records/record-form/record-form';
import { noonOf } from '../../shared/dates/day-texts';
import { dayText, nights, today } from '../../shared/dates/days';
import { changes } from '../../shared/forms/sent-values';

export interface EditedDetails {
  record: RecordKey;
  /** The record's fields, as the server has sent them. */
  data: RecordData;
  values: RecordValues;
  labels: RecordLabelValue[];
  /** The labels that the form offers. If one of them has no value, the user has cleared it. */
  availableTagIds: number[];
}

/** Builds the request that saves the details. It contains all fields of the record, with the user's changes applied. */
export function detailsUpdate({ record, data, values, labels, availableTagIds }: EditedDetails): RecordUpdate {
  // The server requires a period. For a contact it is today.
  const arrival = (record.stayId && values.SessionStartDate) || today();
  const departure = (record.stayId && values.SessionEndDate) || today();
  const edited = changes(sentValues(values), sentValues(formValues(data)));
  return {
    ...data,
    ...edited,
    // The record holds a date of birth as noon of that day.
    ...(edited.dateOfBirth && { dateOfBirth: noonOf(edited.dateOfBirth) }),
    customerTabletId: values.customerTabletid ?? undefined,
    originalCustomerTabletId: data.customerTabletid,
    datatype: RecordDataType.general,
    title: 0,
    arrivalDate: dayText(arrival),
    departureDate: dayText(departure),
    lengthOfStay: nights(arrival, departure),
    guestId: record.stayId,
    guestMasterId: record.contactId,
    labels: labels.map((label) => ({
      tag: { tagId: label.tagId, tagInstance: label.isguestinstance, tagValueTypeId: label.tagValueTypeId },
      guestList: [
        {
          guestmasterId: data.GuestMasterId ?? data.guestMasterId,
          guestId: data.customerGuestInstanceId,
          value: labelValue(label),
        },
      ],
    })),
    availableTagIds,
    additionalFieldValues: null,
  };
}
