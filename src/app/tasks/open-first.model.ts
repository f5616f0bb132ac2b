import { isPutAside, type Task } from './task.model.ts';

const moment = (...texts: (string | null | undefined)[]) => Date.parse(texts.find(Boolean) ?? '') || Infinity;

/** The order of the tasks of a room or a stay: what is left to do, as it is due, then what is over, the newest first. */
export const openFirst = (one: Task, other: Task): number => {
  const [isOver, isOtherOver] = [isPutAside(one), isPutAside(other)];
  if (isOver !== isOtherOver) return isOver ? 1 : -1;
  const ended = ({ timeCompleted, duedate, createDate }: Task) => moment(timeCompleted, duedate, createDate);
  return isOver ? ended(other) - ended(one) : moment(one.duedate) - moment(other.duedate) || 0;
};
