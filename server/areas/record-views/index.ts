/*
 * Registers the endpoints with which consoles load record views and labels and administrators
 * save, change and order views. Reading is open to everyone; writing goes through a server wrapper
 * that refuses users limited to their company, and also demands the admin role. Handlers work on
 * stored views, and `sentView` converts them on the way out.
 */
import type { RecordViewDraft } from '../../../src/app/record-views/record-view.model.ts';
import type { RecordViewLabels } from '../../../src/app/record-views/record-view.model.ts';
import { ownUsers } from '../../platform/accounts.ts';
import type { Area } from '../../platform/area.ts';
import { field, type FieldsOf } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import { customerLabels, ownLabelGroups } from '../labels/labels.service.ts';
import {
  companyLimit,
  customerViews,
  ownViews,
  recordViews,
  sentView,
  viewsOf,
  unlimitedUsers,
} from './record-view.service.ts';
import { addSampleViews } from './sample.ts';

/**
 * Resolves the sent id among the customer's own views, so handlers get the stored view and never
 * one of another customer.
 */
const view = field.record(ownViews).sentAs('customerrecordviewId');
const ids = field.list(field.id());

/**
 * Shared by saving and updating. Users are looked up among the customer's own, so a view can't be
 * given to someone else's users.
 */
const viewForm = {
  recordViewName: field.text(100),
  statusFlag: ids,
  defaultstatusFlag: ids,
  initialstatusFlag: field.wholeNumber().optional(),
  tagGroupId: ids,
  tagId: ids,
  userIds: field.list(field.idOf(ownUsers)),
  onlycompanyrecords: field.flag().map(Boolean),
  status: field.flag().map(Boolean),
} satisfies FieldsOf<RecordViewDraft, 'customerrecordviewId'>;

export const recordViewArea: Area = {
  name: 'record-views',
  setUp(server) {
    const { store } = server;
    const unlimited = unlimitedUsers(server);
    // Every console loads the views and their labels at its start.
    server.get('/configuration/getRecordView', 'everyone', ({ customer }) =>
      customerViews(store, customer.id).map(sentView),
    );
    // Administrators get no exception: they too receive only active views that list them.
    server.get('/configuration/getRecordViewByUserId', 'everyone', ({ user }) => viewsOf(store, user).map(sentView));

    server.get('/tag/getAllTagsandTagGroups', 'everyone', (call): RecordViewLabels => ({
      tags: customerLabels(store, call.customer.id).map(({ id, tagName, moduleId }) => ({
        tagId: id,
        tagName,
        moduleId: moduleId.join(','),
      })),
      tagGroups: ownLabelGroups.list(call).map(({ id, tagGroupName }) => ({ tagGroupId: id, tagGroupName })),
    }));
    unlimited.post('/configuration/saveRecordView', 'admin', viewForm, (call) => {
      // Places the new view last: with three views at 0, 1 and 2, it gets 3.
      const order = customerViews(store, call.customer.id).length;
      return sentView(recordViews(store).insert({ ...call.sent, customerId: call.customer.id, order }));
    });
    unlimited.post('/configuration/updateRecordView', 'admin', { view, ...viewForm }, (call) => {
      // The view only names the target. It is split off so that just the form's fields are
      // written.
      const { view, ...form } = call.sent;
      // A view can limit its users to their company. Users can't limit themselves, because they couldn't undo it.
      const saved = recordViews(store).update(view.id, form);
      // Has to follow the update, because `companyLimit` reads the stored views and must see the
      // new state.
      if (companyLimit(call)) throw new Refusal(400, 'This would limit you to your own company');
      return sentView(saved);
    });
    unlimited.post('/configuration/updateRecordViewOrder', 'admin', { records: field.list({ view }) }, (call) => {
      const named = call.sent.records.map(({ view }) => view.id);
      const others = customerViews(store, call.customer.id).filter(({ id }) => !named.includes(id));
      // Duplicates keep their first place, and views that weren't named follow in their former
      // order. With 1, 2, 3, 4 stored and 3, 1, 3 sent, the result is 3, 1, 2, 4.
      [...new Set(named), ...others.map(({ id }) => id)].forEach((id, order) =>
        recordViews(store).update(id, { order }),
      );
      return { status: 200, message: 'Order saved' };
    });
  },
  sample: addSampleViews,
};
