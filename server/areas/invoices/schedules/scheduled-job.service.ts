import { customers } from '../../../platform/accounts.ts';
import { dayPlus, todayOf } from '../../../platform/days.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { systemCall } from '../../../platform/house.ts';
import type { JobStep } from '../../../platform/jobs.ts';
import { asSentence, Refusal } from '../../../platform/refusal.ts';
import type { Server } from '../../../platform/server.ts';
import { type Collection, OutdatedData } from '../../../platform/store.ts';
import { pointSettled, tellStaff } from '../../journey/open-points.service.ts';
import type { Scheduled } from './billed-days.service.ts';
import { NeverBegins } from './periods.service.ts';

/** The next charge or expense of a link. */
interface Next {
  /** "YYYY-MM-DD" */
  createOn: string;
  make: () => unknown;
}

interface Job<T extends Scheduled> {
  links: Collection<T>;
  /** The links that are also checked shortly after each change in the store. */
  atOnce?: () => T[];
  /** Undefined if nothing is left to create. Refuses if the record lacks a date or another value. */
  nextOf: (call: Call, link: T) => Next | undefined;
  /**
   * The stored records on which the next charge or expense depends. After a change of one of them, its day is calculated again.
   */
  basisOf: (link: T) => unknown[];
  /** The journey in which staff read that a link can't continue. Undefined if its record has no journey. */
  placeOf: (link: T) => Place | undefined;
}

interface Place {
  kind: 'stay' | 'contact';
  id: number;
  /** Two sentences for staff: what doesn't happen, and where to correct it. */
  what: string;
  wayOut: string;
}

/**
 * Adds the job that creates the charges or expenses of schedules on their day. A link leaves out the days for which its
 * charges stand, so nothing is created twice. The next day is cached for each link, so a link is only checked on that day, or
 * after a change of the records on which it depends. Returns a function to call when a link is removed: it resolves the link's
 * open journey entry.
 */
export function addScheduledJob<T extends Scheduled>(
  server: Server,
  name: string,
  scheduled: Job<T>,
): (link: T) => void {
  const { links, atOnce, nextOf, basisOf, placeOf } = scheduled;
  const { store } = server;
  if (links.find((link) => !link.replaces))
    throw new OutdatedData(`The links of "${name}" don't know which others they replace`);
  const known = new Map<number, { dueOn: string; basis: unknown[] }>();
  // Stored records are frozen, so an object that is still the same hasn't changed.
  const isDue = (link: T, today: string) => {
    const { dueOn, basis } = known.get(link.id) ?? { dueOn: '', basis: [] };
    return dueOn <= today || basisOf(link).some((record, index) => record !== basis[index]);
  };

  const tell = (link: T, why: string) => {
    const place = placeOf(link);
    if (!place) return;
    const text = `${place.what} ${asSentence(why)} ${place.wayOut}`;
    tellStaff(server, place.kind, place.id, { about: `${name} ${link.id}`, text });
  };
  const settle = (link: T) => {
    const place = placeOf(link);
    if (place) pointSettled(server, place.kind, place.id, `${name} ${link.id}`);
  };

  /** Creates what is due, or finds the next day. Returns true if there may be more to create. */
  const look = (id: number, today: string): boolean => {
    const link = links.get(id);
    if (!link) return false;
    let dueOn: string;
    try {
      const next = nextOf(systemCall(store, link.customerId), link);
      if (next && next.createOn <= today) {
        store.savepoint(next.make);
        return true;
      }
      dueOn = next?.createOn ?? never;
      settle(link);
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      console.warn(`The job "${name}" has made nothing for the scheduled template ${id}: ${failure.message}`);
      if (failure instanceof NeverBegins) settle(link);
      else tell(link, failure.message);
      dueOn = dayPlus(today, { days: 1 });
    }
    known.set(id, { dueOn, basis: basisOf(link) });
    return false;
  };

  const createDue = function* (candidates: IteratorObject<T>): Generator<JobStep> {
    const days = new Map([...customers(store).all()].map(({ id }) => [id, todayOf(store, id)]));
    const due = candidates.filter((link) => isDue(link, days.get(link.customerId)!)).toArray();
    for (const { id, customerId } of due) {
      let isMore = true;
      while (isMore) {
        // A step that fails is tried again in the next run.
        isMore = false;
        yield () => {
          isMore = look(id, days.get(customerId)!);
        };
      }
    }
  };
  server.jobs.add(name, () => createDue(links.all()));
  if (atOnce) server.jobs.add(`${name} at once`, () => createDue(atOnce().values()), { afterChanges: true });
  return settle;
}

const never = '9999-12-31';
