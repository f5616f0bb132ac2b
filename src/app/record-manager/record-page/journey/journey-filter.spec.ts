/*
 * Runs a small set of named entries through the journey filter and compares the names that pass,
 * in their order.
 */
import type { JourneyEntry } from '../../../records/open-record.model';
import { filterJourney } from './journey-filter';

/**
 * One status is the text '0' and the others are numbers, because an open entry must be recognised
 * in both forms.
 */
const entries: Record<string, Partial<JourneyEntry>> = {
  open: { type: 'order', status: '0' },
  done: { type: 'order', status: 1 },
  survey: { type: 'group', status: 0 },
  sent: { type: 'message', status: 1, toGuest: 1 },
  imported: { type: 'message', status: 1 },
  invoice: { type: 'invoice', status: 1 },
};

// The last row shows that "toGuest" restricts nothing until a kind of entry is chosen.
it.each([
  [[], 'open done survey sent imported invoice'],
  [['alerts'], 'open survey'],
  [['alerts', 'order'], 'open'],
  [['message', 'toGuest', 'group'], 'survey sent'],
  [['message', 'notToGuest'], 'imported'],
  [['toGuest'], 'open done survey sent imported invoice'],
])('with the filters %j, the journey shows these entries: %s', (chosen: string[], shown) => {
  const passing = Object.keys(entries).filter((name) => filterJourney(entries[name] as JourneyEntry, chosen));
  expect(passing.join(' ')).toBe(shown);
});
