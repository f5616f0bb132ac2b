import { scaled } from '../../shared/page/text-scale';
import type { DashboardItem, MessageEntry, TaskEntry } from '../dashboard.model';
import type { ConfigurationLookup } from '../options';
import { type Axis, minuteOf, percentOf } from './geometry';

/** A single event of a bar or a unit, which is shown as an icon. */
export type Mark = { minute: number; text: string } & (
  | { kind: 'event' }
  | { kind: 'task'; task: TaskEntry }
  | { kind: 'previous'; tasks: TaskEntry[] }
  | { kind: 'message'; message: MessageEntry }
  | { kind: 'invoice'; invoiceId: number | undefined; color: string | undefined }
);

/** The events of an item in the period, earliest first. */
export function marksOf(item: DashboardItem, axis: Axis, shown: ConfigurationLookup): Mark[] {
  if (item.type === 'option' || (item.type !== 'room' && item.display !== 'range')) return [];
  const marks: Mark[] = [];
  if (shown['includePastTasks'] && item.oldTasksItem?.length)
    marks.push({ kind: 'previous', minute: axis.start, text: 'Previous Tasks', tasks: item.oldTasksItem });
  for (const { name, value } of item.roomEvents ?? item.guestEvents ?? [])
    marks.push({ kind: 'event', minute: minuteOf(value), text: name });
  for (const message of (shown['includeMessages'] && item.messagesItem) || [])
    marks.push({ kind: 'message', minute: minuteOf(message.time), text: message.text, message });
  for (const { time, text, colordashboard: color } of item.invoicesItem ?? [])
    marks.push({ kind: 'invoice', minute: minuteOf(time), text, color, invoiceId: item.invoiceId });
  for (const task of item.tasksItem ?? [])
    marks.push({ kind: 'task', minute: minuteOf(task.time), text: task.text, task });
  return marks
    .filter(({ minute }) => minute >= axis.start && minute < axis.start + axis.minutes)
    .sort((a, b) => a.minute - b.minute);
}

const markWidth = scaled(21);
const mostPushed = 12;

/**
 * The left edge of each icon, as a CSS value. An icon is at its time, but moves aside if it would cover another one or leave
 * the row.
 */
export function markEdges(marks: Mark[], axis: Axis): string[] {
  const places = marks.map(({ minute }) => percentOf(minute, axis).toFixed(2));
  return places.map((_, index) => {
    const pushed = places
      .slice(Math.max(0, index - mostPushed), index + 1)
      .map((x, at, { length }) => `${x}% + ${(length - 1.5 - at) * markWidth}px`);
    const room = `100% - ${Math.min(places.length - index, mostPushed) * markWidth}px`;
    return `min(max(${pushed.join(', ')}, ${Math.min(index, mostPushed) * markWidth + 2}px), ${room})`;
  });
}
