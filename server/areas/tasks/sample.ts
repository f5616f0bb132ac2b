/*
 * Fills the store with a fixed list of tasks for customer 1. The list names departments and people
 * in words and gives times as hours. The function looks the names up, picks a stay or room by the
 * entry's position in the list, and inserts the task. Users, departments, rooms and stays must
 * therefore be in the store first.
 */
import { TaskStatus } from '../../../src/app/tasks/task.model.ts';
import { users } from '../../platform/accounts.ts';
import type { Server } from '../../platform/server.ts';
import { departments } from '../core/employee.service.ts';
import type { SampleStart } from '../../platform/area.ts';
import { stays } from '../records/records.service.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { rooms } from '../rooms/rooms.service.ts';
import { tasks } from './tasks.service.ts';

interface SampleTask {
  text: string;
  department: string;
  /** Who does it; nobody yet when left out. */
  who?: string;
  /**
   * Without a status, the task is assigned if it has a `who`, and unassigned otherwise.
   */
  status?: number;
  /** Hours from this morning, 8 o'clock UTC. */
  due?: number;
  about: 'stay' | 'room' | 'house';
  asked?: boolean;
}

/**
 * The order matters: the index of an entry decides its stay or room and its creation time, so an
 * entry inserted in the middle shifts those of all that follow.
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
  },
  { text: 'Lost property: black umbrella behind the sofa', department: 'Housekeeping', about: 'room' },
  { text: 'Replace the shower curtain', department: 'Housekeeping', due: 56, about: 'room' },
  { text: 'Deep clean after the long stay', department: 'Housekeeping', who: 'hana', due: 80, about: 'room' },
  {
    text: 'Air conditioning drips on the carpet',
    department: 'Maintenance',
    who: 'milo',
    status: TaskStatus.inProgress,
    due: -18,
    about: 'stay',
    asked: true,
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
  { text: 'Order a cab to the airport for 5:30', department: 'Front Desk', due: 20, about: 'stay', asked: true },
  {
    text: 'Check the deposit of the corporate account',
    department: 'Management',
    who: 'manager',
    due: 54,
    about: 'house',
  },
];

export function addSampleTasks({ store }: Server, { today }: SampleStart): void {
  const customerId = 1;
  const open = rooms(store)
    .by('customerId', customerId)
    .filter((room) => room.TabletStatus === 1 && room.LocationNumber !== '0');
  // Only checked-in stays in one of the open rooms count, so a task about a stay never leads to a
  // room that the filter above left out.
  const inHouse = stays(store)
    .by('customerId', customerId)
    .filter(({ roomId, statusFlag }) => open.some(({ id }) => id === roomId) && statusFlag === StayStatus.checkedIn);
  // This is 8 o'clock UTC only if `today` is midnight UTC. Then a due of 9 is 17:00 on the same
  // day, and -18 is 14:00 on the day before.
  const morning = today.getTime() + 8 * 3_600_000;
  const moment = (hours: number) => new Date(morning + hours * 3_600_000).toISOString();

  samples.forEach(({ text, department, who, status, due, about, asked }, index) => {
    // Steps of 5 spread the tasks over the stays: with 8 stays, the entries 0, 5 and 7 get the
    // stays 0, 1 and 3. Without any stay the index is NaN, and the task is stored with no stay and
    // no room.
    const stay = about === 'stay' ? inHouse[(index * 5) % inHouse.length]! : null;
    const room = about === 'room' ? open[(index * 7) % open.length]! : null;
    const person = who && users(store).by('username', `${who}@demo.test`)[0]!;
    // The creation time goes back one hour per entry, from 26 hours before the morning. Entry 11
    // is thus created at -37 hours, still before its due time of -30.
    tasks(store).insert({
      customerId,
      issueDesc: text,
      departmentId: departments(store).find((entry) => entry.departmentName === department)!.id,
      maintenancestatusId: status ?? (who ? TaskStatus.assigned : TaskStatus.unassigned),
      archived: 0,
      chatStatus: asked ? 1 : 0,
      stayId: stay?.id ?? null,
      roomId: stay?.roomId ?? room?.id ?? null,
      due: due === undefined ? null : moment(due),
      createdAt: moment(-26 - index),
      people: person ? [{ userId: person.id, responsible: 1 }] : [],
    });
  });
}
