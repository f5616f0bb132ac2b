import { may } from '../../../src/app/core/session/rights.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { foreignKey, inField, type Link } from '../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { linkableContacts, linkableStays } from '../records/records.service.ts';
import type { Counted } from './planning/dates.ts';
import type { TaskFields } from './task-fields.ts';

/** A person on a task: a user, or a label of the stay or room with the user that it held when the task was saved. */
export interface Person {
  userId: number | null;
  tagId?: number | null;
  responsible: 0 | 1;
}

/** Who did something, and when. */
export interface Deed {
  userId: number;
  at: string;
}

/** What a task is about: a stay (with its room), a contact, a room, or none of them. */
export interface TaskLink {
  stayId: number | null;
  contactId: number | null;
  roomId: number | null;
}

/** The fields that are filled in when a task is planned. */
export interface TaskPlan extends TaskFields, TaskLink {
  /** ISO 8601 with the customer's offset: the text before the "T" is the day at the property. */
  due: string | null;
  reminder: string | null;
  /** For a due date or reminder that depends on another date: how it is calculated. */
  counted?: { due?: Counted; reminder?: Counted } | null;
  people: Person[];
  labels: LabelValue[];
  /** The journey entry with the guest's request for which the task was created. */
  orderId: number | null;
  /** The sent message of which this task is the reminder. */
  messageGroupId: number | null;
  messageSentOn: string | null;
}

export interface StoredTask extends OwnedRecord, TaskPlan {
  maintenancestatusId: number;
  archived: 0 | 1;
  /** 1: the newest comment comes from somebody who isn't responsible for the task. */
  chatStatus: 0 | 1;
  created: Deed;
  modified: Deed | null;
  acknowledged: Deed | null;
  completed: Deed | null;
  /**
   * For a repeating task: its series, and its planned day in the series, also if somebody has moved the task to another day.
   */
  seriesId: number | null;
  day: string | null;
  /** 1: canceled by the server because the stay doesn't include this day any more, not by a user. */
  calledOff?: 0 | 1;
  /** The room for which the task was created, if the guest has moved to another one since. */
  madeForRoomId?: number | null;
  /** The reminder that was sent last. */
  reminded?: string | null;
  /** How many questions of its checklist are answered. */
  answered: number;
}

interface WorkPeriod extends Stored {
  taskId: number;
  userId: number;
  startTime: string;
  endTime: string | null;
  comment: string | null;
}

export interface StoredTaskComment extends Stored, Deed {
  taskId: number;
  text: string | null;
  attachment: string | null;
}

export const tasks = (store: Store) => store.collection<StoredTask>('tasks');
foreignKey('stay', tasks, inField('stayId'), 'set null');
foreignKey('contact', tasks, inField('contactId'), 'set null');
foreignKey('room', tasks, inField('roomId'), 'set null');
foreignKey('room', tasks, inField('madeForRoomId'), 'set null');
holdsLabelValues(tasks);
foreignKey('label value', tasks, inPeople(), 'set null');

/** A link through people who come from a label. When the label is deleted, the user that it held stays on the task. */
export function inPeople<T extends Stored & { people: Person[] }>(): Link<T> {
  return {
    holders: (collection, id) => collection.filter(({ people }) => people.some(({ tagId }) => tagId === id)),
    repoint: ({ people }, id) => {
      const isMember = (userId: number) => people.some((person) => person.userId === userId && person.tagId !== id);
      const left = people.filter(({ tagId, userId }) => tagId !== id || (userId && !isMember(userId)));
      return {
        people: left.map((person) => (person.tagId === id ? { ...person, tagId: null } : person)),
      } as Partial<T>;
    },
  };
}

export const workPeriods = (store: Store) => store.collection<WorkPeriod>('taskWorkPeriods');
export const taskComments = (store: Store) => store.collection<StoredTaskComment>('taskComments');

/** The rights that allow starting, pausing and completing tasks. Any of them is enough. */
export const workRights = ['taskManager', 'recordTasks', 'dashboard', 'admin'] as const;

/**
 * The tasks that a user may see. Users who are limited to a company, or who see tasks only on records, get the tasks of the
 * records that they may see. A private task is visible to its creator, the people on it, and administrators.
 */
export const ownTasks = new Owned('task', tasks, {
  reach: (asker: Asker) => {
    const { user } = asker;
    const reachesAll = !companyLimit(asker) && may(user, ['taskManager', 'dashboard', 'admin']);
    const isAdmin = may(user, 'admin');
    return ({ stayId, contactId, privacyflag, created, people }: StoredTask) =>
      (!privacyflag || isAdmin || created.userId === user.id || people.some(({ userId }) => userId === user.id)) &&
      (reachesAll || Boolean(linkableStays.find(asker, stayId) ?? linkableContacts.find(asker, contactId)));
  },
});

export const deedOf = ({ user }: Asker): Deed => ({ userId: user.id, at: new Date().toISOString() });

/** Whether the due date or the reminder has passed. */
export const isPressing = ({ due, reminder }: StoredTask): boolean =>
  [due, reminder].some((moment) => moment !== null && Date.parse(moment) <= Date.now());
