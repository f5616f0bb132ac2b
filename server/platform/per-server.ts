import type { Server } from './server.ts';

/** A value that exists once for each server (tests run several in one process), such as a list to which areas add entries. */
export function perServer<T>(create: () => T): (server: Server) => T {
  const made = new WeakMap<Server, T>();
  return (server) => {
    if (!made.has(server)) made.set(server, create());
    return made.get(server)!;
  };
}
