import { join } from 'node:path';
import { test as base, expect, type Page } from '@playwright/test';

import { startServer } from '../server/start.ts';

export { expect };

export const samplePassword = 'Sample2024!';

interface Console {
  address: string;
  /** The text of the newest message that went to this address. */
  lastLetter(to: string): Promise<string>;
  signIn(page: Page, username: string): Promise<void>;
}

/** Each test file has a server of its own, with fresh sample data. */
export const test = base.extend<{ signedInAs: (username: string) => Promise<void> }, { server: Console }>({
  server: [
    async ({}, use) => {
      const started = await startServer({
        port: 0,
        dataFolder: ':memory:',
        consoleFolder: join(import.meta.dirname, '..', 'dist'),
        samplePassword,
      });
      await use(consoleAt(started.address));
      await started.server.close();
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ server }, use) => use(server.address),
  signedInAs: async ({ page, server }, use) => use((username) => server.signIn(page, username)),
});

function consoleAt(address: string): Console {
  const lastLetter = async (to: string) => {
    const letters = (await (await fetch(`${address}/outbox`)).json()) as { to: string; text: string }[];
    return letters.find((letter) => letter.to === to)?.text ?? '';
  };
  return {
    address,
    lastLetter,
    async signIn(page, username) {
      await page.goto('/login');
      await page.getByLabel('Username').fill(username);
      await page.getByLabel('Password').fill(samplePassword);
      await page.getByRole('button', { name: 'Login' }).click();
      await page.waitForURL('**/login/authorize');
      await page.getByLabel('Enter Code').fill(/\d{6}/.exec(await lastLetter(username))![0]);
      await page.getByRole('button', { name: 'Confirm' }).click();
      await page.waitForURL('**/main/**');
    },
  };
}
