import { join } from 'node:path';
import { test as base, expect, type BrowserContext, type BrowserContextOptions, type Page } from '@playwright/test';

import { employeeRecord } from '../server/areas/staff/staff.service.ts';
import { users } from '../server/platform/accounts.ts';
import { startSession } from '../server/platform/credentials.ts';
import type { Settings } from '../server/platform/server.ts';
import { startServer } from '../server/start.ts';
import { sessionUser } from '../src/app/core/session/session.model.ts';
import { startPage } from '../src/app/core/routing/start-page.ts';

export { expect };

export const samplePassword = 'Sample2024!';

interface Arrival {
  /** The address to open, instead of the user's start page. */
  at?: string;
  /** Whether the guided tour of the record page starts, as for a new user. */
  tour?: boolean;
}

interface Fixtures {
  /** Each test has a server of its own, with fresh sample data. */
  server: LocalServer;
  /** Opens the console in `page` as this sample user. */
  signedInAs: (username: string, arrival?: Arrival) => Promise<void>;
  /** Opens the console in another browser, for example as a colleague or with another time zone. */
  elsewhereAs: (username: string, options?: Arrival & BrowserContextOptions) => Promise<Page>;
  /** The uncaught errors of all pages. A test fails if there are any at its end. */
  pageErrors: string[];
}

export const test = base.extend<Fixtures>({
  server: async ({}, use, info) => {
    const server = new LocalServer(info.outputPath('data'));
    await server.start();
    await use(server);
    await server.stop();
  },
  baseURL: async ({ server }, use) => use(server.address),
  signedInAs: async ({ page, server }, use) => use((username, arrival) => server.signIn(page, username, arrival)),
  elsewhereAs: async ({ browser, server, pageErrors }, use) => {
    const opened: BrowserContext[] = [];
    await use(async (username, { at, tour, ...options } = {}) => {
      const context = await browser.newContext({ baseURL: server.address, ...options });
      opened.push(context);
      gatherErrors(context, pageErrors);
      const page = await context.newPage();
      await server.signIn(page, username, { at, tour });
      return page;
    });
    for (const context of opened) await context.close();
  },
  pageErrors: [
    async ({ context }, use) => {
      const errors: string[] = [];
      gatherErrors(context, errors);
      await use(errors);
      expect(errors, 'errors that no page caught').toEqual([]);
    },
    { auto: true },
  ],
});

/** With SLOW=4, the pages run four times slower. This reproduces failures that otherwise happen only on a busy machine. */
const slowness = Number(process.env['SLOW'] ?? 1);

async function slowDown(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
}

function gatherErrors(context: BrowserContext, errors: string[]): void {
  if (slowness > 1) context.on('page', (page) => void slowDown(page).catch(() => undefined));
  context.on('weberror', (thrown) => errors.push(thrown.error().stack ?? thrown.error().message));
  // Angular catches errors itself, and logs them with this word at the beginning.
  context.on('console', (line) => {
    if (line.type() === 'error' && line.text().startsWith('ERROR ') && line.args().length > 1) errors.push(line.text());
  });
}

export class LocalServer {
  readonly #dataFolder: string;
  readonly #settings: Partial<Settings>;
  #started!: Awaited<ReturnType<typeof startServer>>;

  constructor(dataFolder: string, settings: Partial<Settings> = {}) {
    this.#dataFolder = dataFolder;
    this.#settings = settings;
  }

  get address(): string {
    return this.#started.address;
  }

  /** The server object, for actions that aren't possible on any page. */
  get local() {
    return this.#started.server;
  }

  /** Starts the server on a free port. After `stop`, it starts again on the same port, with the same data. */
  async start(): Promise<void> {
    const port = this.#started ? Number(new URL(this.address).port) : 0;
    const consoleFolder = join(import.meta.dirname, '..', 'dist');
    this.#started = await startServer({
      port,
      dataFolder: this.#dataFolder,
      consoleFolder,
      samplePassword,
      ...this.#settings,
    });
  }

  async stop(): Promise<void> {
    await this.local.close();
  }

  /** The text of the newest message that was sent to this address. */
  lastLetter(to: string): string {
    return this.local.outbox.newestFirst().find((letter) => letter.to === to)?.text ?? '';
  }

  code(to: string): string {
    return /\b\d{6}\b/.exec(this.lastLetter(to))?.[0] ?? '';
  }

  async typePassword(page: Page, username: string, password = samplePassword): Promise<void> {
    await page.getByLabel('Password').waitFor();
    await page.getByLabel('Username').fill(username);
    await page.getByLabel('Password').fill(password);
    await page.getByRole('button', { name: 'Login' }).click();
  }

  /** Stores the session in the browser, as the sign-in does, and opens the console. */
  async signIn(page: Page, username: string, { at, tour = false }: Arrival = {}): Promise<void> {
    const userInfo = this.#startSession(username);
    // The storage belongs to the server's origin, so a page of it must be open. A picture is enough.
    await page.goto(`${this.address}/logo.png`);
    await page.evaluate(
      (kept) => {
        for (const [key, value] of kept) localStorage.setItem(`CapacitorStorage.${key}`, JSON.stringify(value));
      },
      Object.entries({ userInfo, viewedRecordTour: !tour }),
    );
    await page.goto(this.address + (at ?? startPage(userInfo.security) ?? '/'));
    await page.locator('app-main-layout').waitFor({ state: 'attached' });
  }

  async signInByHand(page: Page, username: string): Promise<void> {
    await page.goto(`${this.local.publicAddress}/login`);
    await this.signInOnPage(page, username);
  }

  /** Signs in on the open login page as users do: with the password, and then with the code from the outbox. */
  async signInOnPage(page: Page, username: string): Promise<void> {
    await this.typePassword(page, username);
    await page.waitForURL('**/login/authorize');
    await page.getByLabel('Enter Code').fill(this.code(username));
    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.waitForURL('**/main/**');
  }

  #startSession(username: string) {
    const { store } = this.local;
    const [user] = users(store).by('username', username);
    if (!user) throw new Error(`There is no sample user ${username}`);
    const { token, session } = startSession(store, user.id, 'full', { ip: '127.0.0.1', remember: false });
    const ids = { useraccesslogId: session.id, userId: user.id, customerId: user.customerId };
    return sessionUser(
      { ...ids, userAuthenticationToken: token, employeeDetails: [employeeRecord(store, user, session)] },
      this.address,
    );
  }
}
