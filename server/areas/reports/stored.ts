import type { PivotReportDefinition } from '../../../src/app/reports/pivot/pivot.model.ts';
import type { ReportGridPosition } from '../../../src/app/reports/report.model.ts';
import { field } from '../../platform/fields.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store } from '../../platform/store.ts';
import type { Chosen } from './report.ts';

interface OfUser extends OwnedRecord {
  userId: number;
}

export interface StoredGroup extends OfUser {
  reportgroupname: string;
}

/** A report in one of a user's tabs. */
export interface Placement extends OfUser {
  /** One of the catalogue, or a pivot report. */
  reportId: number;
  reportgroupId: number | null;
  order: number;
  title: string;
  chosen: Chosen;
  grid: ReportGridPosition;
  /** What the user has made of a colleague's pivot report, which stays as it is. */
  description?: string;
  definition?: PivotReportDefinition | null;
}

/** Its `userId` is the creator's. */
export interface PivotReport extends OfUser {
  reportname: string;
  description: string;
  definition: PivotReportDefinition;
  /** The names of its data objects, from the top. */
  levels: string[];
  /** The report that it was made from. */
  templateId: number | null;
  sharestatusId: number | null;
  sharedWith: number[];
}

const ofUser =
  ({ user }: Asker) =>
  ({ userId }: OfUser) =>
    userId === user.id;

export const reportGroups = (store: Store) => store.collection<StoredGroup>('reportGroups');
export const ownReportGroups = new Owned('report group', reportGroups, { reach: ofUser });
/** Null is "General". */
export const groupField = field.idOf(ownReportGroups).optional();

export const placements = (store: Store) => store.collection<Placement>('placedReports');
export const ownPlacements = new Owned('placed report', placements, { reach: ofUser });

export const pivotReports = (store: Store) => store.collection<PivotReport>('pivotReports');
/** Those that the user has made, and those that are shared with them. */
export const ownPivotReports = new Owned('report', pivotReports, {
  reach: (asker) => (report) => ofUser(asker)(report) || report.sharedWith.includes(asker.user.id),
});

/** Pivot reports and those of the catalogue are numbered together: the ids below this one are the catalogue's. */
export const firstPivotId = 1001;

export const placedIn = (asker: Asker, groupId: number | null): Placement[] =>
  ownPlacements
    .by(asker, 'userId', asker.user.id)
    .filter(({ reportgroupId }) => reportgroupId === groupId)
    .sort((one, other) => one.order - other.order);

const endOf = (asker: Asker, groupId: number | null): number => (placedIn(asker, groupId).at(-1)?.order ?? -1) + 1;

/** Puts a report at the end of a tab. */
export function place(
  asker: Asker,
  given: Pick<Placement, 'reportId' | 'reportgroupId'> & Partial<Placement>,
): Placement {
  const { id: userId, customerId } = asker.user;
  const order = endOf(asker, given.reportgroupId);
  return placements(asker.store).insert({ title: '', chosen: {}, grid: {}, ...given, customerId, userId, order });
}

/** In another tab it comes last. */
export function changePlacement(
  asker: Asker,
  before: Placement,
  changes: Pick<Placement, 'reportgroupId'> & Partial<Placement>,
): Placement {
  const order = changes.reportgroupId === before.reportgroupId ? before.order : endOf(asker, changes.reportgroupId);
  return placements(asker.store).update(before.id, { ...changes, order });
}
