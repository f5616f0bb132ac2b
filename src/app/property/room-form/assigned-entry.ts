/*
 * Converts a label value between the form and the entry that a room holds. assignedEntry builds
 * the entry with line breaks as HTML, and assignedText turns an entry back into plain text, so
 * both have to agree on that format.
 */
import { type Label, LabelValueType as type, valueFieldOf } from '../../labels/label.model';
import type { AssignedLabel } from '../../rooms/room.model';

/** Converts the line breaks of a room's text, which are stored as HTML, back to plain text. */
export const typedLines = (text: string | null | undefined) => text?.replace(/<br\s*\/?>/gi, '\n');

/** The text that is shown after the label's name. */
export function assignedText(entry: AssignedLabel): string {
  const texts = {
    valuebool: '',
    valuestring: typedLines(entry.valuestring),
    valueint: entry.valueint,
    valuelist: entry.valuename,
    valuedate: entry.valuedate?.slice(0, 10),
    valueuser: entry.userName,
    valuecontact: entry.contactName,
    valuecompany: entry.companyname,
  };
  // A number 0 is shown as "0", because ?? replaces only null and undefined.
  return String(texts[valueFieldOf(entry.tagValueTypeId)] ?? '');
}

export function assignedEntry(
  { tagId, tagName, tagValueTypeId, customerId, values }: Label,
  value: Partial<AssignedLabel>,
  users: readonly { userId: number; userName?: string }[],
): AssignedLabel {
  const { valuedate, valuelist, valueuser } = value;
  const valuestring = value.valuestring?.replace(/\r?\n/g, '<br/>');
  const entry: AssignedLabel = {
    ...value,
    tagId,
    tagName,
    tagValueTypeId,
    customerId,
    valuebool: tagValueTypeId === type.yesNo ? 1 : undefined,
    valuestring,
    valuedate: valuedate?.slice(0, 10),
    valuename: values?.find(({ tagvalueId }) => tagvalueId === valuelist)?.valuename,
    userName: users.find(({ userId }) => userId === valueuser)?.userName,
  };
  // The first value that is set wins, so valueint 0 stays 0. An entry with a date gets an empty
  // valueContent.
  return { ...entry, valueContent: valuedate ? '' : (entry.valueint ?? valuestring ?? assignedText(entry)) };
}
