/*
 * Puts a stored label value into words. `valueNames` looks up the records that the value points
 * to, and `valueText` picks the first text it finds among the value's own text, those names and
 * the number.
 */
import { LabelValueType as type, type LabelValue } from '../../../src/app/labels/label.model.ts';
import type { RecordTag } from '../../../src/app/records/record.model.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { fullName } from '../core/employee.service.ts';
import { contacts, personName } from '../records/records.service.ts';
import { listValues } from './labels.service.ts';

type Names = Pick<RecordTag, 'valuename' | 'userName' | 'contactName' | 'companyname'>;

/** The names of what a label value points to. */
export function valueNames(store: Store, { valuelist, valueuser, valuecontact, valuecompany }: LabelValue): Names {
  // An id whose record no longer exists gives null, like a missing id.
  const contact = valuecontact ? contacts(store).get(valuecontact) : undefined;
  return {
    valuename: valuelist ? (listValues(store).get(valuelist)?.valuename ?? null) : null,
    userName: fullName(store, valueuser) || null,
    contactName: contact ? personName(contact) : null,
    companyname: valuecompany ? (companies(store).get(valuecompany)?.companyname ?? null) : null,
  };
}

/** A label value in words; null where there is none. */
export function valueText(store: Store, value: LabelValue | undefined, valueType: number): string | null {
  if (!value) return null;
  // A switch that is off has no text, just like a missing value.
  if (valueType === type.yesNo) return value.valuebool ? 'Yes' : null;
  if (valueType === type.date) return value.valuedate?.slice(0, 10) ?? null;
  const { valuename, userName, contactName, companyname } = valueNames(store, value);
  // The number comes last and is compared with null, so that 0 appears as "0" and isn't dropped
  // like an empty text.
  const number = value.valueint ?? null;
  return value.valuestring || valuename || userName || contactName || companyname || (number === null ? null : String(number));
}
