/*
 * Stores pivot reports as definitions and decides which version of a report each user sees. A
 * placement on a user's page can carry its own title, description and definition; where it has
 * none, the values of the report apply. Reading for the catalogue or a page also checks that the
 * user may see the data levels, not only the report. Changes branch on whether the user created
 * the report: the creator changes it for everybody, others change only their own part in it.
 */
import { type PivotReportDefinition, withoutCredential } from '../../../../src/app/reports/pivot.model.ts';
import {
  type ReportCatalogueEntry,
  ReportFramework,
  ReportShareStatus,
  type UserReport,
} from '../../../../src/app/reports/report.model.ts';
import { ownUsers } from '../../../platform/accounts.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field, read, type Sent } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import { Refusal } from '../../../platform/refusal.ts';
import {
  changePlacement,
  firstPivotId,
  groupField,
  ownPivotReports,
  ownPlacements,
  type PivotReport,
  pivotReports,
  type Placement,
  placements,
} from '../stored.ts';
import { findLevel } from './data-objects.ts';
import { share, sharing, sharedWithField } from './sharing.ts';

/**
 * Counts the characters of the JSON text, not its bytes.
 */
const longestDefinition = 1_000_000;

/**
 * The checks run before the mapping, so the cast to PivotReportDefinition happens only once the
 * definition is short enough and names a data source. Whatever is stored later is the result of
 * withoutCredential, not the definition as sent.
 */
const definitionField = field
  .byName(field.unread())
  .must('shorter', (definition) => JSON.stringify(definition).length <= longestDefinition)
  .must('a report with a data source', ({ dataSource }) => (dataSource as { index?: unknown } | null)?.index)
  .map((definition) => withoutCredential(definition as PivotReportDefinition))
  .like({ dataSource: { index: 'stays_1' } })
  .sentAs('reportJSON');

/**
 * An unused level is read as null, and createPivot drops it.
 */
const levelName = field.text(100).optional();

/**
 * These fields are merged into placeRequest, where a sent sharedWith marks the request as one for
 * a new report. The definition stays unread here, because createPivot validates it only when a
 * report is really created.
 */
export const newPivot = {
  description: field.text(1000).or('').titled('Description'),
  /**
   * The definition of a new report. When an existing report is placed, the console sends its definition too, as text, but it is
   * ignored.
   */
  reportJSON: field.unread(),
  dataobjectId1: levelName.like('Stays'),
  dataobjectId2: levelName.like(''),
  dataobjectId3: levelName.like(''),
  reporttemplateId: field.id().optional(),
  sharedWith: sharedWithField.ifSent(),
  sharedusers: field.list(field.idOf(ownUsers)).ifSent(),
  ...sharing,
};

/** Whether the user may see the data of a report. Sharing a report doesn't give access to its data. */
const isReadable = (asker: Asker, { levels }: PivotReport): boolean => Boolean(findLevel(asker, levels));

/**
 * Gives undefined both for a report that the user doesn't have and for one whose data they may not
 * see, so callers can't tell the two apart and answer the same way.
 */
export function findPivot(asker: Asker, id: number): PivotReport | undefined {
  const report = ownPivotReports.find(asker, id);
  return report && isReadable(asker, report) ? report : undefined;
}

/**
 * The part that catalogue entries and placed reports have in common. Levels are stored without
 * gaps, so a report with levels ['Stays'] is sent as 'Stays', null, null.
 */
const head = ({ id, reportname, description, definition, levels, sharestatusId }: PivotReport) => ({
  reportId: id,
  reportname,
  reportdescription: description,
  reportframeworkId: ReportFramework.pivot,
  reportJSON: JSON.stringify(definition),
  parameters: [],
  sharestatusId,
  dataobjectId1: levels[0],
  dataobjectId2: levels[1] ?? null,
  dataobjectId3: levels[2] ?? null,
});

export function pivotEntries(asker: Asker): ReportCatalogueEntry[] {
  const all = ownPivotReports.list(asker).filter((report) => isReadable(asker, report));
  return all.map((report) => {
    const isOwn = report.userId === asker.user.id;
    // The filter above guarantees that findLevel has a result here. Both shared flags are 0 for
    // the user's own reports, whatever their status. The copy count covers only the user's own
    // copies: if they made reports 12 and 15 from report 10, the entry of report 10 says 2.
    return {
      ...head(report),
      reportdetaileddescription: report.description,
      customerId: report.customerId,
      reporttemplateId: report.templateId,
      indexname: findLevel(asker, report.levels)!.indexname,
      ownReport: Number(isOwn),
      sharedReport: Number(!isOwn && report.sharestatusId === ReportShareStatus.report),
      sharedTemplate: Number(!isOwn && report.sharestatusId === ReportShareStatus.template),
      copyCount: all.filter(({ templateId, userId }) => templateId === report.id && userId === asker.user.id).length,
    };
  });
}

export function placedPivot(
  asker: Asker,
  { reportId, title, description, definition }: Placement,
): UserReport | undefined {
  const report = findPivot(asker, reportId);
  if (!report) return undefined;
  // An empty title falls back to the name of the report, but an empty description is kept, because
  // only null or undefined falls back there. A definition of null means that the user follows the
  // report's definition.
  const own = {
    reportname: title || report.reportname,
    description: description ?? report.description,
    definition: definition ?? report.definition,
  };
  // The user's values must be spread last, so that head serialises their definition instead of the
  // shared one.
  return { ...head({ ...report, ...own }), reportName: own.reportname, createduserId: report.userId };
}

