import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Browser } from '@playwright/test';

import { LocalServer } from '../e2e/console.ts';

/** Prints one figure, and whether it keeps its limit. */
export function report(name: string, value: number, unit: string, limit?: number): void {
  const digits = value < 10 ? 1 : 0;
  const verdict = limit === undefined ? '' : `  (${value <= limit ? 'within' : 'OVER'} the limit of ${limit} ${unit})`;
  console.log(`${name}: ${value.toFixed(digits)} ${unit}${verdict}`);
}

/** Runs `measure` with a local server and a browser of its own. */
export async function withConsole(measure: (server: LocalServer, browser: Browser) => Promise<void>): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const server = new LocalServer(folder);
  const browser = await chromium.launch({ executablePath: process.env['CHROMIUM'] ?? '/usr/bin/chromium' });
  try {
    await server.start();
    await measure(server, browser);
  } finally {
    await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true });
  }
}
