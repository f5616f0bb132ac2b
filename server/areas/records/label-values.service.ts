import { LabelValueType as type, type LabelValue, valueFieldOf } from '../../../src/app/labels/label.model.ts';
import type { RecordTag } from '../../../src/app/records/record.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import { shownDay } from '../../platform/days.ts';
import { field, read, type Field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store } from '../../platform/store.ts';
import { anyCompanies, companies, ownCompanies } from '../companies/companies.service.ts';
import { listValues, ownLabels, ownListValues, type StoredLabel } from '../labels/labels.service.ts';
import { fullName } from '../staff/staff.service.ts';
import { anyContacts, contacts, linkableContacts, personName } from './records.service.ts';

/** The validation for a value of this label. Whether the user may choose the value is checked later, by `acceptedLabels`. */
function valueOf(label: StoredLabel): Field<string | number | null> {
  switch (valueFieldOf(label.tagValueTypeId)) {
    case 'valuebool':
      return field.flag().map((on) => on || null);
    case 'valuestring':
      return field.text(10_000);
    case 'valuedate':
      return field.day();
    case 'valueint':
      return field.number();
    case 'valueuser':
      return field.idOf(ownUsers);
    case 'valuecontact':
      return field.idOf(anyContacts);
    case 'valuecompany':
      return field.idOf(anyCompanies);
    case 'valuelist':
      return field
        .idOf(ownListValues)
        .must('one of its choices', (id, { store }) => listValues(store).get(id)!.tagId === label.id);
  }
}

function getLabel(asker: Asker, tagId: number): StoredLabel {
  const label = ownLabels.find(asker, tagId);
  if (!label) throw new Refusal(400, 'One of the fields does not exist any more');
  return label;
}

/** Validates the sent value of a label. Undefined if it is empty. */
export function readLabelValue(asker: Asker, tagId: number, sent: unknown): LabelValue | undefined {
  const label = getLabel(asker, tagId);
  const value = read(asker, valueOf(label).optional(), sent, label.tagName);
  return value === null ? undefined : { tagId, [valueFieldOf(label.tagValueTypeId)]: value };
}

const any = field.unread().like(null);

/** The field for the label values of a form. Empty values are left out. Use `acceptedLabels` before you store them. */
export const labelValues = field
  .list(
    {
      tagId: field.id(),
      valuebool: any,
      valuestring: any,
      valuedate: any,
      valueint: any,
      valueuser: any,
      valuecontact: any,
      valuecompany: any,
      valuelist: any,
    },
    1000,
  )
  .map((entries, asker) =>
    entries.flatMap(
      ({ tagId, ...values }) =>
        readLabelValue(asker, tagId, values[valueFieldOf(getLabel(asker, tagId).tagValueTypeId)]) ?? [],
    ),
  );

/**
 * The label values to store after a save. Unchanged values are always accepted. New values must not refer to people or
 * companies that the user may not see, and read-only labels keep their values.
 */
export function acceptedLabels(
  asker: Asker,
  stored: readonly LabelValue[],
  wanted: readonly LabelValue[],
): LabelValue[] {
  // Automation rules (user id 0) may change read-only labels.
  const isReadOnly = ({ tagId }: LabelValue) => asker.user.id > 0 && Boolean(ownLabels.find(asker, tagId)?.readonly);
  for (const value of wanted) {
    if (stored.includes(value)) continue;
    const { tagName, tagValueTypeId } = getLabel(asker, value.tagId);
    const member = valueFieldOf(tagValueTypeId);
    const held = (labelValue?: LabelValue) =>
      member === 'valuedate' ? labelValue?.valuedate?.slice(0, 10) : labelValue?.[member];
    if (held(stored.find(({ tagId }) => tagId === value.tagId)) === held(value)) continue;
    if (isReadOnly(value)) throw new Refusal(403, `"${tagName}" is read only`);
    read(asker, field.idOf(linkableContacts).optional(), value.valuecontact, tagName);
    read(asker, field.idOf(ownCompanies).optional(), value.valuecompany, tagName);
  }
  return [
    ...wanted,
    ...stored.filter((value) => isReadOnly(value) && !wanted.some(({ tagId }) => tagId === value.tagId)),
  ];
}

type Names = Pick<RecordTag, 'valuename' | 'userName' | 'contactName' | 'companyname'>;

/** The names of the choice, user, contact or company to which a label value refers. */
export function valueNames(store: Store, { valuelist, valueuser, valuecontact, valuecompany }: LabelValue): Names {
  const contact = valuecontact ? contacts(store).get(valuecontact) : undefined;
  return {
    valuename: valuelist ? (listValues(store).get(valuelist)?.valuename ?? null) : null,
    userName: fullName(store, valueuser) || null,
    contactName: contact ? personName(contact) : null,
    companyname: valuecompany ? (companies(store).get(valuecompany)?.companyname ?? null) : null,
  };
}

/** A label value for people. It is like `valueText`, but dates are written "MM/DD/YYYY". */
export function shownValue(store: Store, value: LabelValue | undefined, valueType: number): string | null {
  const text = valueText(store, value, valueType);
  return text && valueType === type.date ? shownDay(text) : text;
}

/** A label value as text, or null if there is none. A missing value of a yes/no label means "No". */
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
