import type { PivotReportDefinition } from '../../../src/app/reports/pivot.model.ts';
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

/** A report that a user has placed in one of their tabs. */
export interface Placement extends OfUser {
  /** The id of a computed report or of a pivot report. */
  reportId: number;
  reportgroupId: number | null;
  order: number;
  title: string;
  chosen: Chosen;
  grid: ReportGridPosition;
  /** The user's own changes to a colleague's pivot report. The report itself stays as it is. */
  description?: string;
  definition?: PivotReportDefinition | null;
}

/** A pivot report. `userId` is its creator. */
export interface PivotReport extends OfUser {
  reportname: string;
  description: string;
  definition: PivotReportDefinition;
  /** The path of its data objects in the tree, from the top. */
  levels: string[];
  /** The report from which it was created. */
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
/** Null is the tab "General". */
export const groupField = field.idOf(ownReportGroups).optional();

export const placements = (store: Store) => store.collection<Placement>('placedReports');
export const ownPlacements = new Owned('placed report', placements, { reach: ofUser });

export const pivotReports = (store: Store) => store.collection<PivotReport>('pivotReports');
/** The pivot reports that the user has created, or that colleagues have shared with them. */
export const ownPivotReports = new Owned('report', pivotReports, {
  reach: (asker) => (report) => ofUser(asker)(report) || report.sharedWith.includes(asker.user.id),
});

/** Computed reports and pivot reports share one sequence of ids. Those from this one on are pivot reports. */
export const firstPivotId = 1001;

export const placedIn = (asker: Asker, groupId: number | null): Placement[] =>
  ownPlacements
    .by(asker, 'userId', asker.user.id)
    .filter(({ reportgroupId }) => reportgroupId === groupId)
    .sort((a, b) => a.order - b.order);

const endOf = (asker: Asker, groupId: number | null): number => (placedIn(asker, groupId).at(-1)?.order ?? -1) + 1;

/** Adds a report at the end of a tab. */
export function place(
  asker: Asker,
  given: Pick<Placement, 'reportId' | 'reportgroupId'> & Partial<Placement>,
): Placement {
  const { id: userId, customerId } = asker.user;
  const order = endOf(asker, given.reportgroupId);
  return placements(asker.store).insert({ title: '', chosen: {}, grid: {}, ...given, customerId, userId, order });
}

/** Changes a placed report. If it moves to another tab, it goes to the end. */
export function changePlacement(
  asker: Asker,
  before: Placement,
  changes: Pick<Placement, 'reportgroupId'> & Partial<Placement>,
): Placement {
  const order = changes.reportgroupId === before.reportgroupId ? before.order : endOf(asker, changes.reportgroupId);
  return placements(asker.store).update(before.id, { ...changes, order });
}
