import type { Server } from './server.ts';

/** Something that each server has once, such as a list to which areas add while they are set up. */
export function perServer<T>(create: () => T): (server: Server) => T {
  const made = new WeakMap<Server, T>();
  return (server) => {
    if (!made.has(server)) made.set(server, create());
    return made.get(server)!;
  };
}
