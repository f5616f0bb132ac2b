import type { JourneyEntry } from '../records/open-record.model';

type Id = JourneyEntry['id'];

/** The request to resolve entries, with a list for each type. */
export interface CompletedEntries {
  guestResponses: Id[];
  guestOrders: { orderStatus: 1; userId: number; parentOrderID: Id; orderId: Id }[];
  guestComments: Id[];
  guestSubjects: Id[];
  responseGroups: Id[];
}

export type JourneyCompletion = CompletedEntries & {
  datatype: 2;
  guestId: number | null;
  guestMasterId: number | null;
  customerTabletId?: number;
  customerId: number;
  /** Whether the task of a resolved order is closed too. */
  taskCompeleted?: boolean;
};

export function completedEntries(entries: readonly JourneyEntry[], userId: number): CompletedEntries {
  const of = (kind: JourneyEntry['type']) => entries.filter(({ type }) => type === kind);
  const ids = (kind: JourneyEntry['type']) => of(kind).map(({ id }) => id);
  const isGrouped = (id: Id) => Boolean(id) && id !== 'null';
  const looseAnswers = of('group').flatMap(({ id, responses = [] }) => (isGrouped(id) ? [] : responses));
  return {
    guestResponses: [...ids('response'), ...looseAnswers.map((answer) => answer.customerguestinstanceresponseId)],
    guestOrders: of('order').map(({ id, parentOrderId }) => ({
      orderStatus: 1,
      userId,
      parentOrderID: parentOrderId,
      orderId: id,
    })),
    guestComments: ids('comment'),
    guestSubjects: ids('subject'),
    responseGroups: ids('group').filter(isGrouped),
  };
}

/** Whether the task of an entry is closed when the entry is resolved, or whether the user is asked. */
export function taskRule({ type, taskId, taskComplete }: JourneyEntry): 'ask' | boolean {
  if (type !== 'order' || !taskId) return false;
  return Number(taskComplete) === 1 ? 'ask' : Number(taskComplete ?? 0) === 0;
}
