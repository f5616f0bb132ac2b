/*
 * Runs the built console with its server and its files on other hosts, and visits the places where
 * an address could be wrong: pictures, uploads, reports, the popup of the accounting system, the
 * card page and the link in an invitation. The fixtures start the hosts and write their addresses
 * into the console's script, so the folder dist must hold a finished build. Messages about refused
 * cross-origin requests are collected from before the sign-in, and the last check expects none.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import staticFiles from '@fastify/static';
import type { Locator } from '@playwright/test';
import fastify from 'fastify';

import { cardLinkFor } from '../server/areas/card-gateway/links.service.ts';
import { documentInstances, documentPeople } from '../server/areas/documents/instances.service.ts';
import { invite } from '../server/areas/documents/invitations.ts';
import { journeyEntries, subjectOf } from '../server/areas/journey/journey.service.ts';
import { contacts } from '../server/areas/records/records.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { users } from '../server/platform/accounts.ts';
import { withSettings } from './built-settings.ts';
import { expect, LocalServer, test as base } from './console.ts';

const built = join(import.meta.dirname, '..', 'dist');

/** Three origins: a host of static files for the console, one for uploaded files, and the application server. */
const test = base.extend<{ filesHost: string }>({
  filesHost: async ({}, use, info) => {
    // Without this, connections that the browser keeps open could hold up close at the end of the
    // test.
    const host = fastify({ forceCloseConnections: true });
    // The folder lies inside the data folder of the server, which starts later, so it may not
    // exist yet. suppressWarning keeps the plugin quiet about that.
    await host.register(staticFiles, { root: info.outputPath('data', 'files'), suppressWarning: true });
    await use(await host.listen({ port: 0, host: '127.0.0.1' }));
    await host.close();
  },
  server: async ({ filesHost }, use, info) => {
    const host = fastify({ forceCloseConnections: true });
    await host.register(staticFiles, { root: built });
    // Addresses of the console such as /main/reports aren't files. They get the start page, and
    // the console's own router finds the section.
    host.setNotFoundHandler((_request, reply) => reply.sendFile('index.html'));
    const [main] = /main-[\w-]+\.js/.exec(readFileSync(join(built, 'index.html'), 'utf8'))!;
    // The addresses depend on each other: the server must know the console's origin, and the
    // console's script must contain the server's address. So the host starts first, with a route
    // that reads script when a request comes. That constant is set further down, before the test
    // gets to open a page. The route itself has to be added before listen, because fastify accepts
    // no more routes afterwards.
    host.get(`/${main}`, (_request, reply) => reply.type('text/javascript').send(script));
    const publicAddress = await host.listen({ port: 0, host: '127.0.0.1' });

    const settings = { consoleFolder: undefined, publicAddress, allowedOrigins: [publicAddress] };
    const server = new LocalServer(info.outputPath('data'), settings);
    await server.start();
    const script = withSettings(readFileSync(join(built, main), 'utf8'), {
      serverURL: server.address,
      ipEchoURL: `${server.address}/ip`,
      cardScriptURL: `${server.address}/gateway/card.js`,
      fileStorageUrl: `${filesHost}/`,
      attachmentUrl: `${filesHost}/`,
    });
    await use(server);
    await server.stop();
    await host.close();
  },
  // Relative addresses in page.goto lead to the static host, not to the application server.
  baseURL: async ({ server }, use) => use(server.local.publicAddress),
});

test('the console works from a static host, with its server and its files elsewhere', async ({
  page,
  server,
  filesHost,
}) => {
  const { store, events, publicAddress } = server.local;
  const refused: string[] = [];
  page.on('console', (line) => void (line.text().includes('CORS') && refused.push(line.text())));
  const comesFromFilesHost = async (picture: Locator) => {
    await picture.scrollIntoViewIfNeeded();
    await expect(picture).toHaveAttribute('src', new RegExp(`^${filesHost}/`));
    // A picture that couldn't be loaded has a natural width of 0, so this check shows that the
    // file itself arrived and not just that its address is right. It repeats until the picture is
    // there.
    await expect(picture).not.toHaveJSProperty('naturalWidth', 0);
  };

  await server.signInByHand(page, 'admin@demo.test');
  await comesFromFilesHost(page.getByRole('img', { name: 'Harbour' }).first());
  await expect.poll(() => events.isOnline(users(store).by('username', 'admin@demo.test')[0]!.id)).toBe(true);

  await page.goto(`/main/task/${tasks(store).by('issueDesc', 'Clean before the early arrival')[0]!.id}/evaluation`);
  await page.getByRole('tab', { name: 'Log' }).click();
  await page.getByLabel('New Comment').fill('The mirror is cracked');
  await page.getByLabel('File', { exact: true }).setInputFiles('public/logo.png');
  await page.getByRole('button', { name: 'Add Comment' }).click();
  await comesFromFilesHost(page.getByRole('img', { name: 'logo.png' }));

  await page.goto('/main/posts');
  await comesFromFilesHost(page.locator('app-post-item-media img').first());

  // Marks the tour as seen, so that it doesn't get in the way on the record. The browser keeps
  // this entry per origin, so it is written from a page of the console, before the next page
  // loads.
  await page.evaluate(() => localStorage.setItem('CapacitorStorage.viewedRecordTour', 'true'));
  const repair = journeyEntries(store).find(({ details }) => Boolean(details.media?.includes('dripping-tap')))!;
  await page.goto(`/main/records/guest/${subjectOf(repair.subject)[1]}`);
  await page.getByRole('button', { name: 'Orders', exact: true }).click();
  await page.getByRole('article').filter({ hasText: 'drips' }).getByRole('button', { name: 'More actions' }).click();
  await page.getByRole('menuitem', { name: 'View Media' }).click();
  await comesFromFilesHost(page.getByRole('img', { name: 'The picture of this entry' }));

  // Pivot reports request their data at an address without a host, and with another credential.
  await page.goto('/main/reports');
  const pivot = page.getByRole('group', { name: 'Nights by Building', exact: true });
  await pivot.getByTitle('Show report').click();
  await expect(pivot.getByRole('table')).toContainText('Grand Total');

  // The console can read the result only if the accounting system returns to the console's origin.
  await page.goto('/main/administration/configuration');
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Connect QuickBooks', exact: true }).click();
  const connect = (await opened).getByRole('button', { name: 'Connect' });
  await Promise.all([page.waitForEvent('load'), connect.click({ noWaitAfter: true })]);

  const payee = contacts(store).find(({ customerId }) => customerId === 1)!;
  await page.goto(`/payments/${cardLinkFor(store, 1, [payee.id]).shortCode}`);
  await comesFromFilesHost(page.locator('img.customer'));
  await expect(page.getByLabel('Card number')).toBeVisible();

  // Looks for someone who still has to sign: not a viewer, and nobody whose signature is already
  // there.
  const signer = documentPeople(store).find(({ role, signatureURL }) => role !== 'viewer' && !signatureURL)!;
  const document = documentInstances(store).get(signer.instanceId)!;
  store.transaction(() => invite(server.local, document, signer));
  // Takes the link from the letter, as its recipient would. It must lead to the static host and
  // not to the server that wrote the letter.
  const [link] = /http\S+\/document\/[\w/-]+/.exec(server.lastLetter(signer.email!))!;
  expect(new URL(link).origin).toBe(publicAddress);
  await page.goto(link);
  await expect(page).toHaveTitle(document.documentName);

  expect(refused).toEqual([]);
});
