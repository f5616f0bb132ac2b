// npm test: everything that the project checks. "npm test -- server", "console", "e2e" or "lint" runs one part.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import { build, ended, install, root, run } from './tools.mjs';

const [only, ...more] = process.argv.slice(2);

/** The parts in their order. The quickest come first, so that their errors appear early. */
const parts = {
  // All checks run in parallel and print all their errors. Only Prettier and ESLint can check single files.
  lint: async () => {
    const options = more.filter((name) => name.startsWith('-'));
    const files = more.filter((name) => !name.startsWith('-'));
    const where = files.length ? files : ['.'];
    const checks = await Promise.allSettled([
      run('prettier', ['--check', '--cache', '--log-level=warn', '--ignore-unknown', ...where]),
      run('eslint', ['--max-warnings=0', '--no-warn-ignored', ...options, ...where]),
      ...(files.length
        ? []
        : [
            run('ngc', ['-p', 'tsconfig.spec.json', '--noEmit']),
            run('tsc', ['-p', 'tsconfig.server.json']),
            run('knip', ['--no-progress']),
          ]),
    ]);
    const failures = checks.flatMap(({ reason }) => reason?.message ?? []);
    if (failures.length) throw new Error(failures.join('\n'));
  },
  // In two time zones, east and west of Greenwich, because a picked day must be the same everywhere.
  console: async () => {
    await run('node', ['scripts/icons.mjs']);
    const zones = (process.env.TEST_ZONES ?? 'Pacific/Honolulu,Pacific/Auckland').split(',');
    const files = more.map((name) => (name.startsWith('-') ? name : `--include=${name}`));
    for (const TZ of zones) await run('ng', ['test', '--progress=false', ...files], { TZ });
  },
  server: () => run('vitest', ['run', ...more]),
  e2e: async () => {
    const CHROMIUM = findChromium();
    await build();
    // Playwright compares a name with the whole path. So the folder is added, or else the name could match a parent folder.
    const files = more.map((name) => (existsSync(join(root, `e2e/${name}.e2e.ts`)) ? `/e2e/${name}.e2e.ts` : name));
    await run('playwright', ['test', ...files], { CHROMIUM });
  },
};

install();
if (only) {
  if (!parts[only]) ended(new Error(`There is no part "${only}": choose ${Object.keys(parts).join(', ')}`));
  await parts[only]().catch(ended);
} else {
  // One after the other, because each part can use all processors.
  const failed = [];
  for (const [name, check] of Object.entries(parts)) {
    console.log(`\n— ${name}`);
    await check().catch(({ message }) => (console.error(message), failed.push(name)));
  }
  if (failed.length) ended(new Error(`\nfailed: ${failed.join(', ')}`));
}

/**
 * The browser that CHROMIUM names, or else the fastest one that is installed. That is Debian's headless shell: it has no
 * windows, so no page is in the background, where browsers draw only once a second.
 */
function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const quickest = 'chromium-headless-shell';
  if (!onPath(quickest) && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) installPackage(quickest);
  const found =
    [quickest, 'chromium', 'chromium-browser', 'google-chrome'].map(onPath).find(Boolean) ??
    [
      '/Applications/Chromium.app/Contents/MacOS/Chromium',
      '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    ].find(existsSync);
  if (found) return found;
  throw new Error(
    'The browser tests need Chromium. Install it (Debian: "sudo apt-get install chromium-headless-shell", macOS: "brew install --cask chromium") or name another in CHROMIUM.',
  );
}

function onPath(name) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.map((folder) => join(folder, name)).find(existsSync);
}

/** If this fails, another browser may still be installed. */
function installPackage(name) {
  console.log(`Installing ${name} …`);
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
  spawnSync('apt-get', ['install', '-y', '-qq', name], { stdio: ['ignore', 'ignore', 'inherit'], env });
}
