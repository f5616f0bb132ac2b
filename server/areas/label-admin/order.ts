/*
 * Manages label groups and the places of groups and labels. Both order endpoints merge the sent
 * order into the present one with arranged and then write the resulting places back. Labels
 * without a group form a block of their own, shown as an empty id among the groups, whose place is
 * kept in ungroupedPlaces.
 */
import { arranged } from '../../../src/app/shared/lists/order.model.ts';
import { field } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import {
  customerLabels,
  groupOrder,
  labelGroups,
  labels,
  ownLabelGroups,
  ungroupedPlaces,
} from '../labels/labels.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { label } from './forms.ts';

const group = field.idOf(ownLabelGroups).optional();

const labelOrder = {
  orderedLabelList: field.list({ label, index: field.wholeNumber(), tagGroupId: group, isUngrouped: field.flag() }),
};

/**
 * The endpoints for label groups and for the order of groups and labels. Entries that a new order doesn't name keep their
 * place.
 */
export function addGroupsAndOrder(server: Server): void {
  const { store } = server;
  const unlimited = unlimitedUsers(server);

  // The order also contains an empty id for the labels without a group. It isn't a group, so
  // flatMap drops it.
  server.get('/tagging/getTagGroups', 'admin', ({ customer }) =>
    groupOrder(store, customer.id).flatMap((id) =>
      id ? { tagGroupId: id, tagGroupName: labelGroups(store).get(id)!.tagGroupName } : [],
    ),
  );

  const tagGroupName = field.text(100).titled('Label Group Name');
  unlimited.post('/tagging/addTagGroup', 'admin', { tagGroupName }, (call) => {
    const { tagGroupName } = call.sent;
    const groups = ownLabelGroups.list(call);
    if (groups.some((group) => group.tagGroupName === tagGroupName))
      throw new Refusal(400, 'This group already exists');
    // A new group goes to the end: after the orders 1 and 3 it gets 4, and the first group gets 1.
    const order = Math.max(0, ...groups.map(({ order }) => order)) + 1;
    const { id } = labelGroups(store).insert({ tagGroupName, order, customerId: call.customer.id });
    return { tagGroupId: id, tagGroupName };
  });

  unlimited.post('/tagging/setTagGroupOrder', 'admin', { groups: field.list({ tagGroupId: group }) }, (call) => {
    const customerId = call.customer.id;
    const named = call.sent.groups.map(({ tagGroupId }) => tagGroupId);
    const ordered = arranged(groupOrder(store, customerId), named);
    // The old place is removed first, so that at most one is left for the customer.
    for (const { id } of ungroupedPlaces(store).by('customerId', customerId)) ungroupedPlaces(store).remove(id);
    // The order [null, 5, 7] stores place 0 for the ungrouped labels and the orders 1 and 2 for
    // the groups. If null comes last, no place is stored for it.
    ordered.forEach((id, order) => {
      if (id) labelGroups(store).update(id, { order });
      else if (order < ordered.length - 1) ungroupedPlaces(store).insert({ customerId, order });
    });
  });

  unlimited.post('/tagging/setLabelOrder', 'admin', labelOrder, ({ customer, sent }) => {
    const entries = sent.orderedLabelList.sort((a, b) => a.index - b.index);
    for (const { label, tagGroupId, isUngrouped } of entries) {
      // Without a group and without isUngrouped the label stays where it is. For a label in group
      // 3, null with isUngrouped counts as a change; for one that has no group it doesn't.
      const changesGroup = (tagGroupId || isUngrouped) && tagGroupId !== (label.tagGroupId ?? null);
      // First put the label at the end of its new group. The loop below moves it to its place.
      if (changesGroup) labels(store).update(label.id, { tagGroupId, order: Number.MAX_SAFE_INTEGER });
    }
    // Read again, because the loop above may have given the labels a new group.
    const named = entries.map(({ label }) => labels(store).get(label.id)!);
    // A missing group and null must share one key, or the ungrouped labels would be split into two
    // lists.
    const groups = Map.groupBy(customerLabels(store, customer.id), ({ tagGroupId }) => tagGroupId ?? null);
    for (const members of groups.values()) {
      arranged(members, named).forEach((member, place) => {
        // Places start at 1 in each group, and labels that already have the right place aren't
        // written.
        if (member.order !== place + 1) labels(store).update(member.id, { order: place + 1 });
      });
    }
  });
}
