import { generalGroup, type ReportGroup } from '../../../src/app/reports/report.model.ts';
import type { Area } from '../../platform/area.ts';
import { field } from '../../platform/fields.ts';
import { Owned } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { reportsFor } from './catalogue/catalogue.ts';
import { addReportTokens } from './report-tokens.ts';
import { sentParameter } from './report.ts';

interface StoredGroup extends Stored {
  customerId: number;
  userId: number;
  reportgroupname: string;
}

const reportGroups = (store: Store) => store.collection<StoredGroup>('reportGroups');
const ownReportGroups = new Owned('report group', reportGroups, {
  reach:
    ({ user }) =>
    ({ userId }) =>
      userId === user.id,
});

const sentGroup = ({ id, reportgroupname }: StoredGroup): ReportGroup => ({ reportgroupId: id, reportgroupname });

const dependent = {
  reportparameterId: field.id().like(14),
  selectedparameters: field.list({ placeholder: field.text(100), selectedvalue: field.unread() }, 100),
};

export const reportsArea: Area = {
  name: 'reports',
  setUp(server) {
    addReportTokens(server);

    server.get('/reports/getreportgroups', 'everyone', (call) => ownReportGroups.list(call).map(sentGroup));

    server.post('/reports/addReportGroup', 'everyone', { reportgroupname: field.text(100) }, (call) => {
      const { sent, store, user } = call;
      const names = [generalGroup, ...ownReportGroups.list(call)].map((group) => group.reportgroupname.toLowerCase());
      if (names.includes(sent.reportgroupname.toLowerCase())) throw new Refusal(400, 'You have a group of this name');
      return sentGroup(reportGroups(store).insert({ ...sent, customerId: user.customerId, userId: user.id }));
    });

    server.post('/reports/dependentParameter', 'everyone', dependent, (call) => {
      const { reportparameterId, selectedparameters } = call.sent;
      const parameter = reportsFor(call)
        .flatMap(({ parameters }) => parameters)
        .find((one) => one.reportparameterId === reportparameterId);
      if (!parameter) throw new Refusal(404, 'There is no such parameter');
      const chosen = selectedparameters.map(({ placeholder, selectedvalue }) => [placeholder, selectedvalue] as const);
      return sentParameter(call, parameter, Object.fromEntries(chosen));
    });
  },
};
