import type { RecordView, RecordViewDraft, RecordViewStatus } from '../../../src/app/record-views/record-view.model.ts';
import type { User } from '../../platform/accounts.ts';
import { foreignKey, inList } from '../../platform/dependents.ts';
import { Owned, type Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';

export interface StoredRecordView extends Stored, Omit<RecordViewDraft, 'customerrecordviewId'> {
  customerId: number;
  /** The position in the customer's list. */
  order: number;
}

export const recordViews = (store: Store) => store.collection<StoredRecordView>('recordViews');
export const ownViews = new Owned('record view', recordViews, { name: ({ recordViewName }) => recordViewName });
foreignKey('label', recordViews, inList('tagId'), 'set null');

/** The customer's views in order. */
export const customerViews = (store: Store, customerId: number): StoredRecordView[] =>
  recordViews(store)
    .by('customerId', customerId)
    .toSorted((a, b) => a.order - b.order || a.id - b.id);

/** The active views that a user has been given. */
export const viewsOf = (store: Store, user: User): StoredRecordView[] =>
  customerViews(store, user.customerId).filter(({ status, userIds }) => status && userIds.includes(user.id));

/**
 * The company to which a user is limited, or null. Users who belong to a company see only its stays and contacts, unless one of
 * their record views shows all. A user without any view stays limited. The customer's own staff belong to no company.
 */
export const companyLimit = ({ store, user }: Asker): number | null =>
  user.companyId && viewsOf(store, user).every(({ onlycompanyrecords }) => onlycompanyrecords) ? user.companyId : null;

/** Registers endpoints that change settings of the whole property. They refuse users who are limited to a company. */
export const unlimitedUsers = (server: Server) => server.checking(demandUnlimitedUser);

/** The same check for a single case within an endpoint. */
export function demandUnlimitedUser(asker: Asker): void {
  if (companyLimit(asker)) throw new Refusal(403, 'You can only work with your own company');
}

/** A view in the form in which it is sent to the console. */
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
