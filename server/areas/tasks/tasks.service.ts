import { may } from '../../../src/app/core/rights.model.ts';
import type { LabelValue } from '../../../src/app/labels/label.model.ts';
import { hangsOn, inField, type Link } from '../../platform/dependents.ts';
import { type Asker, Owned, type OwnedRecord } from '../../platform/owned.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { holdsLabelValues } from '../labels/value-holders.service.ts';
import { companyLimit } from '../record-views/record-view.service.ts';
import { linkableContacts, linkableStays } from '../records/records.service.ts';
import type { Counted } from './planning/dates.ts';

/** A user; or a label of the stay or room, with the user that it named when the task was saved. */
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

/** What whoever plans a task decides. */
export interface TaskPlan extends TaskLink {
  issueDesc: string;
  /** 0: none. */
  departmentId: number;
  colorvalue: string | null;
  privacyflag: 0 | 1;
  tasktemplateId: number | null;
  tasksurveyId: number | null;
  createinvoiceitem: 0 | 1;
  notification: 0 | 1;
  /** 0: each member's own channel. */
  notificationTypeId: number;
  /** ISO 8601 with the customer's offset: the text before the "T" is the day at the property. */
  due: string | null;
  reminder: string | null;
  /** Of those that are counted from something, how. */
  counted?: { due?: Counted; reminder?: Counted } | null;
  people: Person[];
  labels: LabelValue[];
  /** The journey's entry of the guest's request that it came from. */
  orderId: number | null;
  /** The sent message that it reminds of. */
  messageGroupId: number | null;
  messageSentOn: string | null;
}

export interface StoredTask extends OwnedRecord, TaskPlan {
  maintenancestatusId: number;
  archived: 0 | 1;
  /** The newest comment is not from somebody responsible for it. */
  chatStatus: 0 | 1;
  created: Deed;
  modified: Deed | null;
  acknowledged: Deed | null;
  completed: Deed | null;
  /** The repetition that it belongs to, and the day there that it stands for, wherever it was moved to by hand. */
  seriesId: number | null;
  day: string | null;
  /** Cancelled because its stay lost the day, not by anybody. */
  calledOff?: 0 | 1;
  /** The room that it was made for, where it has moved to another one with its guest. */
  madeForRoomId?: number | null;
  /** How many questions of its checklist were answered last. */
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
hangsOn('stay', tasks, inField('stayId'), 'let go');
hangsOn('contact', tasks, inField('contactId'), 'let go');
hangsOn('room', tasks, inField('roomId'), 'let go');
hangsOn('room', tasks, inField('madeForRoomId'), 'let go');
holdsLabelValues(tasks);
hangsOn('label value', tasks, inPeople(), 'let go');

/** People who are named by a label. Without it, the user that it named stays. */
export function inPeople<T extends Stored & { people: Person[] }>(): Link<T> {
  return {
    holders: (collection, id) => collection.filter(({ people }) => people.some(({ tagId }) => tagId === id)),
    repoint: ({ people }, id) => {
      const isMember = (userId: number) => people.some((one) => one.userId === userId && one.tagId !== id);
      const left = people.filter(({ tagId, userId }) => tagId !== id || (userId && !isMember(userId)));
      return { people: left.map((one) => (one.tagId === id ? { ...one, tagId: null } : one)) } as Partial<T>;
    },
  };
}

export const workPeriods = (store: Store) => store.collection<WorkPeriod>('taskWorkPeriods');
export const taskComments = (store: Store) => store.collection<StoredTaskComment>('taskComments');

/** Who starts, pauses and completes tasks: on the board, on a record's page or on a room's. */
export const workRights = ['taskManager', 'recordTasks', 'dashboard', 'admin'] as const;

/**
 * Who is limited to a company, or sees tasks on records only, reaches those of the records within reach.
 * A private task is for its maker, the people on it and administrators.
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

/** Its due or its reminder has come. */
export const isPressing = ({ due, reminder }: StoredTask): boolean =>
  [due, reminder].some((moment) => moment !== null && Date.parse(moment) <= Date.now());
