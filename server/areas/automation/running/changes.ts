import type { ChangeOrigin } from '../../../platform/accounts.ts';
import type { Collection, Store, Stored } from '../../../platform/store.ts';
import { type Transaction, transactions } from '../../history/history.service.ts';
import { journeyEntries } from '../../journey/journey.service.ts';
import { submissions } from '../../tasks/work/submissions.service.ts';
import { reevaluations } from '../workflow-rule.service.ts';
import { isOrder } from './rule-record.ts';
import { answersOf } from './survey-answers.ts';

/** A new or changed record, which may start rules. */
export interface Change {
  customerId: number;
  /** The kind and id of the record, e.g. "stay 42". */
  subject: string;
  isNew: boolean;
  at: string;
  before: object;
  after: object;
  origin?: ChangeOrigin;
  /** The entry in the history. The records may have changed again since then. */
  transactionId?: number;
  /** Set if a user has requested that the rules are evaluated again: the id of one rule, or null for all rules. */
  again?: { ruleId: number | null };
}

const ofTransaction = ({ values, created, ...transaction }: Transaction): Change[] =>
  values ? [{ ...transaction, ...values, isNew: created }] : [];

const ofNew = (made: Pick<Change, 'customerId' | 'subject' | 'at' | 'origin'>): Change => ({
  ...made,
  isNew: true,
  before: {},
  after: {},
});

interface Log {
  /** The id of the newest record in this log. */
  newest(store: Store): number;
  changesIn(store: Store, id: number): Change[];
}

/** Reads changes from a collection to which records are only added. */
const log = <T extends Stored>(
  collection: (store: Store) => Collection<T>,
  changesIn: (record: T, store: Store) => Change[],
): Log => ({
  newest: (store) => collection(store).nextId - 1,
  changesIn(store, id) {
    const record = collection(store).get(id);
    return record ? changesIn(record, store) : [];
  },
});

/** Orders and survey answers have no history, so only new ones count as changes. */
const logs = {
  transactions: log(transactions, (transaction) =>
    ofTransaction(transaction).map((change) => ({ ...change, transactionId: transaction.id })),
  ),
  journeyEntries: log(journeyEntries, (entry) => {
    const { id, customerId, timestamp: at, origin } = entry;
    return isOrder(entry) ? [ofNew({ customerId, subject: `order ${id}`, at, origin })] : [];
  }),
  submissions: log(submissions, (submission, store) =>
    answersOf(store, submission).map(({ id, customerId, at }) => ofNew({ customerId, subject: `answer ${id}`, at })),
  ),
  reevaluations: log(reevaluations, ({ transactionId, ruleId }, store) => {
    const transaction = transactions(store).get(transactionId);
    return transaction ? ofTransaction(transaction).map((change) => ({ ...change, again: { ruleId } })) : [];
  }),
};

type Progress = Record<keyof typeof logs, number>;

/** A single record that stores, for each log, the last id that the rules have processed. */
const progressIn = (store: Store) => store.collection<Stored & Progress>('ruleProgress');
const nothingSeen: Progress = { transactions: 0, journeyEntries: 0, submissions: 0, reevaluations: 0 };
/** The largest number of changes in one step. More would block requests for too long. */
const mostAtOnce = 500;

const names = Object.keys(logs) as (keyof Progress)[];

/** The number of changes that the rules haven't processed yet. */
export function countUnseen(store: Store): number {
  const progress = progressIn(store).get(1);
  return names.reduce((count, name) => count + logs[name].newest(store) - (progress?.[name] ?? 0), 0);
}

/** Passes the next changes to `look`, each exactly once. Call it in a transaction, which also stores the progress. */
export function takeNewChanges(store: Store, look: (change: Change) => void): void {
  const progress = { ...nothingSeen, ...progressIn(store).get(1) };
  for (const name of names) {
    const last = Math.min(logs[name].newest(store), progress[name] + mostAtOnce);
    for (let id = progress[name] + 1; id <= last; id++) logs[name].changesIn(store, id).forEach(look);
    progress[name] = last;
  }
  if (progressIn(store).get(1)) progressIn(store).update(1, progress);
  else progressIn(store).insert({ ...progress, id: 1 });
}
