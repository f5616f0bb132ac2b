import { areas } from './areas/index.ts';
import { sampleUsers } from './areas/core/sample.ts';
import { hashPassword, passwordDigest } from './platform/credentials.ts';
import { Server, type Settings } from './platform/server.ts';
import type { Store, Stored } from './platform/store.ts';

/** Starts the server with all its areas; a port of 0 takes a free one. */
export async function startServer(settings: Settings & { port: number; host?: string }) {
  const server = await Server.create(settings);
  for (const area of areas) area.setUp(server);
  await addSampleData(server);
  const address = await server.listen(settings.port, settings.host ?? '127.0.0.1');
  return { server, address, sampleUsers };
}

const sampledAreas = (store: Store) => store.collection<Stored & { name: string }>('sampledAreas');

async function addSampleData(server: Server): Promise<void> {
  const sampled = sampledAreas(server.store);
  const missing = areas.filter(({ name, sample }) => sample && !sampled.by('name', name).length);
  if (!missing.length) return;
  const today = new Date(new Date().toISOString().slice(0, 10));
  const password = await hashPassword(passwordDigest(server.settings.samplePassword));
  server.store.transaction(() => {
    for (const area of missing) {
      area.sample!(server, { password, today });
      sampled.insert({ name: area.name });
    }
  });
}
