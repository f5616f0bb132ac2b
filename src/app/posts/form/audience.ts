import type { AudienceMember, AudienceUser } from '../post.model';

/** Without departments, everybody. */
export function inDepartments(users: readonly AudienceUser[], departments: number[]): readonly AudienceUser[] {
  const ofUser = ({ departmentId, departmentIds }: AudienceUser) => [
    departmentId,
    ...(departmentIds?.split(',') ?? []),
  ];
  return departments.length
    ? users.filter((user) => ofUser(user).some((id) => departments.includes(Number(id))))
    : users;
}

/** A post is for the chosen users, and for all offered users of each customer of which none is chosen. */
export function audienceOf(customerIds: number[], chosenIds: number[], offered: readonly AudienceUser[]) {
  const members = offered.map(({ userId, customerId }): AudienceMember => ({ userId, customerId }));
  const chosen = members.filter(({ userId }) => chosenIds.includes(userId));
  const whole = customerIds.filter((id) => !chosen.some(({ customerId }) => customerId === id));
  const customerwithuser = [...chosen, ...whole.flatMap((id) => members.filter(({ customerId }) => customerId === id))];
  return { customerIds, userIds: chosen.length ? customerwithuser : [], customerwithuser };
}
