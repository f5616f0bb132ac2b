import type { RecordViewLabels } from '../../../src/app/record-views/record-view.model.ts';
import { users } from '../../platform/accounts.ts';
import { idList, isOn, list, optionalNumber, record, text, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import type { Area } from '../../platform/area.ts';
import { customerLabels, labelGroups } from '../labels/labels.service.ts';
import { customerViews, findView, recordViews, sentView, viewsOf } from './record-view.service.ts';
import { addSampleViews } from './sample.ts';

export const recordViewArea: Area = {
  name: 'record-views',
  setUp(server) {
    const { store } = server;
    server.get('/configuration/getRecordView', 'everyone', ({ customer }) =>
      customerViews(store, customer.id).map(sentView),
    );
    server.get('/configuration/getRecordViewByUserId', 'everyone', ({ user }) => viewsOf(store, user).map(sentView));

    server.get('/tag/getAllTagsandTagGroups', 'everyone', ({ customer }): RecordViewLabels => ({
      tags: customerLabels(store, customer.id).map(({ id, tagName, moduleId }) => ({
        tagId: id,
        tagName,
        moduleId: moduleId.join(','),
      })),
      tagGroups: labelGroups(store)
        .by('customerId', customer.id)
        .map(({ id, tagGroupName }) => ({ tagGroupId: id, tagGroupName })),
    }));
    server.post('/configuration/saveRecordView', 'admin', (call) => {
      const order = customerViews(store, call.customer.id).length;
      return sentView(recordViews(store).insert({ ...readView(store, call), customerId: call.customer.id, order }));
    });
    server.post('/configuration/updateRecordView', 'admin', (call) =>
      sentView(recordViews(store).update(ownView(store, call, call.body).id, readView(store, call))),
    );
    server.post('/configuration/updateRecordViewOrder', 'admin', (call) => {
      const named = list(call.body['records'], 'records').map(
        (entry) => ownView(store, call, record(entry, 'records')).id,
      );
      const others = customerViews(store, call.customer.id).filter(({ id }) => !named.includes(id));
      [...new Set(named), ...others.map(({ id }) => id)].forEach((id, order) =>
        recordViews(store).update(id, { order }),
      );
      return { status: 200, message: 'Order saved' };
    });
  },
  sample: addSampleViews,
};

function ownView(store: Store, { customer }: RequestCall, named: Record<string, unknown>) {
  const view = findView(store, customer.id, wholeNumber(named['customerrecordviewId'], 'customerrecordviewId'));
  if (!view) throw new Refusal(404, 'There is no such record view');
  return view;
}

function readView(store: Store, { body, customer }: RequestCall) {
  const userIds = idList(body['userIds'], 'userIds');
  if (userIds.some((id) => users(store).get(id)?.customerId !== customer.id)) {
    throw new Refusal(400, 'One of the chosen users does not exist');
  }
  return {
    recordViewName: text(body['recordViewName'], 'recordViewName', 100).trim(),
    statusFlag: idList(body['statusFlag'], 'statusFlag'),
    defaultstatusFlag: idList(body['defaultstatusFlag'], 'defaultstatusFlag'),
    initialstatusFlag: optionalNumber(body['initialstatusFlag'], 'initialstatusFlag') ?? null,
    tagGroupId: idList(body['tagGroupId'], 'tagGroupId'),
    tagId: idList(body['tagId'], 'tagId'),
    userIds,
    onlycompanyrecords: isOn(body['onlycompanyrecords']),
    status: isOn(body['status']),
  };
}
