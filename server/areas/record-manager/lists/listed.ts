/*
 * Builds the rows that lists show for stays and contacts. `listedStay` joins a stay with its
 * contact, company, room, building and group; `listedContact` does the same on a smaller scale for
 * a contact alone. Both copy the form fields under their request names, so that a row can be read
 * with the same names as a form, and both turn stored labels into chips. Stays also get system
 * labels, which are computed when the row is built and not read from the record.
 */
import type { ContactRecord, PersonFields, RecordTag, StayRecord } from '../../../../src/app/records/record.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { daysBetween } from '../../../platform/days.ts';
import type { Field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Store } from '../../../platform/store.ts';
import { companies, companyTypeName } from '../../companies/companies.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { customerSystemLabels } from '../../labels/system-labels.service.ts';
import { loyaltyName } from '../../loyalty/loyalty.service.ts';
import { contactTypes } from '../../records/choices.service.ts';
import { valueNames } from '../../records/label-values.service.ts';
import {
  contactOf,
  contacts,
  contactStatusName,
  ownStays,
  paymentFields,
  stayStatusName,
  type Contact,
  type Stay,
} from '../../records/records.service.ts';
import { systemValues } from '../../records/system-values.service.ts';
import { findBuilding, realRoom, roomTypeOf, roomTypes, type Room } from '../../rooms/rooms.service.ts';
import { contactFields, phoneFields, stayFields } from '../record-fields.ts';

/**
 * The second entry of a phone field names the property that holds its status. The rows need these
 * beside the numbers themselves.
 */
const verified = phoneFields.map(([, status]) => status);

/** The editable fields of a record, under the names that requests use for them. */
const formFields = <T extends object>(fields: { [K in keyof T]?: Field<unknown> }, record: T): object => {
  // A field declared with `sentAs` appears under that name, the others under their own. A value
  // that the record lacks stays undefined.
  const names = Object.entries(fields) as [keyof T, Field<unknown>][];
  return Object.fromEntries(names.map(([name, { parts }]) => [parts.sentAs ?? name, record[name]]));
};

/** A stay as a row of a list. Group details include only stays that the user may see. Labels in `hidden` are not shown. */
export function listedStay(asker: Asker, stay: Stay, hidden?: ReadonlySet<number>): StayRecord {
  const { store } = asker;
  const contact = contactOf(store, stay);
  // Looked up among the user's own stays: if the master is not visible to the user, the row has no
  // master id and a `parentCount` of 0, as if the stay stood alone.
  const master = ownStays.find(asker, stay.masterId);
  const company = contact.companyId ? companies(store).get(contact.companyId) : undefined;
  const room = realRoom(store, stay);
  const roomType = roomTypeOf(store, stay);
  // Only stays of type 2 have their children looked up. For the other types the list is empty, and
  // the counts below come out as 0.
  const children = stay.guestinstancetypeId === 2 ? ownStays.by(asker, 'masterId', stay.id) : [];
  const count = (...statuses: number[]) => children.filter(({ statusFlag }) => statuses.includes(statusFlag)).length;
  const payee = stay.payeeId ? contacts(store).get(stay.payeeId) : undefined;
  // Later entries win where names coincide, so the spread form fields come first and the explicit
  // values after them. `linkedPayeeHasCC` is 1 only if somebody other than the guest pays and has
  // a card type on record. A stay without a real room gets the room number '0', not null.
  return {
    ...(formFields(contactFields, contact) as PersonFields),
    ...formFields(stayFields, stay),
    ...pick(contact, verified),
    ...pick(contact, paymentFields),
    linkedPayeeHasCC: payee?.cctype && payee.id !== contact.id ? 1 : 0,
    customerguestinstanceId: stay.id,
    guestMasterId: contact.id,
    guestinstancetypeId: stay.guestinstancetypeId,
    masterguestinstanceId: master?.id ?? null,
    parentCount: master ? 1 : 0,
    childCount: children.length,
    companyname: company?.companyname ?? null,
    companytypeName: company ? companyTypeName(company.companytypeId) : null,
    statusFlag: stay.statusFlag,
    statusFlagDesc: stayStatusName(stay.statusFlag),
    lengthOfStay: daysBetween(stay.arrival, stay.departure),
    locationNumber: room?.LocationNumber ?? '0',
    roomType,
    roomTypeName: roomType ? (roomTypes(store).get(roomType)?.roomTypeName ?? null) : null,
    ...buildingFields(store, room),
    rateCode: stay.rateCode,
    loyaltyStatusDescription: loyaltyName(store, stay.loyaltyStatusId),
    response: stay.response,
    responseDescription: stay.responseDescription,
    guestAlert: stay.guestAlert,
    chatAlert: stay.chatAlert,
    childalertstatus: childAlert(asker, stay),
    arrivalcnt: count(StayStatus.lead, StayStatus.waitlist, StayStatus.reserved),
    inhousecnt: count(StayStatus.checkedIn),
    chkoutcnt: count(StayStatus.checkedOut),
    welcomeMessage: stay.welcomeMessage,
    readyroomMessage: stay.readyroomMessage,
    oversatMessage: stay.oversatMessage,
    thankyouMessage: stay.thankyouMessage,
    tags: [...chips(store, [...stay.labels, ...contact.labels], hidden), ...systemChips(store, stay, contact)],
  };
}

