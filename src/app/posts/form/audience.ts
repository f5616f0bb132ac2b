import type { AudienceMember, AudienceUser } from '../post.model';

/** Returns the users of these departments. Without departments, all users are returned. */
export function inDepartments(users: readonly AudienceUser[], departments: number[]): readonly AudienceUser[] {
  const ofUser = ({ departmentId, departmentIds }: AudienceUser) => [
    departmentId,
    ...(departmentIds?.split(',') ?? []),
  ];
  return departments.length
    ? users.filter((user) => ofUser(user).some((id) => departments.includes(Number(id))))
    : users;
}

/** The audience of a post: the chosen users. For each customer without a chosen user, all of its offered users are included. */
export function audienceOf(customerIds: number[], chosenIds: number[], offered: readonly AudienceUser[]) {
  const members = offered.map(({ userId, customerId }): AudienceMember => ({ userId, customerId }));
  const chosen = members.filter(({ userId }) => chosenIds.includes(userId));
  const whole = customerIds.filter((id) => !chosen.some(({ customerId }) => customerId === id));
  const customerwithuser = [...chosen, ...whole.flatMap((id) => members.filter(({ customerId }) => customerId === id))];
  return { customerIds, userIds: chosen.length ? customerwithuser : [], customerwithuser };
}
