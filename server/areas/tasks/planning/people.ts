import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { ownUsers, users } from '../../../platform/accounts.ts';
import { isAtWork } from '../../../platform/credentials.ts';
import { field, read } from '../../../platform/fields.ts';
import type { Store } from '../../../platform/store.ts';
import { ownLabels } from '../../labels/labels.service.ts';
import { contactOf, stays } from '../../records/records.service.ts';
import { rooms } from '../../rooms/rooms.service.ts';
import type { Person, TaskLink } from '../tasks.service.ts';

/** Members as a form names them. One with neither user nor label stands for whoever makes the task. */
const members = (responsible: 0 | 1) =>
  field.list({ id: field.id().optional(), type: field.oneOf(['user', 'tag']) }, 500).map((refs, asker) =>
    refs.map(({ id, type }): Person => {
      if (type === 'tag')
        return { userId: null, tagId: read(asker, field.idOf(ownLabels), id, 'Members'), responsible };
      return { userId: read(asker, field.idOf(ownUsers).optional(), id, 'Members'), responsible };
    }),
  );

export const memberFields = { userRespIds: members(1), userMemberIds: members(0) };

/** The label values of the room, the guest and the stay; the last that names a label holds. */
export function valuesAround(store: Store, { stayId, roomId }: Omit<TaskLink, 'contactId'>): LabelValue[] {
  const stay = stays(store).get(stayId ?? 0);
  return [
    ...(rooms(store).get(roomId ?? 0)?.labels ?? []),
    ...(stay ? [...contactOf(store, stay).labels, ...stay.labels] : []),
  ];
}

/** The people of one task: each once, and each label with the user that it names on this task's own stay or room. */
export function peopleOn(store: Store, link: TaskLink, people: readonly Person[], makerId: number): Person[] {
  const values = valuesAround(store, link);
  const named = people.map((person) => ({
    ...person,
    userId: person.tagId
      ? (values.findLast(({ tagId }) => tagId === person.tagId)?.valueuser ?? null)
      : (person.userId ?? makerId),
  }));
  const keyOf = ({ userId, tagId }: Person) => (tagId ? `label ${tagId}` : userId);
  return named.filter((person, index) => named.findIndex((one) => keyOf(one) === keyOf(person)) === index);
}

/**
 * For a new task: without those who have left the house, and without a maker where the house itself makes it. A label that
 * names one of them stays, and names nobody.
 */
export const withoutLeavers = (store: Store, people: readonly Person[]): Person[] =>
  people.flatMap((person) => {
    const user = users(store).get(person.userId ?? 0);
    if (user ? isAtWork(store, user) : person.tagId) return person;
    return person.tagId ? { ...person, userId: null } : [];
  });