/** Creates a pivot report. A copy takes over the fields, filters and order of the copied report. */
export function createPivot(
  asker: Asker,
  sent: Sent<typeof newPivot> & { title: string },
  copiedId?: number,
): PivotReport {
  const { store, user } = asker;
  // Dropping unused levels closes gaps: 'Stays', null, 'Rooms' becomes ['Stays', 'Rooms'].
  const levels = [sent.dataobjectId1, sent.dataobjectId2, sent.dataobjectId3].filter((name) => name !== null);
  if (!findLevel(asker, levels)) throw new Refusal(404, "This data object doesn't exist");
  if (!sent.title) throw new Refusal(400, 'A report needs a title');
  const definition = read(asker, definitionField, sent.reportJSON, 'reportJSON');
  const copied = copiedId ? ownPivotReports.get(asker, copiedId) : undefined;
  // A copy starts from what the user sees, so a definition saved in their own placement takes
  // precedence over that of the copied report.
  const seen = copied && (placementsOf(asker, copied)[0]?.definition ?? copied.definition);
  // Only the slice comes from the copied report; the rest of the definition is the one sent. The
  // draft must start with an empty sharedWith, because share() compares the new list with it to
  // find out who is a new reader. The copied report also takes precedence over a sent template id.
  const draft = {
    customerId: user.customerId,
    userId: user.id,
    reportname: sent.title,
    description: sent.description || sent.title,
    definition: { ...definition, ...(seen?.slice && { slice: seen.slice }) },
    levels,
    templateId: (copied ?? ownPivotReports.find(asker, sent.reporttemplateId))?.id ?? null,
    sharestatusId: null,
    sharedWith: [],
  };
  // Pivot reports share their number range with computed reports, and lookups try the computed
  // ones first, so ids must not start below firstPivotId. If that were 1000 and the next id 5, the
  // report would get 1000.
  const report = pivotReports(store).insert({ ...draft, id: Math.max(firstPivotId, pivotReports(store).nextId) });
  // The report has to be stored already, because share() updates it by its id.
  return share(asker, report, sent.sharedWith ?? [], sent);
}

const placementsOf = (asker: Asker, { id }: PivotReport): Placement[] => ownPlacements.by(asker, 'reportId', id);

export const reportRequest = { report: field.record(ownPivotReports).sentAs('reportId') };
export const definitionRequest = { ...reportRequest, definition: definitionField };

/**
 * Saves changes to a pivot report. If a colleague changes a shared report, only they see the change, until the creator changes
 * the report.
 */
export function saveDefinition(call: Call<typeof definitionRequest>): void {
  const {
    store,
    user,
    sent: { report, definition },
  } = call;
  const isCreator = report.userId === user.id;
  if (isCreator) pivotReports(store).update(report.id, { definition });
  // The creator's change resets the definition in every placement to null, so all users follow the
  // report again. Anyone else's change is written only to their own placements.
  const affected = isCreator ? placements(store).by('reportId', report.id) : placementsOf(call, report);
  // Without a placement there is nowhere to keep the change of a user who isn't the creator. The
  // creator needs none, because the report itself has been updated.
  if (!isCreator && !affected.length) throw new Refusal(404, "This report isn't on your page");
  for (const { id } of affected) placements(store).update(id, { definition: isCreator ? null : definition });
}

export const settingsRequest = {
  placement: field.record(ownPlacements).sentAs('reportuserId'),
  reportName: field.text(200).titled('Title'),
  description: field.text(1000).titled('Description'),
  reportgroupId: groupField,
  sharedusers: field.list(field.id()).ifSent(),
  sharedWith: sharedWithField,
  ...sharing,
};

export function saveSettings(call: Call<typeof settingsRequest>): void {
  const { placement, reportName: title, description, reportgroupId, sharedusers, sharedWith } = call.sent;
  const report = ownPivotReports.get(call, placement.reportId);
  if (report.userId !== call.user.id) {
    // Even an empty list is refused, since sending it at all means a change to the sharing.
    if (sharedusers) throw new Refusal(403, 'Only the user who has created a report can share it');
    // Title and description go to this user's placement, so the report keeps its own for everybody
    // else.
    return void changePlacement(call, placement, { reportgroupId, title, description });
  }
  // The creator's description is left out here, because it belongs to the report and is stored
  // there by the next step.
  changePlacement(call, placement, { reportgroupId, title });
  const renamed = pivotReports(call.store).update(report.id, { reportname: title, description });
  // Needs the updated record, because the notification quotes the new name. Whether sharedusers
  // was sent decides if the sharing changes, while the users come from sharedWith; an empty list
  // there ends the sharing.
  if (sharedusers) share(call, renamed, sharedWith, call.sent);
}

/** If the creator deletes a report, it is deleted for everybody. All others only remove it from their own reports. */
export function deleteReport({ store, user, sent: { report } }: Call<typeof reportRequest>): void {
  const isCreator = report.userId === user.id;
  if (isCreator) pivotReports(store).remove(report.id);
  else pivotReports(store).update(report.id, { sharedWith: report.sharedWith.filter((id) => id !== user.id) });
  // Placements refer to the report by id, so those of all users go with it when the creator
  // deletes it. Otherwise only the placements of this user are removed.
  for (const { id, userId } of placements(store).by('reportId', report.id)) {
    if (isCreator || userId === user.id) placements(store).remove(id);
  }
}
