import { isResponsible, type TaskMemberRef, type TaskUser } from '../task.model';

// A select holds a member as a text: "user 3", "tag 12", or `me` for whoever makes the task.

export const me = 'me';

export const memberKey = ({ id, type }: TaskMemberRef): string => (id ? `${type} ${id}` : me);

export function memberOf(key: string): TaskMemberRef {
  const [type, id] = key.split(' ');
  return key === me ? { id: null, type: 'user', loggedinuser: 1 } : { id: Number(id), type: type as 'user' | 'tag' };
}

/** The people of a stored task, as the two selects hold them. */
export function memberKeys(people: TaskUser[] = []) {
  const keys = (responsible: boolean) =>
    people
      .filter((person) => isResponsible(person) === responsible && (person.tagId || person.userId))
      .map(({ tagId, userId }) => (tagId ? `tag ${tagId}` : `user ${userId}`));
  return { userRespIds: keys(true), userMemberIds: keys(false) };
}
