import { createHash } from 'node:crypto';
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { areas } from './areas/index.ts';
import { sampleUsers, sampleZone } from './areas/staff/sample-customers.ts';
import { customers } from './platform/accounts.ts';
import { hashPassword, passwordDigest } from './platform/credentials.ts';
import { dayIn } from './platform/days.ts';
import { Server, type Settings } from './platform/server.ts';
import type { Store, Stored } from './platform/store.ts';

/** Starts the server with all its areas. With port 0, it uses a free port. */
export async function startServer(settings: Settings & { port: number; host?: string }) {
  const server = await Server.create(settings);
  try {
    for (const area of areas) area.setUp(server);
    if (!customers(server.store).size) await addSampleData(server);
    const address = await server.listen(settings.port, settings.host ?? '127.0.0.1');
    const fromOtherVersion = origin(server.store).get(1)?.version !== sampleVersion;
    return { server, address, sampleUsers, fromOtherVersion };
  } catch (failure) {
    await server.close();
    throw failure;
  }
}

/** Contains one record: the version of the program that created this store. */
const origin = (store: Store) => store.collection<Stored & { version: string }>('origin');

/** A hash of the sample data and the areas' names. It changes with them, so nobody has to count versions. */
const sampleVersion = globSync(['areas/**/sample*.ts', 'areas/**/sample/*.ts'], { cwd: import.meta.dirname })
  .sort()
  .reduce((digest, file) => digest.update(readFileSync(join(import.meta.dirname, file))), createHash('sha256'))
  .update(areas.map(({ name }) => name).join())
  .digest('base64');

/** A cache for tests, which start many servers: hashing a password is slow on purpose. */
const hashedPasswords = new Map<string, string>();

async function addSampleData(server: Server): Promise<void> {
  const { samplePassword } = server.settings;
  const password = hashedPasswords.get(samplePassword) ?? (await hashPassword(passwordDigest(samplePassword)));
  hashedPasswords.set(samplePassword, password);
  const today = new Date(dayIn(sampleZone));
  server.store.transaction(() => {
    for (const area of areas) area.sample?.(server, { password, today });
    origin(server.store).insert({ version: sampleVersion });
  });
}
