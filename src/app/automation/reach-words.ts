import { shownDate } from '../shared/dates/shown-date.model';
import type { NextRun, WorkflowMetadata } from './workflow-lists.model';
import { RecordSet } from './workflow-rule.model';

interface Reach {
  workflowenginerecordId: number | null;
  /** Without conditions, a rule is for more records than most people think of. */
  isForAll: boolean;
  /** Undefined when the rule reaches nobody. */
  next: NextRun | undefined;
}

/** When a time rule runs next and for whom, as in "Next on 12/30/2026 at 6:00 PM, for 1 stay: Nina Fontaine." */
export function reachWords({ workflowenginerecordId: id, isForAll, next }: Reach, meta: WorkflowMetadata): string {
  const set = meta.workflowenginerecord.find((object) => object.workflowenginerecordId === id);
  const noun = set?.workflowenginerecordname.toLowerCase() ?? 'record';
  const others = id === RecordSet.stay ? ', also those that are over or cancelled' : '';
  return [
    next ? nextWords(next, noun) : `At present there is no ${noun} for which the rule would run.`,
    isForAll && `The rule runs for all ${plural(noun)}${others}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

function nextWords(next: NextRun, noun: string): string {
  const when = `${shownDate(next.day)} at ${shownDate(`${next.day}T${next.time}`, 'time', 'utc')}`;
  const whom = next.count && `, for ${next.count} ${next.count === 1 ? noun : plural(noun)}${named(next)}`;
  return `Next on ${when}${whom || ''}.`;
}

const plural = (noun: string) => (/[^aeiou]y$/.test(noun) ? `${noun.slice(0, -1)}ies` : `${noun}s`);

/** ": Nina Fontaine, Omar Novak and 1 more" */
function named({ names, count }: NextRun): string {
  const others = count - names.length;
  if (!names.length) return '';
  return `: ${others ? `${names.join(', ')} and ${others} more` : names.join(' and ')}`;
}
