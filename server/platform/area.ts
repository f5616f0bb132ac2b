import type { Server } from './server.ts';

export interface SampleStart {
  /** The hash of the sample users' password. */
  password: string;
  /** Today in the sample property's time zone, as 00:00 UTC. All sample dates are relative to it. */
  today: Date;
}

/** One area of the server (records, tasks, invoices …), listed in `areas/index.ts`. */
export interface Area {
  name: string;
  /** Registers the area's endpoints, events and jobs. */
  setUp(server: Server): void;
  /** Fills an empty store with sample data. Runs in the order of the list of areas, so it can use what earlier areas made. */
  sample?(server: Server, start: SampleStart): void;
}
