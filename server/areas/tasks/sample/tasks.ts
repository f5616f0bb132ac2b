/*
 * Builds the sample tasks of customer 1 together with the records around them: work periods,
 * comments, and for one task a sent message that its journey entry points to. Each entry of the
 * list is first linked to a stay or room, or to none, then stored as a task, and its new id goes
 * into the work period and the comment. The task templates follow at the end. Users, departments,
 * rooms, stays, labels, surveys and journey entries are looked up by name or text, so they have to
 * be in the store before this runs.
 */
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { TaskStatus } from '../../../../src/app/tasks/task.model.ts';
import { users } from '../../../platform/accounts.ts';
import type { SampleStart } from '../../../platform/area.ts';
import { zoneOf } from '../../../platform/days.ts';
import type { Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { sentMessages } from '../../guest-messages/sent-messages.service.ts';
import { journeyEntries, type StoredEntry } from '../../journey/journey.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { type Stay, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import { departments } from '../../staff/staff.service.ts';
import { surveys } from '../../surveys/surveys.service.ts';
import { inZone, storedMoment } from '../planning/dates.ts';
import { taskComments, tasks, workPeriods } from '../tasks.service.ts';
import { barePlan, unstarted } from '../unstarted.ts';
import { addSampleTemplates } from './templates.ts';

interface SampleTask {
  text: string;
  department: string;
  /** The first name of the responsible user. Without it, the task is unassigned. */
  who?: string;
  /**
   * Without a status, the task keeps what `unstarted` gives it for its people.
   */
  status?: number;
  /** Hours from today 08:00 UTC. */
  due?: number;
  /**
   * A request or message isn't named here: the task goes to the first checked-in stay whose
   * journey holds a fitting entry.
   */
  about: 'stay' | 'room' | 'house' | 'request' | 'message';
  /** A comment by the front desk that nobody has answered yet. */
  asked?: string;
  labels?: string[];
  checklist?: string;
  colour?: string;
}

/**
 * Positions count here: the index picks the stay or room and sets the times of creation and work.
 * Append new entries at the end to leave the others as they are.
 */
const samples: SampleTask[] = [
  { text: 'Extra pillows and a second blanket', department: 'Housekeeping', who: 'hana', due: 9, about: 'stay' },
  {
    text: 'Clean before the early arrival',
    department: 'Housekeeping',
    who: 'hana',
    status: TaskStatus.inProgress,
    due: 4,
    about: 'room',
    checklist: 'Room Inspection',
    colour: '#0b6e6e',
  },
  { text: 'Lost property: black umbrella behind the sofa', department: 'Housekeeping', about: 'room' },
  { text: 'Replace the shower curtain', department: 'Housekeeping', due: 56, about: 'room' },
  {
    text: 'Deep clean after the long stay',
    department: 'Housekeeping',
    who: 'hana',
    due: 80,
    about: 'room',
    checklist: 'Departure Clean',
  },
  {
    text: 'Air conditioning drips on the carpet',
    department: 'Maintenance',
    who: 'milo',
    status: TaskStatus.inProgress,
    due: -18,
    about: 'stay',
    asked: 'The guest has called again. When can somebody be there?',
    labels: ['Urgent', 'Needs Parts'],
    colour: '#ba1a1a',
  },
  { text: 'Door lock reports a low battery', department: 'Maintenance', who: 'milo', due: 30, about: 'room' },
  { text: 'Kitchen tap has no hot water', department: 'Maintenance', due: -3, about: 'stay' },
  {
    text: 'Elevator inspection, keep the engineer company',
    department: 'Maintenance',
    who: 'milo',
    due: 102,
    about: 'house',
  },
  {
    text: 'Wait for the spare part of the dryer',
    department: 'Maintenance',
    who: 'milo',
    status: TaskStatus.hold,
    due: 150,
    about: 'house',
  },
  { text: 'Call back about the lease extension', department: 'Front Desk', who: 'frontdesk', due: 7, about: 'stay' },
  {
    text: 'Print the parking permits for the group',
    department: 'Front Desk',
    who: 'frontdesk',
    status: TaskStatus.complete,
    due: -30,
    about: 'stay',
  },
  {
    text: 'Order a cab to the airport for 5:30',
    department: 'Front Desk',
    due: 20,
    about: 'stay',
    asked: 'Two people with three large suitcases.',
  },
  {
    text: 'Check the deposit of the corporate account',
    department: 'Management',
    who: 'manager',
    due: 54,
    about: 'house',
  },
  { text: 'Look after the request', department: 'Front Desk', due: 10, about: 'request' },
  {
    text: 'Move the crib to the room',
    department: 'Housekeeping',
    status: TaskStatus.canceled,
    due: -6,
    about: 'stay',
  },
  { text: 'Ask whether the tap stays dry', department: 'Front Desk', who: 'frontdesk', due: 52, about: 'message' },
];

export function addSampleTasks({ store }: Server, { today }: SampleStart): void {
  const customerId = 1;
  const open = rooms(store)
    .by('customerId', customerId)
    .filter((room) => room.TabletStatus === 1 && room.LocationNumber !== '0');
  // The stays for all tasks that have one, including those for a request or message. A stay with a
  // fitting journey entry is passed over if its room isn't open or the guest isn't checked in.
  const inHouse = stays(store)
    .by('customerId', customerId)
    .filter(({ roomId, statusFlag }) => open.some(({ id }) => id === roomId) && statusFlag === StayStatus.checkedIn);
  // Counts from `today` as midnight UTC. A due of 80 is then 88 hours after that midnight: 16:00
  // UTC three days later.
  const morning = today.getTime() + 8 * 3_600_000;
  const moment = (hours: number) => new Date(morning + hours * 3_600_000).toISOString();

  // Throws for a name without a user, so a misspelt `who` stops the whole sample instead of
  // leaving a task without its person.
  const userId = (name: string) => users(store).by('username', `${name}@demo.test`)[0]!.id;
  const requestOf = ({ id }: { id: number }) =>
    journeyEntries(store)
      .by('subject', `stay ${id}`)
      .find(({ type }) => type === 'order');

  // Finds the message by its exact text, so the journey entry and this line have to change
  // together. Otherwise the reminder task loses its stay and its message.
  const repairMessageOf = ({ id }: { id: number }) =>
    journeyEntries(store)
      .by('subject', `stay ${id}`)
      .find(({ details }) => details.message === 'Repair done');

  samples.forEach(({ text, department, who, status, due, about, asked, ...more }, index) => {
    // If no stay has an order, `asking` and `request` stay undefined, and the task is stored with
    // its own text and no stay.
    const asking = about === 'request' ? inHouse.find(requestOf) : undefined;
    const request = asking && requestOf(asking);
    const written = about === 'message' ? inHouse.find(repairMessageOf) : undefined;
    // Tasks about a room or the house end up with undefined here, because both fallbacks are
    // undefined for them.
    const stay = about === 'stay' ? inHouse[(index * 5) % inHouse.length]! : (asking ?? written);
    const room = about === 'room' ? open[(index * 7) % open.length]! : null;
    const people = who ? [{ userId: userId(who), responsible: 1 as const }] : [];
    // Takes both a person and a status. The canceled crib task has a status but nobody on it, so
    // it gets neither an acknowledgement nor a work period.
    const isBegun = who && status;
    // Work starts two hours after the creation and takes one hour. For entry 11 that is created at
    // -37, begun at -35 and ended at -34 hours, all before its due time of -30.
    const [begun, ended] = [moment(-24 - index), moment(-23 - index)];
    // Later fields win: the plan and the unstarted state come first, and a given status then
    // replaces the one from `unstarted`. The due date is converted to the customer's zone because
    // the text before its "T" has to be the day at the property.
    const { id: taskId } = tasks(store).insert({
      ...barePlan(request?.details.message ?? text),
      ...unstarted({ people }),
      ...(status && { maintenancestatusId: status }),
      customerId,
      departmentId: departments(store).by('departmentName', department)[0]!.id,
      colorvalue: more.colour ?? null,
      chatStatus: asked ? 1 : 0,
      stayId: stay?.id ?? null,
      roomId: stay?.roomId ?? room?.id ?? null,
      orderId: request?.id ?? null,
      ...(written && remindingOf(store, written, repairMessageOf(written)!)),
      tasksurveyId: surveys(store).by('surveyName', more.checklist ?? '')[0]?.id ?? null,
      due: due === undefined ? null : storedMoment(inZone(moment(due), zoneOf(store, customerId))),
      created: { userId: userId('manager'), at: moment(-26 - index) },
      acknowledged: isBegun ? { userId: userId(who), at: begun } : null,
      completed: who && status === TaskStatus.complete ? { userId: userId(who), at: ended } : null,
      people,
      labels: (more.labels ?? []).map((name) => ({ tagId: labels(store).by('tagName', name)[0]!.id, valuebool: 1 })),
    });
    // A task in progress keeps an open period without an end. Tasks on hold or complete get a
    // closed one.
    if (isBegun) {
      const endTime = status === TaskStatus.inProgress ? null : ended;
      const comment = status === TaskStatus.hold ? 'The part is ordered.' : null;
      workPeriods(store).insert({ taskId, userId: userId(who), startTime: begun, endTime, comment });
    }
    // Belongs to `chatStatus` 1 above, which means that the newest comment is by somebody not
    // responsible. An entry with `asked` should therefore not have the front desk as its `who`.
    if (asked)
      taskComments(store).insert({ taskId, userId: userId('frontdesk'), at: ended, text: asked, attachment: null });
  });
  addSampleTemplates(store, customerId);
}

/** Links a message in the journey to its reminder task, by a new message number. */
function remindingOf(
  store: Store,
  { id: stayId, customerId, contactId }: Stay,
  { id, details, timestamp }: StoredEntry,
) {
  // The insert comes first because its id is the number that both the journey entry and the task
  // need.
  const sent = sentMessages(store).insert({
    customerId,
    stayId,
    contactId,
    roomId: null,
    messageId: null,
    senderId: null,
    day: timestamp.slice(0, 10),
    reached: [],
    addresses: [],
  });
  // The spread keeps the message text and the other details of the entry next to the new number.
  journeyEntries(store).update(id, { details: { ...details, guestinstancemessagegroupId: sent.id } });
  return { messageGroupId: sent.id, messageSentOn: timestamp };
}
