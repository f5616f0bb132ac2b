/*
 * Writes the value of a rule's action to the record that the rule changes, either as a label or as
 * a standard field. Both ways take the value from the action, look up a writer in a table (by the
 * kind of the record for labels, by the field id for fields) and return the history entry from
 * `affected`. The writers pass the value on to the saving functions of other areas. A missing
 * table entry leads to a `Refusal`, whereas a missing record ends as `NothingToDo` through
 * `needed`.
 */
import { type LabelValue, valueFieldOf } from '../../../../../src/app/labels/label.model.ts';
import { writtenMember } from '../../../../../src/app/automation/rule-needs.model.ts';
import { read } from '../../../../platform/fields.ts';
import { Refusal } from '../../../../platform/refusal.ts';
import type { Company } from '../../../companies/companies.service.ts';
import { changeCompany } from '../../../companies/saving.service.ts';
import { changeTerms } from '../../../invoices/automation.service.ts';
import { saveValue } from '../../../label-admin/save-value.service.ts';
import { labels, type StoredListValue } from '../../../labels/labels.service.ts';
import { optionForm, saveOption } from '../../../record-manager/options/saving.service.ts';
import { saveDetails } from '../../../record-manager/editing/save.service.ts';
import { setStayStatus } from '../../../record-manager/editing/status.service.ts';
import { readLabelValue } from '../../../records/label-values.service.ts';
import { changeRoom } from '../../../rooms/saving.service.ts';
import { changeAndTell } from '../../../tasks/work/work.service.ts';
import { findField } from '../../metadata.ts';
import { type ActionCall, affected, needed, type Perform } from './action-call.ts';

type Value = string | number | null;

/** The value that the action writes. It is stored in the field for the type of the label or standard field. */
function valueIn({ action }: ActionCall, valueType: number | undefined): Value {
  // `queryFor` stores the result of a query under the member that `writtenMember` names, so both
  // places must agree on it. A type without a member gives null.
  const member = writtenMember(valueType ?? null);
  return member ? action[member] : null;
}

/**
 * Sets the label if `addTag` is truthy, and removes it otherwise. A removal takes the same path,
 * with an undefined `value`.
 */
export const setLabel: Perform = (of) => {
  const { call, action, kind } = of;
  const { id: tagId, tagValueTypeId } = labels(call.store).get(action.tagId!)!;
  const value = action.addTag ? readLabelValue(call, tagId, valueIn(of, tagValueTypeId)) : undefined;
  // An invoice has no entry here. An action without a record has the kind undefined, which finds
  // no writer either and is refused as well.
  const put = labelWriters[kind!];
  if (!put) throw new Refusal(400, `A rule sets no label on a ${kind}`);
  // The writers for stays and contacts use `sent`, the bare value from the member that fits the
  // label's type. The others store the whole `value`.
  put(of, { tagId, value, sent: value?.[valueFieldOf(tagValueTypeId)] });
  // `affected` has no ids for a company, building or option, so the lists in their history entry
  // are empty.
  return affected(of);
};

interface Put {
  tagId: number;
  /** Undefined removes the label. */
  value: LabelValue | undefined;
  sent: unknown;
}

/**
 * Builds a new list with at most one value for the tag. If the tags 3, 5 and 8 are held, putting 5
 * gives 3, 8, 5, and removing it gives 3, 8. Inside the filter, `value` is a held label and hides
 * the one to put.
 */
const withValue = (held: readonly LabelValue[], { tagId, value }: Put) => [
  ...held.filter((value) => value.tagId !== tagId),
  ...(value ? [value] : []),
];

/**
 * The tag is named in `availableTagIds` for a removal too, where the value itself is undefined.
 */
const onPage = (of: ActionCall, { tagId, sent }: Put) =>
  saveOnPage(of, { labels: [{ tag: { tagId }, guestList: [{ value: sent }] }], availableTagIds: [tagId] });

const labelWriters: Partial<Record<string, (of: ActionCall, put: Put) => unknown>> = {
  stay: onPage,
  contact: onPage,
  task({ server, call, record }, put) {
    const task = needed(record, 'task');
    changeAndTell(server, call, task, { labels: withValue(task.labels, put) });
  },
  room({ call, record }, put) {
    const room = needed(record, 'room');
    changeRoom(call, room, { labels: withValue(room.labels, put) });
  },
  company({ call, record }, put) {
    const company = needed(record, 'company');
    changeCompany(call, company, { labels: withValue(company.labels, put) });
  },
  building: (of, put) =>
    changeBuilding(of, ({ additionalInfo }) => ({ additionalInfo: withValue(additionalInfo ?? [], put) })),
  option: (of, put) => changeOption(of, { labels: withValue(needed(of.record, 'option').labels, put) }),
};