function buildingFields(store: Store, room: Room | undefined): Pick<StayRecord, 'buildingName' | 'buildingLocation'> {
  const building = findBuilding(store, room);
  // Leaves out a missing part: city and state give "Springfield, IL", a city alone "Springfield".
  // With neither, the join yields an empty string, which becomes null below.
  const place = [building?.address?.city, building?.address?.state].filter(Boolean).join(', ');
  return { buildingName: building?.valuename ?? null, buildingLocation: place || null };
}

/**
 * Needs no asker, since it reads no stays. A contact can have several types: `contacttypeId` takes
 * the first one, `contactTypes` the whole list as text, such as "2,5".
 */
export function listedContact(store: Store, contact: Contact): ContactRecord {
  return {
    ...(formFields(contactFields, contact) as PersonFields),
    ...pick(contact, verified),
    ...pick(contact, paymentFields),
    guestMasterId: contact.id,
    statusFlagDesc: contactStatusName(contact.statusId),
    contacttypeId: contact.contactTypes[0] ?? null,
    contactTypes: contact.contactTypes.join(','),
    companyname: contact.companyId ? (companies(store).get(contact.companyId)?.companyname ?? null) : null,
    alert: contact.alert,
    tags: chips(store, contact.labels),
  };
}

/** The names of a contact's types, separated by commas. */
export const contactTypeNames = (contact: Contact): string =>
  contactTypes
    .filter(({ contacttypeId }) => contact.contactTypes.includes(contacttypeId))
    .map(({ contacttypename }) => contacttypename)
    .join(', ');

/** 1 if one of the child stays has an alert. */
export function childAlert(asker: Asker, { id, guestinstancetypeId }: Stay): 0 | 1 {
  // The same type check as in `listedStay`, which spares the lookup for stays that aren't groups.
  // Alerts of children that the user may not see don't count.
  if (guestinstancetypeId !== 2) return 0;
  return ownStays.by(asker, 'masterId', id).some(({ guestAlert, chatAlert }) => guestAlert || chatAlert) ? 1 : 0;
}

/** The labels to show on a record's card: those set from a list, and those marked for the summary. */
function chips(store: Store, values: Stay['labels'], hidden?: ReadonlySet<number>): RecordTag[] {
  return values.flatMap((value) => {
    const label = labels(store).get(value.tagId);
    // A label that no longer exists or is inactive is dropped. Of the rest, a label with
    // `updateGuestDisplay` needs `showInGuestRow` too, while one without it appears anyway.
    // `hidden` overrules both.
    const shown = label?.active && (label.showInGuestRow || !label.updateGuestDisplay) && !hidden?.has(label.id);
    if (!shown) return [];
    return [{ ...value, ...valueNames(store, value), tagName: label.tagName, color: label.color ?? null }];
  });
}

/** The system labels that apply to the stay, as far as the customer has switched them on. */
function systemChips(store: Store, stay: Stay, contact: Contact): RecordTag[] {
  const chosen = customerSystemLabels(store, stay.customerId).filter(({ selected }) => selected);
  // Passing just the chosen labels matters for the lookup below: it expects to find the label of
  // each value in `chosen` and would fail on a value of another label.
  return systemValues(store, stay, contact, chosen).map((value) => {
    const { tagName, color } = chosen.find(({ tagId }) => tagId === value.tagId)!;
    return { ...value, tagName, color: color ?? null };
  });
}

function pick<T, K extends keyof T>(record: T, fields: readonly K[]): Pick<T, K> {
  // `Object.fromEntries` loses the link between names and value types, so the cast restores it.
  return Object.fromEntries(fields.map((field) => [field, record[field]])) as Pick<T, K>;
}
