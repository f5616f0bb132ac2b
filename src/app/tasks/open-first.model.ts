import { isPutAside, type Task } from './task.model.ts';

const moment = (...texts: (string | null | undefined)[]) => Date.parse(texts.find(Boolean) ?? '') || Infinity;

/** The order of a room's or stay's tasks: first open tasks by their due date, then closed ones, newest first. */
export const openFirst = (a: Task, b: Task): number => {
  const [isOver, isOtherOver] = [isPutAside(a), isPutAside(b)];
  if (isOver !== isOtherOver) return isOver ? 1 : -1;
  const ended = ({ timeCompleted, duedate, createDate }: Task) => moment(timeCompleted, duedate, createDate);
  return isOver ? ended(b) - ended(a) : moment(a.duedate) - moment(b.duedate) || 0;
};
