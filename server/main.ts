/*
 * Starts the server from the command line: it reads the settings from environment variables,
 * checks them, starts listening and prints the addresses and sample users. The settings are read
 * once at the top, and the functions below share them. A bad setting or a failed start ends in
 * fail, which prints the reason and exits with code 1; explain first turns known start errors into
 * a sentence. Afterwards SIGINT or SIGTERM closes the server before the process exits.
 */
import { join } from 'node:path';

import { FileStore } from './platform/files.ts';
import { OutdatedData, Store, storeTrouble } from './platform/store.ts';
import { startServer } from './start.ts';

const root = join(import.meta.dirname, '..');
/**
 * A default applies only when the variable is missing. An empty PORT stays empty and is refused
 * below.
 */
const { PORT = '4200', HOST = '127.0.0.1', DATA_DIR = join(root, '.data') } = process.env;
const { SAMPLE_PASSWORD = 'Tolvi2024!', PUBLIC_URL = '', ALLOWED_ORIGINS = '', JOBS = 'on' } = process.env;
const startOver = '"npm start -- --reset" deletes it and starts over with fresh sample data';

// The pattern is needed besides the range, because Number would also accept an empty text (as 0)
// or "1e3".
if (!/^\d+$/.test(PORT) || Number(PORT) > 65_535) fail(`PORT must be a number from 0 to 65535, not "${PORT}".`);
if (!['on', 'off'].includes(JOBS)) fail(`JOBS must be "on" or "off", not "${JOBS}".`);
const publicAddress = PUBLIC_URL ? originIn('PUBLIC_URL', PUBLIC_URL) : undefined;
/**
 * Two addresses with a comma and a space between them give two entries and no empty one. For an
 * empty setting match returns null, hence the empty list.
 */
const allowedOrigins = (ALLOWED_ORIGINS.match(/[^\s,]+/g) ?? []).map((origin) => originIn('ALLOWED_ORIGINS', origin));

const { address, sampleUsers, server, fromOtherVersion } = await start().catch((failure) => fail(explain(failure)));
const outboxKey = ['127.0.0.1', '::1', 'localhost'].includes(HOST) ? '' : `?key=${server.outbox.key}`;

console.log(`
  Tolvi console   ${server.publicAddress}
  Outbox          ${address}/outbox${outboxKey}   (codes, messages and mails arrive here)

  Sample users, password "${SAMPLE_PASSWORD}" at the first start:
${sampleUsers.map(({ username, note }) => `    ${username.padEnd(22)} ${note}`).join('\n')}
`);
if (fromOtherVersion) {
  console.warn(`  The data in ${DATA_DIR} comes from another version, so pages may be empty or fail: ${startOver}.\n`);
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // After the first signal the handler is gone, so a second one of the same kind ends a process
  // that hangs while closing.
  process.once(signal, () => void server.close().then(() => process.exit(0)));
}

/**
 * Being async, it turns an error thrown while erasing into a rejection, which reaches explain like
 * a failed start.
 */
async function start() {
  if (process.argv.includes('--reset')) {
    // Deletes only the server's own files, because the folder may contain others.
    Store.erase(DATA_DIR);
    FileStore.erase(DATA_DIR);
  }
  return startServer({
    port: Number(PORT),
    host: HOST,
    dataFolder: DATA_DIR,
    consoleFolder: join(root, 'dist'),
    samplePassword: SAMPLE_PASSWORD,
    publicAddress,
    allowedOrigins,
    runsJobs: JOBS === 'on',
  });
}

/** The origin in a setting, as browsers write it. A path isn't allowed, because the console is at the root of its host. */
function originIn(setting: string, text: string): string {
  const url = URL.parse(text);
  // The two are equal only without a path, query, fragment or user name. Upper case in the host
  // and a default port such as 443 for https are already normalized. The asterisk needs its own
  // test, because URL accepts it in a host.
  if (url && /^https?:$/.test(url.protocol) && url.href === `${url.origin}/` && !text.includes('*')) return url.origin;
  return fail(`${setting} takes an address without a path, like https://console.example.com, not "${text}".`);
}

/** Explains errors that the user can correct. Any other error is returned unchanged, with its stack. */
function explain(failure: NodeJS.ErrnoException): string | Error {
  const { code, syscall, path, message } = failure;
  // Must come before the test for listen, because a taken port fails in that system call too.
  if (code === 'EADDRINUSE') return `Port ${PORT} is taken. Stop what runs there, or choose another one in PORT.`;
  if (syscall === 'listen' || syscall === 'getaddrinfo') {
    return `The server can't listen on ${HOST}, port ${PORT} (${code}). Choose another HOST or PORT.`;
  }
  if (failure instanceof OutdatedData)
    return `The data in ${DATA_DIR} comes from an older version that this one can't read: ${startOver}.`;
  const trouble = storeTrouble(failure);
  if (trouble === 'in use') return `Another server is running on the data in ${DATA_DIR}.`;
  if (trouble === 'damaged') return `The data in ${DATA_DIR} is damaged: put a copy back, or ${startOver}.`;
  if (trouble === 'unwritable' || (syscall && path)) {
    return `The data folder ${DATA_DIR} can't be written (${message}). Mend that, or name another one in DATA_DIR.`;
  }
  return failure;
}

/**
 * The return type never lets callers use it where a value is expected, as originIn does.
 */
function fail(reason: string | Error): never {
  console.error(reason);
  process.exit(1);
}
