/*
 * Builds the list of guests, with one row for each stay and its open items. `guestRows` first
 * settles the period and the user's choices, then takes either the named stays or all of the
 * customer's. `itemMaker` turns each stay into a bar, or drops it. The filters, the sorting by
 * name and the due tasks follow on what is left.
 */
import { type DashboardItem, type DashboardRow, defaultPeriod } from '../../../src/app/dashboard/dashboard.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { labelTest } from '../labels/label-filter.service.ts';
import { compare, foldedNames } from '../records/names.service.ts';
import { stayValues } from '../records/system-values.service.ts';
import { contactOf, ownStays, personName, stays } from '../records/records.service.ts';
import { roomsInTickedBuildings } from '../rooms/rooms.service.ts';
import { ownTasks, type StoredTask } from '../tasks/tasks.service.ts';
import { choicesOf, houseAsChosen } from './configuration.ts';
import { itemMaker, taskEntry } from './items.ts';
import { type guestRequest, periodOf } from './requests.ts';
import { tasksOf } from './room-rows.ts';

const taskItem = (task: StoredTask): DashboardItem => ({
  type: 'task',
  display: 'point',
  itemId: task.id,
  ...taskEntry(task),
});

/** The rows for the guests of one week. After an event, only the row of the stay that it names. */
export function guestRows(call: Call<typeof guestRequest>): DashboardRow[] {
  const { store, sent, customer } = call;
  const period = periodOf(sent.startDate ?? todayOf(store, customer.id), defaultPeriod);
  const choices = choicesOf(call);
  const make = itemMaker(call, houseAsChosen(call, choices), choices, period);
  // Grouped once, so that each row finds its tasks directly. Tasks without a stay fall under a key
  // that no row asks for.
  const due = Map.groupBy(tasksOf(call, period).due, ({ stayId }) => stayId);
  // An unknown task gives [undefined]. Its length of 1 matters: an empty list would load all stays
  // below.
  const named = sent.maintenanceId ? [ownTasks.find(call, sent.maintenanceId)?.stayId] : sent.stayIds;
  // `hasLabels` can be undefined, in which case each stay passes that filter.
  const [reaches, hasLabels] = [ownStays.reachedBy(call), labelTest(sent.labels)];
  const inBuildings = roomsInTickedBuildings(call, sent.buildingFilter);
  const order = sent.filter?.sort ?? 'firstName';

  // Named stays are looked up among those of the asker, so an id that isn't found adds no row.
  const candidates = named.length
    ? named.flatMap((id) => ownStays.find(call, id) ?? [])
    : stays(store).by('customerId', customer.id);
  // Named stays go through the same filters, so an event can result in no row at all. With a
  // building filter, a stay without a unit is looked up as unit 0.
  return candidates
    .flatMap((stay) => make.wholeBar(stay) ?? [])
    .filter(
      ({ stay }) =>
        stay.statusFlag !== StayStatus.cancelled &&
        reaches(stay) &&
        (!sent.buildingFilter.length || inBuildings.has(stay.roomId ?? 0)) &&
        (hasLabels?.(stayValues(store, stay, sent.labels)) ?? true),
    )
    .map((bar) => ({ bar, stay: bar.stay, guest: contactOf(store, bar.stay) }))
    .sort((a, b) => compare(foldedNames(a.guest)[order], foldedNames(b.guest)[order]))
    .map(({ stay, bar, guest }) => ({
      customerTabletid: stay.roomId ?? 0,
      customerGuestInstanceId: stay.id,
      guestinstancetypeId: stay.guestinstancetypeId,
      label: personName(guest),
      items: [...make.stayItems(bar), ...(due.get(stay.id) ?? []).map(taskItem)],
    }));
}