/**
 * A building is a value of a list label, so it is saved through that label. `change` receives the
 * stored building, because nested members such as `address` have to be rebuilt from what is
 * already there.
 */
function changeBuilding({ call, record }: ActionCall, change: (building: StoredListValue) => Partial<StoredListValue>) {
  const building = needed(record, 'building');
  saveValue(call, labels(call.store).get(building.tagId)!, building, change(building));
}

/**
 * The input travels as `sent` in a copy of the call, so the call of the action stays unchanged.
 */
function changeOption({ server, call, record }: ActionCall, sent: object): void {
  saveOption(server, { ...call, sent: read(call, optionForm, { dealId: needed(record, 'option').id, ...sent }) });
}

/** Saves the values in the same way as the details form on the page of the stay or contact. */
function saveOnPage({ server, call, record, kind }: ActionCall, sent: object): void {
  // This goes by `kind` and not by which records are present, because a record comes with related
  // ones: a stay may be there although the contact is to be changed.
  const which =
    kind === 'stay' ? { guestId: needed(record, 'stay').id } : { guestMasterId: needed(record, 'contact').id };
  saveDetails(server, call, { ...which, ...sent });
}

/** Whether an action can change a field. Some are calculated from others, e.g. the number of nights. */
export const canBeSet = (fieldId: number): boolean => fieldId in fieldWriters;

/**
 * The field's value type decides which member of the action is read, and the writer converts it if
 * needed. For field 402 and the value "12", `changeRoom` receives a `roomTypeId` of 12.
 */
export const setField: Perform = (of) => {
  const field = findField(of.action.targetfieldId)!;
  const write = fieldWriters[field.workflowenginefieldId];
  if (!write) throw new Refusal(400, `A rule can not set "${field.workflowenginefieldname}"`);
  write(of, valueIn(of, field.fieldvaluetypeId));
  return affected(of);
};

/**
 * `inForm` and `inCompany` are called while `fieldWriters` is built, so they must stay above it.
 * `member` is a plain string here, so the compiler doesn't notice a misspelt form field.
 */
const inForm = (member: string) => (of: ActionCall, value: Value) => saveOnPage(of, { [member]: value });

const inCompany = (member: keyof Company) => (of: ActionCall, value: Value) =>
  changeCompany(of.call, needed(of.record, 'company'), { [member]: value });

/** How to write each standard field, by the ids of `metadata.ts`. Calculated fields are missing. */
const fieldWriters: Record<number, (of: ActionCall, value: Value) => unknown> = {
  101: inForm('firstName'),
  102: inForm('lastName'),
  103: inForm('email'),
  104: inForm('MobilePhone'),
  105: inForm('dateOfBirth'),
  106: inForm('companyId'),
  107: inForm('sendMessages'),
  // Unlike the other fields of a stay, the status doesn't go through the details form.
  201: ({ server, call, record }, status) => setStayStatus(server, call, needed(record, 'stay'), Number(status)),
  202: inForm('arrivalDate'),
  203: inForm('departureDate'),
  205: inForm('customerTabletId'),
  206: inForm('roomType'),
  302: ({ server, call, record }, text) =>
    changeAndTell(server, call, needed(record, 'task'), { issueDesc: String(text) }),
  303: ({ server, call, record }, id) =>
    changeAndTell(server, call, needed(record, 'task'), { departmentId: Number(id) }),
  401: ({ call, record }, number) => changeRoom(call, needed(record, 'room'), { LocationNumber: String(number) }),
  402: ({ call, record }, id) => changeRoom(call, needed(record, 'room'), { roomTypeId: Number(id) }),
  703: ({ server, call, record }, day) =>
    changeTerms(server, call, needed(record, 'invoice'), { duedate: String(day) }),
  704: ({ server, call, record }, on) =>
    changeTerms(server, call, needed(record, 'invoice'), { autochargeCC: on ? 1 : 0 }),
  801: (of, name) => changeBuilding(of, () => ({ valuename: String(name) })),
  // Copies the old address first, as the new object would otherwise contain nothing but the city.
  802: (of, city) => changeBuilding(of, ({ address }) => ({ address: { ...address, city: String(city) } })),
  901: inCompany('companyname'),
  902: inCompany('companytypeId'),
  903: inCompany('active'),
  // Options take the value unconverted, because `changeOption` passes it through `read` with
  // `optionForm`.
  1001: (of, status) => changeOption(of, { dealStatusId: status }),
  1002: (of, day) => changeOption(of, { expirationDate: day }),
};
