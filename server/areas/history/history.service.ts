import { isDeepStrictEqual } from 'node:util';

import type {
  TransactionFieldChange,
  TransactionHistoryEntry,
} from '../../../src/app/labels/history/change-history.model.ts';
import { LabelValueType, type LabelValue } from '../../../src/app/labels/label.model.ts';
import type { ChangeOrigin } from '../../platform/accounts.ts';
import { foreignKey, inSubject } from '../../platform/dependents.ts';
import type { Field } from '../../platform/fields.ts';
import { escapeHtml } from '../../platform/html.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { labels } from '../labels/labels.service.ts';
import { valueText } from '../records/label-values.service.ts';
import { fullName } from '../staff/staff.service.ts';

/** The kinds of records that have a change history. */
export type HistorySubject = 'stay' | 'contact' | 'company' | 'task' | 'room' | 'invoice' | 'building' | 'option';

export interface Transaction extends Stored {
  customerId: number;
  /** The kind and id of the record, such as "stay 42". */
  subject: string;
  created: boolean;
  userId: number | null;
  at: string;
  details: TransactionFieldChange[];
  /** The changed fields, before and after the change, or all fields of a new record. Automation rules compare them. */
  values?: Record<'before' | 'after', object>;
  /** For a change that no user made by hand. */
  origin?: ChangeOrigin;
}

export const transactions = (store: Store) => store.collection<Transaction>('transactions');
export const ownTransactions = new Owned('change', transactions);
for (const anchor of ['stay', 'contact', 'room'] as const) foreignKey(anchor, transactions, inSubject(), 'remove');

/** Writes a change to the history. Without `before`, the record is new. If nothing has changed, nothing is written. */
export function writeHistory<T extends Stored>(
  { store, user }: Asker,
  subject: HistorySubject,
  before: T | undefined,
  after: T,
  details: TransactionFieldChange[],
): Transaction | undefined {
  if (!details.length && before) return undefined;
  return transactions(store).insert({
    customerId: user.customerId,
    subject: `${subject} ${after.id}`,
    created: !before,
    userId: user.id || null,
    at: new Date().toISOString(),
    details,
    values: before ? differences(before, after) : { before: {}, after },
    ...(user.origin && { origin: user.origin }),
  });
}

/** The former values of the fields that these transactions have changed, as they were before the first transaction. */
export const replacedBy = (changes: readonly Transaction[]): object =>
  Object.assign({}, ...changes.toSorted((a, b) => b.id - a.id).map(({ values }) => values?.before)) as object;

/**
 * The values that later changes of a record have replaced, as they were right after this transaction. Laid over the present
 * record, they give the record of that time.
 */
export const replacedSince = (store: Store, subject: string, transactionId: number): object =>
  replacedBy(
    transactions(store)
      .by('subject', subject)
      .filter(({ id }) => id > transactionId),
  );

function differences<T extends object>(before: T, after: T) {
  const names = (Object.keys({ ...before, ...after }) as (keyof T)[]).filter(
    (name) => before[name] !== after[name] && !isDeepStrictEqual(before[name], after[name]),
  );
  const valuesOf = (record: T) => Object.fromEntries(names.map((name) => [name, record[name] ?? null]));
  return { before: valuesOf(before), after: valuesOf(after) };
}

/** The history of one or more records, newest first. A stay, for example, is shown together with its contact. */
export function historyOf(store: Store, ...subjects: [HistorySubject, number][]): TransactionHistoryEntry[] {
  return subjects
    .flatMap(([subject, id]) => transactions(store).by('subject', `${subject} ${id}`))
    .sort((a, b) => b.id - a.id)
    .map(({ id, created, userId, at, details, origin }) => ({
      transactionId: id,
      actionId: created ? 1 : 2,
      user: fullName(store, userId) || null,
      createdDate: at,
      rule: origin?.rule ? 1 : 0,
      transactionworkflowname: origin?.rule ?? null,
      workflowactionname: origin?.action ?? null,
      details,
    }));
}

/** A record whose fields, and labels if it has any, are compared for the history. */
type Kept = Stored & { labels?: readonly LabelValue[] };

/**
 * Compares two versions of a record and writes the differences to the history. Only fields with a title are compared. Without
 * `before`, the record is new.
 */
export function writeChanges<T extends Kept>(
  asker: Asker,
  subject: HistorySubject,
  fields: { [K in keyof T]?: Field<unknown> },
  before: T | undefined,
  after: T,
): Transaction | undefined {
  const { store } = asker;
  const details = [
    ...changesOf(store, fields, before, after),
    ...labelChanges(store, before?.labels, after.labels ?? []),
  ];
  return writeHistory(asker, subject, before, after, details);
}

/** The fields with a title whose values differ between two versions of a record. */
export function changesOf<T extends object>(
  store: Store,
  fields: { [K in keyof T]?: Field<unknown> },
  before: T | undefined,
  after: T,
): TransactionFieldChange[] {
  return (Object.entries(fields) as [keyof T, Field<unknown>][]).flatMap(([key, field]) => {
    const { title, isDay } = field.parts;
    const words = (record?: T) => field.inWords(record?.[key], store);
    // Two records may have the same name, like room 101 in two buildings. So ids are compared, too.
    const ids = [before?.[key], after[key]].filter((value) => typeof value === 'number');
    const isOther = ids.length === 2 && ids[0] !== ids[1];
    return title ? change(title, words(before), words(after), isDay ? LabelValueType.date : null, isOther) : [];
  });
}

/** The labels whose values differ. For a new record, `before` is undefined. */
export function labelChanges(
  store: Store,
  before: readonly LabelValue[] | undefined,
  after: readonly LabelValue[],
): TransactionFieldChange[] {
  const changed = new Set([...(before ?? []), ...after].map(({ tagId }) => tagId));
  return [...changed].flatMap((tagId) => {
    const label = labels(store).get(tagId);
    if (!label) return [];
    const text = (values: readonly LabelValue[]) =>
      valueText(
        store,
        values.find((value) => value.tagId === tagId),
        label.tagValueTypeId,
      );
    return change(label.tagName, before && text(before), text(after), label.tagValueTypeId);
  });
}

/** Escapes the values, because the console shows the history as HTML. */
function change(
  fieldname: string,
  before: unknown,
  after: unknown,
  valueType: number | null,
  isOther = false,
): TransactionFieldChange[] {
  const [oldvalue, newvalue] = [before, after].map((value) => {
    if (value === undefined || value === null || value === '') return null;
    return valueType === LabelValueType.date ? String(value).split('-').reverse().join('-') : escapeHtml(String(value));
  }) as [string | null, string | null];
  return oldvalue === newvalue && !isOther ? [] : [{ fieldname, oldvalue, newvalue, tagvaluetypeId: valueType }];
}
