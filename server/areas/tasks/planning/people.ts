import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { ownUsers, users } from '../../../platform/accounts.ts';
import { isAtWork } from '../../../platform/credentials.ts';
import { field, read } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { ownLabels } from '../../labels/labels.service.ts';
import { contactOf, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import type { Person, TaskLink } from '../tasks.service.ts';

/** The field for the people on a task. An entry without a user and a label stands for the user who creates the task. */
const members = (responsible: 0 | 1) =>
  field.list({ id: field.id().optional(), type: field.oneOf(['user', 'tag']) }, 500).map((refs, asker) =>
    refs.map(({ id, type }): Person => {
      if (type === 'tag')
        return { userId: null, tagId: read(asker, field.idOf(ownLabels), id, 'Members'), responsible };
      return { userId: read(asker, field.idOf(ownUsers).optional(), id, 'Members'), responsible };
    }),
  );

export const memberFields = { userRespIds: members(1), userMemberIds: members(0) };

/** The label values of the room, the guest and the stay. If several have the same label, the last one counts. */
export function valuesAround(store: Store, { stayId, roomId }: Omit<TaskLink, 'contactId'>): LabelValue[] {
  const stay = stays(store).get(stayId ?? 0);
  return [
    ...(rooms(store).get(roomId ?? 0)?.labels ?? []),
    ...(stay ? [...contactOf(store, stay).labels, ...stay.labels] : []),
  ];
}

/** The people on a task, without duplicates. Each label gets the user that it holds on the task's stay or room. */
export function peopleOn(store: Store, link: TaskLink, people: readonly Person[], makerId: number): Person[] {
  const values = valuesAround(store, link);
  const named = people.map((person) => ({
    ...person,
    userId: person.tagId
      ? (values.findLast(({ tagId }) => tagId === person.tagId)?.valueuser ?? null)
      : (person.userId ?? makerId),
  }));
  const keyOf = ({ userId, tagId }: Person) => (tagId ? `label ${tagId}` : userId);
  return named.filter((person, index) => named.findIndex((candidate) => keyOf(candidate) === keyOf(person)) === index);
}

/**
 * For a new task: removes users who don't work there any more, and the creator if the server itself creates the task. A label
 * that holds such a user is kept without a user.
 */
export const withoutLeavers = (store: Store, people: readonly Person[]): Person[] =>
  people.flatMap((person) => {
    const user = users(store).get(person.userId ?? 0);
    if (user ? isAtWork(store, user) : person.tagId) return person;
    return person.tagId ? { ...person, userId: null } : [];
  });
