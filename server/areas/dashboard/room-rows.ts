/*
 * Builds the rows of the rooms view, one for each unit that passes the filter and a last one for
 * stays without a unit. `roomRows` first prepares what all rows share, such as the period, the
 * configuration, the item maker and the tasks and moves grouped by room. Each row then collects
 * its stays, turns them into bars, tests these against the filter and only then builds the items.
 * Stays that the asker may not reach still occupy their room, but appear as anonymous bars and
 * don't count towards the guest criteria.
 */
import type { DashboardItem, DashboardRow, ShowRooms } from '../../../src/app/dashboard/dashboard.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { isClosed, TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { dayPlus, daysBetween, todayOf } from '../../platform/days.ts';
import { passes, type TestsOf } from '../../platform/lists.ts';
import type { Asker } from '../../platform/owned.ts';
import { labelTest } from '../labels/label-filter.service.ts';
import { namedDays } from '../labels/labels.service.ts';
import { options } from '../records/options.service.ts';
import { stayValues } from '../records/system-values.service.ts';
import { contactOf, ownStays, stays, type Stay } from '../records/records.service.ts';
import { type Nights, nightsTakenIn } from '../records/room-nights.service.ts';
import { noRoom, ownRooms, roomTypes } from '../rooms/rooms.service.ts';
import { isOpen, type UnitDays, unitDays } from '../rooms/unit-availability.service.ts';
import { ownTasks, type StoredTask, tasks } from '../tasks/tasks.service.ts';
import { choicesOf, chosenLabels, houseAsChosen } from './configuration.ts';
import { type Bar, eventsIn, isWithin, itemMaker, taskEntry } from './items.ts';
import { colorRule, namedValues } from './labelled.ts';
import { type Period, periodOf, type RoomFilter, type stayConditions } from './requests.ts';
import { findUnits, narrowsUnits, type Unit } from './units.ts';

const unsuccessful = 5;
const mostPreviousTasks = 50;

/** The tasks that are due in the period, and open tasks from before it. */
export function tasksOf(asker: Asker, { start, end }: Period): { due: StoredTask[]; previous: StoredTask[] } {
  // Tasks without a due day are in neither list. A closed task from before the period is dropped,
  // while a closed one within it is kept.
  const reaches = ownTasks.reachedBy(asker);
  const found = tasks(asker.store)
    .by('customerId', asker.user.customerId)
    .filter(
      (task) =>
        task.due &&
        task.due < end &&
        (task.due >= start || !isClosed(task)) &&
        !task.archived &&
        task.maintenancestatusId !== TaskStatus.canceled &&
        reaches(task),
    );
  return { due: found.filter(({ due }) => due! >= start), previous: found.filter(({ due }) => due! < start) };
}

/** The test for the guest filter. Undefined if it has no criteria. */
function stayTest({ store }: Asker, asked: RoomFilter['filter']['guestFilter']) {
  if (!asked) return undefined;
  const { guestStatus, instanceTypeId, payeeId, companyId, labels } = asked;
  const hasLabels = labelTest(labels);
  // An unset criterion, such as an empty list of statuses, gives a falsy entry instead of a test.
  // A stay without a payee is compared by its own contact.
  const tests: TestsOf<typeof stayConditions, (stay: Stay) => boolean> = {
    guestStatus: guestStatus.length && ((stay) => guestStatus.includes(stay.statusFlag)),
    instanceTypeId: instanceTypeId && ((stay) => stay.instanceTypeId === instanceTypeId),
    payeeId: payeeId && ((stay) => (stay.payeeId ?? stay.contactId) === payeeId),
    companyId: companyId && ((stay) => contactOf(store, stay).companyId === companyId),
    labels: hasLabels && ((stay) => hasLabels(stayValues(store, stay, labels))),
  };
  return Object.values(tests).some(Boolean) ? passes(tests) : undefined;
}

