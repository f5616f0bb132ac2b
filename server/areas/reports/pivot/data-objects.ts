/*
 * Defines which records pivot reports can use and how they belong together, and cuts this tree
 * down to what a user may see. All three exported functions walk the tree through `allowed`, so a
 * level without the needed right disappears together with everything below it.
 */
import { may } from '../../../../src/app/core/session/rights.model.ts';
import type { ReportDataObject } from '../../../../src/app/reports/report.model.ts';
import type { Asker } from '../../../platform/owned.ts';
import { itemsOfStay, ownShares, type StoredShare } from '../../invoices/invoices.service.ts';
import { ownStays } from '../../records/records.service.ts';
import { ownTasks, type StoredTask, workPeriods } from '../../tasks/tasks.service.ts';
import { shareKind, stayKind, taskKind, taxKind, workKind } from './kinds.ts';
import { below, type Level, top } from './level.ts';

interface Branch {
  level: Level;
  branches: Branch[];
}

/**
 * The cast gives up the record type so that levels of different records fit in one tree. This
 * works because a level's fields are applied to the records of that same level.
 */
const branch = <T>(level: Level<T>, ...branches: Branch[]): Branch => ({ level: level as Level, branches });

const taxesOf = ({ taxrates }: StoredShare) => taxrates;
const workOf = ({ store }: Asker, { id }: StoredTask) => workPeriods(store).by('taskId', id);

const stays = top(stayKind, (asker) => ownStays.list(asker));
const shares = top(shareKind, (asker) => ownShares.list(asker));
const tasks = top(taskKind, (asker) => ownTasks.list(asker));
/**
 * A stay has no direct link to its charges: the way goes from the stay to its invoice items, and
 * from each item to its shares.
 */
const stayShares = below(stays, shareKind, (asker, stay) =>
  itemsOfStay(asker.store, stay.id).flatMap(({ id }) => ownShares.by(asker, 'invoiceitemId', id)),
);
const stayTasks = below(stays, taskKind, (asker, stay) => ownTasks.by(asker, 'stayId', stay.id));

/** The records from which pivot reports can be made, as a tree: stays, for example, have charges and tasks. */
const tree = [
  branch(
    stays,
    branch(stayShares, branch(below(stayShares, taxKind, (_asker, { record }) => taxesOf(record)))),
    branch(stayTasks, branch(below(stayTasks, workKind, (asker, { record }) => workOf(asker, record)))),
  ),
  branch(shares, branch(below(shares, taxKind, (_asker, share) => taxesOf(share)))),
  branch(tasks, branch(below(tasks, workKind, workOf))),
];

const allowed = ({ user }: Asker, branches: Branch[]) => branches.filter(({ level }) => may(user, level.access));

export const dataObjects = (asker: Asker, within = tree): ReportDataObject[] =>
  allowed(asker, within).map(({ level, branches }) => ({
    dataobjectname: level.name,
    indexname: level.indexname,
    subobjects: dataObjects(asker, branches),
  }));

/** The last level of this path, if the user may see all its levels. */
export function findLevel(asker: Asker, [name, ...lower]: string[], within = tree): Level | undefined {
  // Takes one name per step: for Stays, Charges, Taxes it finds Stays, then looks for Charges
  // among its branches, and so on. An unknown or forbidden name, or an empty path, gives
  // `undefined`.
  const found = allowed(asker, within).find(({ level }) => level.name === name);
  return found && lower.length ? findLevel(asker, lower, found.branches) : found?.level;
}

/**
 * The same levels as a flat list, each parent before its branches.
 */
export const levelsFor = (asker: Asker, within = tree): Level[] =>
  allowed(asker, within).flatMap(({ level, branches }) => [level, ...levelsFor(asker, branches)]);
