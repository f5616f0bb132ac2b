import { may } from '../../../src/app/core/rights.model.ts';
import type { JourneyChatItem, JourneyEntry } from '../../../src/app/records/open-record.model.ts';
import type { Caller } from '../../platform/credentials.ts';
import { perServer } from '../../platform/per-server.ts';
import type { Server } from '../../platform/server.ts';
import type { OpenRecord } from '../records/parts.service.ts';
import { journeyOf, oldestFirst, type JourneySubject } from './journey.service.ts';

type Item = JourneyEntry | JourneyChatItem;
type Source = (record: OpenRecord, caller: Caller) => Item[];

const sources = perServer((): Source[] => []);

/**
 * For an area that keeps its own records and shows them in the journey too; it calls this in its `setUp`. The source looks at
 * the caller's rights itself. What merely happened once, and is kept nowhere else, is written with `addToJourney`.
 */
export function showInJourney(server: Server, source: Source): void {
  sources(server).push(source);
}

type Addition = (entry: JourneyEntry, caller: Caller) => Partial<JourneyEntry> | undefined;
const additions = perServer((): Addition[] => []);

/** For an area that knows more of a stored entry, such as the state of its task; it calls this in its `setUp`. */
export function addToEntries(server: Server, addition: Addition): void {
  additions(server).push(addition);
}

/** The stored entries of these records with what other areas add to them, oldest first. */
export function entriesOf(server: Server, caller: Caller, ...subjects: [JourneySubject, number][]): JourneyEntry[] {
  const entries = journeyOf(server.store, ...subjects);
  for (const entry of entries) for (const add of additions(server)) Object.assign(entry, add(entry, caller));
  return entries;
}

/** The journey as a record page shows it. That of a contact holds those of its stays too. */
export function timelineOf(server: Server, record: OpenRecord, caller: Caller): JourneyEntry[] {
  const subjects = record.stays.map(({ id }): [JourneySubject, number] => ['stay', id]);
  if (!record.stay) subjects.unshift(['contact', record.contact.id]);
  const entries = may(caller.user, 'recordJourney') ? entriesOf(server, caller, ...subjects) : [];
  return grouped([...entries, ...sources(server).flatMap((source) => source(record, caller))]);
}

/** Newest first: chat items that follow each other make one entry, which holds them oldest first. */
function grouped(items: Item[]): JourneyEntry[] {
  const timeline: JourneyEntry[] = [];
  for (const item of oldestFirst(items)) {
    if (!isChatItem(item)) timeline.push(item);
    else if (timeline.at(-1)?.group) Object.assign(timeline.at(-1)!, item).group!.push(item);
    else timeline.push({ ...item, group: [item] });
  }
  return timeline.reverse();
}

const isChatItem = (item: Item): item is JourneyChatItem => item.type === 'chat';
