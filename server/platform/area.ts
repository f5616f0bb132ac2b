import type { Server } from './server.ts';

export interface SampleStart {
  /** The hash of the sample users' password. */
  password: string;
  /** The sample data lies around this day: today at the sample property, as 00:00 UTC. */
  today: Date;
}

/** One area of the server: what it answers, and the sample data that it brings. */
export interface Area {
  name: string;
  /** Adds the endpoints and events. */
  setUp(server: Server): void;
  /** Adds the area's sample data; runs once for a store, in the order of the list of areas. */
  sample?(server: Server, start: SampleStart): void;
}
