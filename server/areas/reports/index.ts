/*
 * Sets up the addresses for reports: the catalogue, a user's groups, the placed reports and their
 * parameters. The catalogue joins computed reports with pivot reports, and a report from it is
 * saved as a placement, which the later calls use to run, order or remove it. Handlers get fields
 * that are already checked, and most of the work is passed on to the modules for placing,
 * computing and pivot data.
 */
import { generalGroup, type ReportCatalogueEntry, type ReportGroup } from '../../../src/app/reports/report.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { reportsFor } from './catalogue/catalogue.ts';
import { clickRequest, clickThrough, computedHead } from './computed.ts';
import { addPivotEndpoints } from './pivot/index.ts';
import { pivotEntries } from './pivot/reports.ts';
import {
  chosenField,
  createAndPlace,
  findPlaced,
  orderRequest,
  placeRequest,
  saveOrder,
  saveUserReport,
  withFigures,
} from './placing.ts';
import { addReportTokens } from './report-tokens.ts';
import { firstParameters, sentParameter } from './report.ts';
import { addSampleReports } from './sample.ts';
import {
  groupField,
  ownPlacements,
  ownReportGroups,
  placedIn,
  placements,
  reportGroups,
  type StoredGroup,
} from './stored.ts';

const sentGroup = ({ id, reportgroupname }: StoredGroup): ReportGroup => ({ reportgroupId: id, reportgroupname });

/**
 * Both parts depend on the asker, so two users can get different catalogues. The longer
 * description of a computed report is its ordinary description under a second name.
 */
const catalogueOf = (asker: Asker): ReportCatalogueEntry[] => [
  ...reportsFor(asker).map((report) => ({
    ...computedHead(report),
    reportdetaileddescription: report.reportdescription,
    parameters: firstParameters(asker, report),
  })),
  ...pivotEntries(asker),
];

const dependent = { reportparameterId: field.id().like(14), selectedparameters: chosenField };
const copied = { ...placeRequest, copyReportId: field.wholeNumber(1) };
/**
 * The client sends a number as `lnkreportuserId`, and the handlers receive the record itself as
 * `sent.placement`. The lookup goes through `ownPlacements`.
 */
const placed = { placement: field.record(ownPlacements).sentAs('lnkreportuserId') };

/** Reports for every user. Each one needs the right to the records that it contains. */
export const reportsArea: Area = {
  name: 'reports',
  sample: addSampleReports,
  setUp(server) {
    addReportTokens(server);
    addPivotEndpoints(server);

    server.get('/getreportsforcustomer', 'everyone', catalogueOf);
    server.get('/reports/getreportgroups', 'everyone', (call) => ownReportGroups.list(call).map(sentGroup));

    server.post('/reports/addReportGroup', 'everyone', { reportgroupname: field.text(100) }, (call) => {
      const { sent, store, user } = call;
      // The general group is part of the comparison although it isn't stored with the user's
      // groups, so its name is taken too. Case doesn't count: "Arrivals" rules out "arrivals".
      const names = [generalGroup, ...ownReportGroups.list(call)].map((group) => group.reportgroupname.toLowerCase());
      if (names.includes(sent.reportgroupname.toLowerCase()))
        throw new Refusal(400, 'You already have a group with this name');
      // The owner comes from the session and is written after the sent fields, so a request can't
      // create a group for somebody else.
      return sentGroup(reportGroups(store).insert({ ...sent, customerId: user.customerId, userId: user.id }));
    });

    // A placement for which `findPlaced` gives nothing is skipped, and the rest of the list is
    // still sent.
    server.post('/reports/getReportGroupListForUser', 'everyone', { reportgroupId: groupField }, (call) =>
      placedIn(call, call.sent.reportgroupId).flatMap((placement) => findPlaced(call, placement) ?? []),
    );
    server.post('/reports/saveUserReport', 'everyone', placeRequest, saveUserReport);
    server.post('/reports/copyFlexmonsterReport', 'everyone', copied, (call) =>
      createAndPlace(call, call.sent.copyReportId),
    );
    server.post('/reports/getReportForUser', 'everyone', placed, (call) => withFigures(call, call.sent.placement));
    // Takes away the placement alone; the report that it refers to isn't touched here.
    server.post('/reports/removeUserReport', 'everyone', placed, ({ store, sent }) =>
      placements(store).remove(sent.placement.id),
    );
    server.post('/reports/saveReportOrder', 'everyone', orderRequest, saveOrder);
    server.post('/reports/clickThroughReport', 'everyone', clickRequest, clickThrough);

    server.post('/reports/dependentParameter', 'everyone', dependent, (call) => {
      // The search covers the reports that this user is offered, so a parameter of another report
      // counts as not existing.
      const parameter = reportsFor(call)
        .flatMap(({ parameters }) => parameters)
        .find((parameter) => parameter.reportparameterId === call.sent.reportparameterId);
      if (!parameter) throw new Refusal(404, "This parameter doesn't exist");
      const chosen = call.sent.selectedparameters;
      // A parameter without an `applies` check is always sent. The answer is empty just when the
      // check returns exactly `false` for the chosen values.
      return parameter.applies?.(call, chosen) === false ? undefined : sentParameter(call, parameter, chosen);
    });
  },
};
