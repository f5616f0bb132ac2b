import { join } from 'node:path';
import { test as base, expect, type Page } from '@playwright/test';

import { startServer } from '../server/start.ts';

export { expect };

export const samplePassword = 'Sample2024!';

/** Each test has a server of its own, with fresh sample data. */
export const test = base.extend<{ server: LocalServer; signedInAs: (username: string) => Promise<void> }>({
  server: async ({}, use, info) => {
    const server = new LocalServer(info.outputPath('data'));
    await server.start();
    await use(server);
    await server.stop();
  },
  baseURL: async ({ server }, use) => use(server.address),
  signedInAs: async ({ page, server }, use) => use((username) => server.signIn(page, username)),
});

export class LocalServer {
  readonly #dataFolder: string;
  #started!: Awaited<ReturnType<typeof startServer>>;

  constructor(dataFolder: string) {
    this.#dataFolder = dataFolder;
  }

  get address(): string {
    return this.#started.address;
  }

  /** The server itself, for what no page can do. */
  get local() {
    return this.#started.server;
  }

  /** Starts on a free port, or again on the one it had, with the data that it had. */
  async start(): Promise<void> {
    const port = this.#started ? Number(new URL(this.address).port) : 0;
    const consoleFolder = join(import.meta.dirname, '..', 'dist');
    this.#started = await startServer({ port, dataFolder: this.#dataFolder, consoleFolder, samplePassword });
  }

  async stop(): Promise<void> {
    await this.local.close();
  }

  /** The text of the newest message that went to this address. */
  lastLetter(to: string): string {
    return this.local.outbox.newestFirst().find((letter) => letter.to === to)?.text ?? '';
  }

  code(to: string): string {
    return /\b\d{6}\b/.exec(this.lastLetter(to))?.[0] ?? '';
  }

  async typePassword(page: Page, username: string, password = samplePassword): Promise<void> {
    await page.getByLabel('Username').fill(username);
    await page.getByLabel('Password').fill(password);
    await page.getByRole('button', { name: 'Login' }).click();
  }

  async signIn(page: Page, username: string): Promise<void> {
    await page.goto(`${this.address}/login`);
    await this.typePassword(page, username);
    await page.waitForURL('**/login/authorize');
    await page.getByLabel('Enter Code').fill(this.code(username));
    await page.getByRole('button', { name: 'Confirm' }).click();
    await page.waitForURL('**/main/**');
  }
}
