import { may } from '../../../src/app/core/session/rights.model.ts';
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
 * Registers records of an area that also appear in the journey. Areas call it in their `setUp`. The source must check the
 * user's rights. For events that are stored nowhere else, use `addToJourney` instead.
 */
export function showInJourney(server: Server, source: Source): void {
  sources(server).push(source);
}

type Addition = (entry: JourneyEntry, caller: Caller) => Partial<JourneyEntry> | undefined;
const additions = perServer((): Addition[] => []);

/** Registers a function that adds fields to stored entries, such as the state of their task. Areas call it in their `setUp`. */
export function addToEntries(server: Server, addition: Addition): void {
  additions(server).push(addition);
}

/** The stored entries of these records, with the fields that other areas add. Oldest first. */
export function entriesOf(server: Server, caller: Caller, ...subjects: [JourneySubject, number][]): JourneyEntry[] {
  const entries = journeyOf(server.store, ...subjects);
  for (const entry of entries) for (const add of additions(server)) Object.assign(entry, add(entry, caller));
  return entries;
}

/** The journey for a record page. A contact's journey includes those of its stays. */
export function timelineOf(server: Server, record: OpenRecord, caller: Caller): JourneyEntry[] {
  const subjects = record.stays.map(({ id }): [JourneySubject, number] => ['stay', id]);
  if (!record.stay) subjects.unshift(['contact', record.contact.id]);
  const entries = may(caller.user, 'recordJourney') ? entriesOf(server, caller, ...subjects) : [];
  return grouped([...entries, ...sources(server).flatMap((source) => source(record, caller))]);
}

/** Sorts the journey, newest first. Chat messages that follow each other become one entry, in which the oldest comes first. */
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
