import { LabelValueType as type, type LabelValue } from '../../../src/app/labels/label.model.ts';
import type { RecordTag } from '../../../src/app/records/record.model.ts';
import { users } from '../../platform/accounts.ts';
import {
  idList,
  isOn,
  list,
  optionalDay,
  optionalNumber,
  optionalText,
  record,
  wholeNumber,
} from '../../platform/read.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { companies } from '../companies/companies.service.ts';
import { fullName } from '../core/employee.service.ts';
import { contacts, personName } from '../records/records.service.ts';
import { labels, listValues } from './labels.service.ts';

const fields: Record<number, keyof LabelValue> = {
  [type.yesNo]: 'valuebool',
  [type.number]: 'valueint',
  [type.list]: 'valuelist',
  [type.buildingList]: 'valuelist',
  [type.date]: 'valuedate',
  [type.user]: 'valueuser',
  [type.contact]: 'valuecontact',
  [type.company]: 'valuecompany',
};

/** Where a label of this type keeps its value. */
export const valueField = (valueType: number): keyof LabelValue => fields[valueType] ?? 'valuestring';

/** A sent value of one of the customer's labels, checked; nothing when it is empty. */
export function readLabelValue(store: Store, customerId: number, tagId: number, sent: unknown): LabelValue | undefined {
  const label = labels(store).get(tagId);
  if (label?.customerId !== customerId) throw new Refusal(400, 'One of the fields does not exist any more');
  const { tagName } = label;
  const field = valueField(label.tagValueTypeId);
  if (field === 'valuebool') return isOn(sent) ? { tagId, valuebool: 1 } : undefined;
  if (field === 'valuedate' || field === 'valuestring') {
    const text = field === 'valuedate' ? optionalDay(sent, tagName) : optionalText(sent, tagName, 10_000)?.trim();
    return text ? { tagId, [field]: text } : undefined;
  }
  const number = optionalNumber(sent, tagName);
  if (field === 'valueint') return number === undefined ? undefined : { tagId, valueint: number };
  if (!number) return undefined;
  if (ownerOf(store, field, number, tagId) !== customerId) throw new Refusal(400, `"${tagName}" has no such choice`);
  return { tagId, [field]: number };
}

/** The customer to whom the record belongs that a value points to. */
function ownerOf(store: Store, field: keyof LabelValue, id: number, tagId: number): number | undefined {
  if (field === 'valueuser') return users(store).get(id)?.customerId;
  if (field === 'valuecontact') return contacts(store).get(id)?.customerId;
  if (field === 'valuecompany') return companies(store).get(id)?.customerId;
  const choice = listValues(store).get(id);
  return choice?.tagId === tagId ? choice.customerId : undefined;
}

/** The label values that a form has sent, each with its value in its own field. Empty ones are left out. */
export function readLabelValues(store: Store, customerId: number, sent: unknown): LabelValue[] {
  return list(sent, 'labels', 1000).flatMap((entry) => {
    const values = record(entry, 'labels');
    const tagId = wholeNumber(values['tagId'], 'tagId');
    const field = valueField(labels(store).get(tagId)?.tagValueTypeId ?? 0);
    return readLabelValue(store, customerId, tagId, values[field]) ?? [];
  });
}

type Names = Pick<RecordTag, 'valuename' | 'userName' | 'contactName' | 'companyname'>;

/** The names of what a label value points to. */
export function valueNames(store: Store, { valuelist, valueuser, valuecontact, valuecompany }: LabelValue): Names {
  const contact = valuecontact ? contacts(store).get(valuecontact) : undefined;
  return {
    valuename: valuelist ? (listValues(store).get(valuelist)?.valuename ?? null) : null,
    userName: fullName(store, valueuser) || null,
    contactName: contact ? personName(contact) : null,
    companyname: valuecompany ? (companies(store).get(valuecompany)?.companyname ?? null) : null,
  };
}

/** A label value in words; null where there is none. A switch that was never touched is off. */
export function valueText(store: Store, value: LabelValue | undefined, valueType: number): string | null {
  if (valueType === type.yesNo) return value?.valuebool ? 'Yes' : 'No';
  if (!value) return null;
  if (valueType === type.date) return value.valuedate?.slice(0, 10) ?? null;
  const { valuename, userName, contactName, companyname } = valueNames(store, value);
  const number = value.valueint ?? null;
  return (
    value.valuestring ||
    valuename ||
    userName ||
    contactName ||
    companyname ||
    (number === null ? null : String(number))
  );
}

/** The sent values by label: a label that was offered and came without a value stands there with none. */
export type SentLabels = ReadonlyMap<number, LabelValue | undefined>;

/** Reads the label values of a form, in the two shapes that the console sends, and which labels the form offered. */
export function readLabels(store: Store, customerId: number, entries: unknown, offered: unknown): SentLabels {
  const known = idList(offered, 'availableTagIds').filter((id) => labels(store).get(id)?.customerId === customerId);
  const sent = new Map<number, LabelValue | undefined>(known.map((id) => [id, undefined]));
  for (const entry of list(entries, 'labels', 1000)) {
    const { tag, guestList, tagId, tagvalue } = record(entry, 'labels');
    const id = wholeNumber(tag ? record(tag, 'labels')['tagId'] : tagId, 'tagId');
    const value = guestList ? record(list(guestList, 'labels')[0], 'labels')['value'] : tagvalue;
    sent.set(id, readLabelValue(store, customerId, id, value));
  }
  return sent;
}

/** The stored values after a save; labels that the form didn't name keep theirs. */
export function withLabels(stored: readonly LabelValue[], sent: SentLabels): LabelValue[] {
  const changed = [...sent.values()].filter((value) => value !== undefined);
  return [...stored.filter(({ tagId }) => !sent.has(tagId)), ...changed];
}

/** The values of a record's labels, as a field of its form. */
export const labelValues = field
  .unread()
  .map((sent, { store, user }) => readLabelValues(store, user.customerId, sent))
  .like([]);
