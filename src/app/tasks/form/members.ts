import { isResponsible, type TaskMemberRef, type TaskUser } from '../task.model';

// The values of the select fields for people: "user 3" for a user, "tag 12" for a label, and `me` for the user who creates the
// task.

export const me = 'me';

export const memberKey = ({ id, type }: TaskMemberRef): string => (id ? `${type} ${id}` : me);

export function memberOf(key: string): TaskMemberRef {
  const [type, id] = key.split(' ');
  return key === me ? { id: null, type: 'user', loggedinuser: 1 } : { id: Number(id), type: type as 'user' | 'tag' };
}

/** Converts the people of a stored task into values of the two select fields. */
export function memberKeys(people: TaskUser[] = []) {
  const keys = (responsible: boolean) =>
    people
      .filter((person) => isResponsible(person) === responsible && (person.tagId || person.userId))
      .map(({ tagId, userId }) => (tagId ? `tag ${tagId}` : `user ${userId}`));
  return { userRespIds: keys(true), userMemberIds: keys(false) };
}
