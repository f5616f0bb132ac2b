/*
 * Puts reports on a user's page and returns them with their data, for computed and pivot reports
 * alike. An id is looked up among the computed reports first and then among the pivot reports, and
 * this decides which module builds the result. saveUserReport validates the target, stores the
 * placement and then builds the answer from what was stored. Creating a pivot report takes the
 * same path, with the report stored before its placement.
 */
import type { ReportGridPosition, UserReport } from '../../../src/app/reports/report.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, partial } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { findReport } from './catalogue/catalogue.ts';
import { computedReport, figuresOf } from './computed.ts';
import { createPivot, findPivot, newPivot, placedPivot } from './pivot/reports.ts';
import type { Chosen } from './report.ts';
import { changePlacement, groupField, ownPlacements, place, placedIn, type Placement, placements } from './stored.ts';

/** The placed report with its data. Undefined if the user has lost the right to it. */
export function findPlaced(asker: Asker, placement: Placement): UserReport | undefined {
  // The fields of the placement are spread last, so its own title and grid apply whichever kind of
  // report was found. A pivot report gets the whole placement, because that may hold a definition
  // of its own.
  const { id, reportId, reportgroupId, title, chosen, grid } = placement;
  const computed = findReport(asker, reportId);
  const report = computed ? computedReport(asker, computed, chosen) : placedPivot(asker, placement);
  return report && { ...report, lnkreportuserId: id, reportgroupId, title, grid };
}

export function getPlaced(asker: Asker, placement: Placement): UserReport {
  const report = findPlaced(asker, placement);
  if (!report) throw new Refusal(404, "This report doesn't exist");
  return report;
}

/**
 * getPlaced runs first and refuses a missing report. A pivot report has no computed figures, so
 * nothing is added to it.
 */
export function withFigures(asker: Asker, placement: Placement): UserReport {
  const computed = findReport(asker, placement.reportId);
  return { ...getPlaced(asker, placement), ...(computed && figuresOf(asker, computed, placement.chosen)) };
}

/**
 * The values stay unread, because only the report knows the kind of each parameter; valueOf checks
 * them during the computation. If a placeholder is sent twice, the last value counts.
 */
export const chosenField = field
  .list({ placeholder: field.text(100), selectedvalue: field.unread() }, 100)
  .map((parameters): Chosen =>
    Object.fromEntries(parameters.map((parameter) => [parameter.placeholder, parameter.selectedvalue])),
  );

const cell = field.number().optional();
const onOrOff = field.flag().map(Boolean);
/**
 * A missing grid becomes an empty object, which saveUserReport takes as no change for a report
 * that is already placed.
 */
const gridField = field
  .group(partial({ col: cell, row: cell, sizex: cell, sizey: cell, resizable: onOrOff, draggable: onOrOff }))
  .or({})
  .map((grid) => grid as ReportGridPosition);

export const placeRequest = {
  placement: field.record(ownPlacements).optional().sentAs('lnkreportuserId'),
  reportId: field.id().optional(),
  reportgroupId: groupField,
  title: field.text(200).or('').titled('Title'),
  chosen: chosenField.sentAs('parameters'),
  grid: gridField,
  ...newPivot,
};

/** This address has three uses: it changes a placed report, creates a pivot report, or places an existing report. */
export function saveUserReport(call: Call<typeof placeRequest>): UserReport {
  const { placement, reportId, reportgroupId, title, grid, sharedWith, sharedusers } = call.sent;
  // An empty list counts as sent too, so a new report that is shared with nobody is also created
  // here.
  if (!placement && sharedWith) return createAndPlace(call);
  const id = placement?.reportId ?? reportId ?? 0;
  const computed = findReport(call, id);
  const pivot = computed ? undefined : findPivot(call, id);
  if (!computed && !pivot) throw new Refusal(404, "This report doesn't exist");
  // "Share as report" sends the existing report. The user shares a new report that is made from it.
  if (!placement && pivot && sharedusers?.length)
    return createAndPlace(
      { ...call, sent: { ...call.sent, reportJSON: pivot.definition, sharedWith: sharedusers } },
      id,
    );
  // Keeps only the parameters that the computed report declares and drops all others. A pivot
  // report has none, so it stores an empty object.
  const chosen = Object.fromEntries(
    computed?.parameters.map(({ placeholder }) => [placeholder, call.sent.chosen[placeholder]]) ?? [],
  );
  // An empty grid is left out of the change, so saving new parameters doesn't reset the position
  // on the page.
  const saved = placement
    ? changePlacement(call, placement, { reportgroupId, title, chosen, ...(Object.keys(grid).length && { grid }) })
    : place(call, { reportId: id, reportgroupId, title, chosen, grid });
  // Computing the report also refuses invalid parameters, so they are not stored.
  return withFigures(call, saved);
}

export function createAndPlace(call: Call<typeof placeRequest>, copiedId?: number): UserReport {
  const { reportgroupId, title, grid } = call.sent;
  // The report must exist before it can be placed, because the placement stores its new id.
  const { id } = createPivot(call, call.sent, copiedId);
  return getPlaced(call, place(call, { reportId: id, reportgroupId, title, grid }));
}

export const orderRequest = {
  reportOrderList: field.list({
    placement: field.record(ownPlacements).sentAs('lnkreportuserId'),
    order: field.wholeNumber(),
  }),
};

/** Stores a new order. The request contains only the moved reports; the others keep their order. */
export function saveOrder(call: Call<typeof orderRequest>): void {
  // Each report group has its own order, so a request with reports from several groups is handled
  // group by group.
  for (const [groupId, named] of Map.groupBy(call.sent.reportOrderList, ({ placement }) => placement.reportgroupId)) {
    // Reports that the user can no longer open are left out, since the sent positions count only
    // those shown on the page.
    const ids = placedIn(call, groupId)
      .filter((other) => !named.some(({ placement }) => placement.id === other.id) && findPlaced(call, other))
      .map(({ id }) => id);
    // Inserting in ascending order keeps earlier insertions in place. With A, B, C, D and the
    // request C to 1 and B to 2, the rest is A, D; then follow A, C, D and A, C, B, D. Starting
    // with B would end in A, C, D, B.
    for (const { placement, order } of named.sort((a, b) => a.order - b.order)) ids.splice(order, 0, placement.id);
    ids.forEach((id, order) => placements(call.store).update(id, { order }));
  }
}
