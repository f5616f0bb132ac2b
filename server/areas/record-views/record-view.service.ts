import type { RecordView, RecordViewDraft, RecordViewStatus } from '../../../src/app/record-views/record-view.model.ts';
import type { User } from '../../platform/accounts.ts';
import { hangsOn, inList } from '../../platform/dependents.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface StoredRecordView extends Stored, Omit<RecordViewDraft, 'customerrecordviewId'> {
  customerId: number;
  /** The place in the customer's list. */
  order: number;
}

export const recordViews = (store: Store) => store.collection<StoredRecordView>('recordViews');
export const ownViews = new Owned('record view', recordViews, { name: ({ recordViewName }) => recordViewName });
hangsOn('label', recordViews, inList('tagId'), 'let go');

/** The customer's views in their order. */
export const customerViews = (store: Store, customerId: number): StoredRecordView[] =>
  recordViews(store)
    .by('customerId', customerId)
    .toSorted((one, other) => one.order - other.order || one.id - other.id);

/** The active views that the user may use. */
export const viewsOf = (store: Store, user: User): StoredRecordView[] =>
  customerViews(store, user.customerId).filter(({ status, userIds }) => status && userIds.includes(user.id));

/**
 * The company to whose stays and contacts a user is limited: the own one, unless one of the user's views shows more.
 * So taking the last view away opens nothing. Staff of the house belong to no company and have no limit.
 */
export const companyLimit = ({ store, user }: Asker): number | null =>
  user.companyId && viewsOf(store, user).every(({ onlycompanyrecords }) => onlycompanyrecords) ? user.companyId : null;

/** Adds endpoints that change what the whole house shares, such as its set-up: they refuse who is limited to a company. */
export const wholeHouse = (server: Server) => server.checking(demandWholeHouse);

/** For an endpoint of which only a part concerns the whole house. */
export function demandWholeHouse(asker: Asker): void {
  if (companyLimit(asker)) throw new Refusal(403, 'You can only work with your own company');
}

/** A view as the console gets it. */
export function sentView(view: StoredRecordView): RecordView {
  const ids = (list: number[]) => (list.length ? list.join(',') : null);
  return {
    customerrecordviewId: view.id,
    recordViewName: view.recordViewName,
    active: view.status ? 1 : 0,
    onlycompanyrecords: view.onlycompanyrecords ? 1 : 0,
    lnkstatusflag: JSON.stringify(statusEntries(view)),
    lnktaggroupids: ids(view.tagGroupId),
    lnktagids: ids(view.tagId),
    lnkuserids: ids(view.userIds),
  };
}

function statusEntries({ statusFlag, defaultstatusFlag, initialstatusFlag }: StoredRecordView): RecordViewStatus[] {
  const mentioned = new Set([
    ...statusFlag,
    ...defaultstatusFlag,
    ...(initialstatusFlag === null ? [] : [initialstatusFlag]),
  ]);
  return [...mentioned].map((statusflag) => ({
    statusflag,
    statuses: statusFlag.includes(statusflag) ? 1 : 0,
    defaultstatus: defaultstatusFlag.includes(statusflag) ? 1 : 0,
    initialstatus: initialstatusFlag === statusflag ? 1 : 0,
  }));
}
