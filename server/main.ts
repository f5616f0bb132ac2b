import { rmSync } from 'node:fs';
import { join } from 'node:path';

import { startServer } from './start.ts';

const root = join(import.meta.dirname, '..');
const { PORT = '4200', HOST = '127.0.0.1', DATA_DIR = join(root, '.data') } = process.env;
const { SAMPLE_PASSWORD = 'Tolvi2024!' } = process.env;

if (process.argv.includes('--reset')) {
  // Only what is the server's own: the folder may hold more.
  for (const name of ['store.sqlite', 'store.sqlite-wal', 'store.sqlite-shm', 'files'])
    rmSync(join(DATA_DIR, name), { recursive: true, force: true });
}

const { address, sampleUsers, server } = await startServer({
  port: Number(PORT),
  host: HOST,
  dataFolder: DATA_DIR,
  consoleFolder: join(root, 'dist'),
  samplePassword: SAMPLE_PASSWORD,
}).catch((failure: Error & { code?: string }) => {
  if (failure.code === 'EADDRINUSE')
    console.error(`Port ${PORT} is taken. Stop what runs there, or choose another one in PORT.`);
  else if (failure.message === 'database is locked')
    console.error(`Another server is running on the data in ${DATA_DIR}.`);
  else console.error(failure);
  process.exit(1);
});

console.log(`
  Tolvi console   ${address}
  Outbox          ${address}/outbox   (codes, messages and mails arrive here)

  Sample users, password "${SAMPLE_PASSWORD}" at the first start:
${sampleUsers.map(({ username, note }) => `    ${username.padEnd(22)} ${note}`).join('\n')}
`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void server.close().then(() => process.exit(0)));
}
