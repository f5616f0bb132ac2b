import { may } from '../../../src/app/core/session/rights.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import type { Server } from '../../platform/server.ts';
import { labels } from '../labels/labels.service.ts';
import { companyLimit, unlimitedUsers } from '../record-views/record-view.service.ts';
import { acceptedLabels, labelValues } from '../records/label-values.service.ts';
import { passOnRoom, shareRoom, sharedWith } from '../sharing/shared-rooms.service.ts';
import { listedRooms, roomSearch, searchRooms } from './lists.ts';
import { ownRooms } from './rooms.service.ts';
import { addRoom, changeRoom, roomForm } from './saving.service.ts';

/** The form sends line breaks as "<br>". They are stored as plain text, because guests can see the value in messages. */
const assignedLabels = labelValues.map((values) =>
  values.map((value) =>
    value.valuestring ? { ...value, valuestring: value.valuestring.replace(/<br\s*\/?>/gi, '\n') } : value,
  ),
);

const saved = { ...roomForm, assignedLabels, shareWithCustomer: sharedWith.ifSent() };

const updated = {
  ...saved,
  room: field.record(ownRooms).sentAs('customerTabletid'),
  fullUpdate: field.flag(),
  availableTagIds: field.list(field.id().optional()),
};

const added = { ...saved, originalcustomertabletId: field.id().optional() };

export function addRoomEndpoints(server: Server): void {
  const unlimited = unlimitedUsers(server);
  // Everybody can ask, because forms of all areas have a field for a room.
  const which = { roomId: field.wholeNumber().optional(), alllabeldata: field.flag() };
  server.get('/customerTablet/fetchAllCustomerRooms2/:customerId', 'everyone', which, (call) => {
    const { roomId, alllabeldata } = call.sent;
    // A single room is loaded for editing. Users who are limited to a company can't edit rooms.
    if (roomId !== null && companyLimit(call)) return [];
    const found = roomId === null ? ownRooms.list(call) : [ownRooms.find(call, roomId) ?? []].flat();
    const withLabels = Boolean(roomId ?? alllabeldata) && may(call.user, 'admin') && !companyLimit(call);
    return listedRooms(call, found, withLabels);
  });
  server.post('/roomType/getRooms', 'everyone', roomSearch, searchRooms);

  unlimited.post('/customerTablet/addRoom', 'admin', added, (call) => {
    const { assignedLabels, shareWithCustomer = [], originalcustomertabletId: sourceId, ...form } = call.sent;
    // A copied room may take over read-only values from its source.
    const held = (sourceId && ownRooms.find(call, sourceId)?.labels) || [];
    const room = addRoom(call, { ...form, labels: acceptedLabels(call, held, once(assignedLabels)) });
    shareRoom(call, room, shareWithCustomer);
    return { insertId: room.id };
  });

  unlimited.post('/customerTablet/updateRoom', 'admin', updated, (call) => {
    const { room, shareWithCustomer, assignedLabels: _a, fullUpdate: _f, availableTagIds: _t, ...form } = call.sent;
    const after = changeRoom(call, room, { ...form, labels: acceptedLabels(call, room.labels, wantedLabels(call)) });
    passOnRoom(call.store, room, after);
    if (shareWithCustomer) shareRoom(call, after, shareWithCustomer);
    return { customerTabletid: room.id };
  });
}

const once = (values: LabelValue[]) => [...new Map(values.map((value) => [value.tagId, value])).values()];

/** The label values to store. A full update replaces all labels, except fields that the form didn't show. */
function wantedLabels({ store, sent }: Call<typeof updated>): LabelValue[] {
  const isNamed = ({ tagId }: LabelValue) =>
    sent.fullUpdate && (labels(store).get(tagId)?.updateGuestDisplay !== 1 || sent.availableTagIds.includes(tagId));
  return once([...sent.room.labels.filter((value) => !isNamed(value)), ...sent.assignedLabels]);
}