/** Returns a function that counts the free nights of a unit. They are given as positions in the period. */
function nightCounter({ start, end }: Period) {
  const nights = Array.from({ length: daysBetween(start, end) }, (_, days) => dayPlus(start, { days }));
  const places = new Map(nights.map((night, place) => [night, place]));
  // Clamps a day to the period: days up to the start give 0, days beyond the last night give the
  // number of nights. For seven nights from the 10th, a stay from the 12th to the 14th fills
  // places 2 and 3, which leaves 0, 1, 4, 5 and 6 free.
  const placeOf = (day: string) => (day <= start ? 0 : (places.get(day) ?? nights.length));
  return ({ availabilityStart, availabilityEnd }: UnitDays, taken: Nights[]): number[] => {
    // Without an opening or closing day within the unit's availability, the bounds of the period
    // apply.
    const [opens, closes] = [availabilityStart[0]?.value ?? start, availabilityEnd[0]?.value ?? end];
    const isTaken = new Uint8Array(nights.length);
    for (const night of taken) isTaken.fill(1, placeOf(night.start), placeOf(night.end));
    const free = [];
    for (let place = placeOf(opens); place < placeOf(closes); place++) if (!isTaken[place]) free.push(place);
    return free;
  };
}

/**
 * The rows of the rooms view. The filter chooses the rows, but each row shows all its stays. Otherwise a taken room would look
 * free.
 */
