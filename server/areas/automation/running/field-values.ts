/*
 * Reads the value that a condition compares, once from the record as it was before a change and
 * once from the record after it. A field id selects a reader from a table, and a label id leads to
 * the matching label on the record or a related one. Both results go through `comparedValue`, so
 * the two sides have the same format and `conditionsHold` can compare them directly. The readers
 * return undefined where the related record is missing, and that ends up as null, which means
 * empty.
 */
import { valueFieldOf } from '../../../../src/app/labels/label.model.ts';
import { dayIn, daysBetween, zoneOf } from '../../../platform/days.ts';
import type { Store } from '../../../platform/store.ts';
import { labels } from '../../labels/labels.service.ts';
import { noRoom, realRoom, type Room, rooms, roomTypeOf } from '../../rooms/rooms.service.ts';
import { findField, roomOfStay } from '../metadata.ts';
import type { StoredCondition } from '../workflow-rule.service.ts';
import { comparedValue, type WatchedValue } from './conditions.ts';
import { labelValueOn, type RuleRecord } from './rule-record.ts';

/** How to read each standard field of `metadata.ts` from a record. */
const fieldValues: Record<number, (record: RuleRecord, store: Store) => unknown> = {
  101: ({ contact }) => contact?.firstName,
  102: ({ contact }) => contact?.lastName,
  103: ({ contact }) => contact?.email,
  104: ({ contact }) => contact?.MobilePhone,
  105: ({ contact }) => contact?.dateOfBirth,
  106: ({ contact }) => contact?.companyId,
  107: ({ contact }) => contact?.sendMessages,
  201: ({ stay }) => stay?.statusFlag,
  202: ({ stay }) => stay?.arrival,
  203: ({ stay }) => stay?.departure,
  // The length of the stay in days, calculated from both dates because it is not read from a field
  // of its own.
  204: ({ stay }) => stay && daysBetween(stay.arrival, stay.departure),
  [roomOfStay]: ({ stay }, store) => stay && realRoom(store, stay)?.id,
  206: ({ stay }, store) => stay && roomTypeOf(store, stay),
  207: ({ stay }) => stay?.rateCode,
  208: ({ stay }) => stay?.payeeId,
  209: ({ stay }) => stay?.guestAlert,
  301: ({ task }) => task?.maintenancestatusId,
  302: ({ task }) => task?.issueDesc,
  // A department id of 0 has to become null here, because `comparedValue` would keep 0 as a real
  // value and the condition "empty" would fail.
  303: ({ task }) => task?.departmentId || null,
  304: ({ task }) => task?.due,
  305: ({ task }) => task?.people.find(({ responsible }) => responsible)?.userId,
  401: ({ room }) => room?.LocationNumber,
  402: ({ room }) => room?.roomTypeId,
  403: ({ room }) => room?.alert,
  501: ({ answer }) => answer?.score,
  502: ({ answer }) => answer?.text,
  503: ({ answer }, store) => answer && dayIn(zoneOf(store, answer.customerId), answer.at),
  // The moment becomes a day in the customer's time zone first. Cutting the date out of the
  // timestamp could give the neighbouring day for an answer around midnight.
  601: ({ order }) => order?.details.orderQty,
  602: ({ order }, store) =>
    order?.details.requestTime && dayIn(zoneOf(store, order.customerId), order.details.requestTime),
  701: ({ invoice }) => invoice?.status,
  702: ({ invoice }) => invoice?.total,
  703: ({ invoice }) => invoice?.duedate,
  704: ({ invoice }) => invoice?.autochargeCC,
  801: ({ building }) => building?.valuename,
  802: ({ building }) => building?.address?.city,
  901: ({ company }) => company?.companyname,
  902: ({ company }) => company?.companytypeId,
  903: ({ company }) => company?.active,
  1001: ({ option }) => option?.statusId,
  1002: ({ option }) => option?.expirationDate,
};

/** The value that a condition compares. Undefined if the condition is about another survey question or another service. */
export function watchedValue(
  store: Store,
  {
    changedfieldId: fieldId,
    changedlabelId: labelId,
    groupId,
  }: Pick<StoredCondition, 'changedfieldId' | 'changedlabelId' | 'groupId'>,
  before: RuleRecord | undefined,
  after: RuleRecord,
): WatchedValue | undefined {
  // The condition consists of a query. This server doesn't run queries in conditions.
  if (!fieldId && !labelId) return undefined;
  const group = after.answer?.questionId ?? after.order?.details.serviceItemId;
  // Without a value, `conditionsHold` counts the row as false, even if it is negated. Records that
  // are neither an answer nor an order have no group, so the condition's `groupId` does not
  // exclude them.
  if (groupId && group && groupId !== group) return undefined;
  const type = findField(fieldId)?.fieldvaluetypeId ?? labels(store).get(labelId ?? 0)?.tagValueTypeId ?? null;
  // A missing record gives null. Without a `before`, a field that now holds 5 goes from null to 5
  // and counts as changed.
  const valueOn = (record: RuleRecord | undefined) => {
    if (!record || !type) return null;
    const value = fieldId
      ? fieldValues[fieldId]?.(record, store)
      : labelValueOn(record, labelId!)?.[valueFieldOf(type)];
    return comparedValue(value, type);
  };
  // A condition may name the placeholder room in place of "Empty".
  const isNone = (room: Room) => room.customerId === after.stay?.customerId;
  // The lookup by number can return rooms of several customers, so `isNone` picks the one of the
  // stay's customer. If that room has id 7, a condition "equal to 7" is compared as null and holds
  // for a stay without a real room.
  const none = fieldId === roomOfStay ? rooms(store).by('LocationNumber', noRoom).find(isNone)?.id : undefined;
  return { type, old: valueOn(before), new: valueOn(after), none };
}
