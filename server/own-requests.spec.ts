/*
 * Compares a documentation page with the running test server and the console's sources. Each test
 * takes the page's backquoted texts of one form and expects an empty list of those without a
 * counterpart, so a failure shows the missing names. Only this direction is checked: an endpoint
 * that the page leaves out goes unnoticed.
 */
import { existsSync, globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';

import { startTestServer } from './test-client.ts';

// Keeps docs/own-requests.md true when an address, a file or a name changes.

const { server, close } = await startTestServer();
afterAll(close);
const root = join(import.meta.dirname, '..');
const app = join(root, 'src', 'app');
const page = readFileSync(join(root, 'docs', 'own-requests.md'), 'utf8');

function named(form: RegExp): string[] {
  // Splitting at backquotes puts quoted texts at odd places, as long as the backquotes come in
  // pairs.
  const found = page.split('`').filter((text, place) => place % 2 && form.test(text));
  // Without this, a page with no matching text would pass unchecked.
  expect(found).not.toEqual([]);
  return found;
}

test('the server has every address and event that the list of our own requests names', () => {
  // Cuts from the first parameter on: "GET /tasks/:id/notes" becomes "get /tasks".
  const plain = (address: string) => address.toLowerCase().replace(/\/(:.*)?$/, '');
  const known = [
    ...[...server.endpoints, ...server.openAddresses].map(({ method, path }) => `${method} ${path}`),
    ...[...server.events.endpoints.keys()].map((name) => `event ${name}`),
  ].map(plain);
  expect(named(/^(GET|POST|PUT|DELETE|event) /).filter((address) => !known.includes(plain(address)))).toEqual([]);
});

test('the console has every file, type and member that it names', () => {
  const folder = (file: string) => (file.startsWith('server/') ? root : app);
  expect(named(/\.ts$/).filter((file) => !existsSync(join(folder(file), file)))).toEqual([]);

  const sources = globSync('**/*.{ts,html}', { cwd: app }).filter((file) => !file.endsWith('.spec.ts'));
  const words = new Set(sources.flatMap((file) => readFileSync(join(app, file), 'utf8').match(/\w+/g)));
  expect(named(/^\w+(\[])?$/).filter((name) => !words.has(name.replace('[]', '')))).toEqual([]);
});