export function roomRows(asker: Asker, request: RoomFilter): DashboardRow[] {
  const { store, user } = asker;
  const { showRooms, guestFilter } = request.filter;
  const period = periodOf(request.startDate ?? todayOf(store, user.customerId), request.periodLength);
  const choices = choicesOf(asker);
  const house = houseAsChosen(asker, choices);
  const roomEvents = chosenLabels(choices.roomEvents);
  const make = itemMaker(asker, house, choices, period);
  const freeNights = nightCounter(period);
  const [bgColor, borderColor] = [colorRule(choices.bgColor), colorRule(choices.borderColor)];
  const [reaches, isWanted] = [ownStays.reachedBy(asker), stayTest(asker, guestFilter)];
  const { due, previous } = tasksOf(asker, period);
  // A task that names both a stay and a room is in both maps. `unitRow` makes sure that it is
  // shown once.
  const [dueByStay, dueByRoom] = [Map.groupBy(due, ({ stayId }) => stayId), Map.groupBy(due, ({ roomId }) => roomId)];
  const previousByRoom = Map.groupBy(choices.includePastTasks[0]?.boolValue ? previous : [], ({ roomId }) => roomId);

  const holds = ({ statusFlag }: Stay) => statusFlag !== StayStatus.cancelled;
  const showsCancelled = guestFilter?.guestStatus.includes(StayStatus.cancelled);
  // Cancelled stays are drawn only if the guest filter asks for that status and the asker may
  // reach them. They never appear as anonymous bars, since they don't occupy the room.
  const isDrawn = (stay: Stay) => holds(stay) || (showsCancelled && reaches(stay));
  // `barsOf` returns the bars for all rooms that a stay has had, so those of other rooms are
  // removed here.
  const barsIn = (roomId: number | null, candidates: Iterable<Stay>): Bar[] =>
    [...candidates].filter(isDrawn).flatMap((stay) => make.barsOf(stay).filter((bar) => bar.roomId === roomId));
  // The `marks` of a stay's bars don't overlap, so a task of a guest who changes rooms is shown on
  // one bar only.
  const dueOn = ({ stay, marks }: Bar) => (dueByStay.get(stay.id) ?? []).filter(({ due }) => isWithin(marks, due!));
  const itemsOf = (bar: Bar) => (reaches(bar.stay) ? make.stayItems(bar, dueOn(bar)) : make.takenItem(bar));

  function fits(drawn: Bar[], { isVacant = false, hasTasks = false }): boolean {
    // Without guest criteria, `isWanted` is undefined and each reachable stay counts.
    const meant = drawn.filter(({ stay }) => reaches(stay) && (isWanted?.(stay) ?? true));
    const tests: Record<ShowRooms, () => boolean> = {
      all: () => true,
      // The end is inclusive here, so a guest who leaves on the first day of the period still
      // counts.
      guestsDuring: () => meant.some(({ start, end }) => start < period.end && end >= period.start),
      // After a change of rooms, the later bar starts after the arrival, so moving in from another
      // room is no arrival. Likewise, a departure counts only in the stay's current room.
      arrivingWithin: () => meant.some(({ stay, start }) => start === stay.arrival && isWithin(period, start)),
      departingWithin: () =>
        meant.some(({ stay, roomId }) => roomId === stay.roomId && isWithin(period, stay.departure)),
      dueWithin: () => hasTasks || drawn.some((bar) => dueOn(bar).length > 0),
      vacant: () => isVacant,
    };
    // With guest criteria, a row needs a matching stay whatever `showRooms` says, even for `all`
    // and `vacant`.
    return (!isWanted || meant.length > 0) && tests[showRooms]();
  }

  const optionItems = (roomId: number) =>
    options(store)
      .by('roomId', roomId)
      .flatMap((option) => {
        const stay = stays(store).get(option.stayId ?? 0);
        const isOnOffer = stay && option.statusId !== unsuccessful && stay.roomId !== roomId && holds(stay);
        // `wholeBar` serves only as a test here: it is undefined if the stay doesn't touch the
        // period.
        return isOnOffer && make.wholeBar(stay) && reaches(stay) ? make.optionItem(option, stay) : [];
      });

  // Indexed once for the whole request, so that the rows needn't search all stays for former
  // guests of their room.
  const moved = stays(store)
    .by('customerId', user.customerId)
    .flatMap((stay) => (stay.formerRooms ?? []).map(({ roomId }) => ({ roomId, stay })));
  const movedByRoom = Map.groupBy(moved, ({ roomId }) => roomId);

  function unitRow({ room, distance }: Unit): DashboardRow | [] {
    const former = (movedByRoom.get(room.id) ?? []).map(({ stay }) => stay);
    // A guest who has moved back to this room is in both lists.
    const ofRoom = [...new Set([...stays(store).by('roomId', room.id), ...former])];
    const drawn = barsIn(room.id, ofRoom);
    // Uses all stays of the room, not the drawn bars, so the guest filter has no influence on
    // whether the unit is vacant or which nights are free.
    const taken = nightsTakenIn(house, room.id, ofRoom, period);
    const availability = unitDays(store, house.dates, room);
    const isVacant = !taken.length && isOpen(availability, period);
    // Compares the task objects themselves, which works because both maps were grouped from the
    // same `due` array. What is already on a bar is left out of the room's own strip.
    const onBars = new Set(drawn.flatMap(dueOn));
    const ownDue = (dueByRoom.get(room.id) ?? []).filter((task) => !onBars.has(task));
    if (!fits(drawn, { isVacant, hasTasks: ownDue.length > 0 })) return [];

    const marks = {
      roomEvents: eventsIn(period, namedDays(store, roomEvents, room.labels)),
      tasksItem: ownDue.map(taskEntry),
      oldTasksItem: (previousByRoom.get(room.id) ?? []).slice(-mostPreviousTasks).map(taskEntry),
    };
    // Carries what belongs to the room and not to a stay. It is added to the row only if at least
    // one of its lists has an entry.
    const strip: DashboardItem = { type: 'room', display: 'point', itemId: room.id, ...marks };
    const hasMarks = Object.values(marks).some(({ length }) => length);
    return {
      customerTabletid: room.id,
      label: room.LocationNumber,
      roomTypeName: roomTypes(store).get(room.roomTypeId ?? 0)?.roomTypeName,
      roomLabels: namedValues(store, choices.roomLabels, room.labels),
      items: [...drawn.flatMap(itemsOf), ...optionItems(room.id), ...(hasMarks ? [strip] : [])],
      distance,
      ...availability,
      freeNights: freeNights(availability, taken),
      bgColor: bgColor(room.labels),
      borderColor: borderColor(room.labels),
    };
  }

  /** The row for stays that have no unit yet. It is the last one. */
  function waitingRow(): DashboardRow[] {
    const [none] = ownRooms.by(asker, 'LocationNumber', noRoom);
    // A stay can wait under the placeholder room or with no room at all, so both are searched. The
    // placeholder itself may not exist.
    const waiting = [...(none ? [none.id] : []), null]
      .flatMap((id) => barsIn(id, stays(store).by('roomId', id)))
      .filter((bar) => reaches(bar.stay) && fits([bar], {}));
    // A filter that narrows the units leaves this row out. It is also missing for `vacant`,
    // because `fits` gets no vacancy here.
    if (!waiting.length || narrowsUnits(request)) return [];
    return [
      { customerTabletid: none?.id ?? 0, withoutRoom: true, label: 'Unassigned', items: waiting.flatMap(itemsOf) },
    ];
  }

  return [...findUnits(asker, house, request).flatMap(unitRow), ...waitingRow()];
}
