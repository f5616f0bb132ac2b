// npm test: everything that the project checks. "npm test -- server", "console", "e2e" or "lint" runs one part.
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

import { build, ended, install, root, run } from './tools.mjs';

const [only, ...more] = process.argv.slice(2);

/** The quickest first: what is wrong there shows at once. */
const parts = {
  // Side by side, and each says all that it finds.
  lint: async () => {
    const checks = await Promise.allSettled([
      run('prettier', ['--check', '--cache', '--log-level=warn', '.']),
      run('eslint', ['.', '--max-warnings=0', ...more]),
      run('tsc', ['-p', 'tsconfig.server.json']),
      run('knip', ['--no-progress']),
    ]);
    const failures = checks.flatMap(({ reason }) => reason?.message ?? []);
    if (failures.length) throw new Error(failures.join('\n'));
  },
  // A picked day must stay that day on both sides of Greenwich.
  console: async () => {
    await run('node', ['scripts/icons.mjs']);
    const zones = (process.env.TEST_ZONES ?? 'Pacific/Honolulu,Pacific/Auckland').split(',');
    for (const TZ of zones) await run('ng', ['test', '--progress=false', ...more], { TZ });
  },
  server: () => run('vitest', ['run', ...more], { TZ: 'America/New_York' }),
  e2e: async () => {
    const CHROMIUM = findChromium();
    await build();
    // Playwright looks for a name in the whole path, the folders above the project included.
    const files = more.map((name) => (existsSync(join(root, `e2e/${name}.e2e.ts`)) ? `/e2e/${name}.e2e.ts` : name));
    await run('playwright', ['test', ...files], { CHROMIUM });
  },
};

install();
if (only) {
  if (!parts[only]) ended(new Error(`There is no part "${only}": choose ${Object.keys(parts).join(', ')}`));
  await parts[only]().catch(ended);
} else {
  // In turn: side by side they only fight for the processor.
  const failed = [];
  for (const [name, check] of Object.entries(parts)) {
    console.log(`\n— ${name}`);
    await check().catch(({ message }) => (console.error(message), failed.push(name)));
  }
  if (failed.length) ended(new Error(`\nfailed: ${failed.join(', ')}`));
}

/** The Chromium on the PATH or in CHROMIUM, else the system's package. */
function findChromium() {
  const found = process.env.CHROMIUM ?? onPath();
  if (found) return found;
  if (process.platform === 'linux' && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium …');
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
    execFileSync('apt-get', ['install', '-y', '-qq', 'chromium'], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
    return onPath();
  }
  throw new Error(
    'The browser tests need Chromium. Install it (Debian: "sudo apt-get install chromium", macOS: "brew install --cask chromium") or name another in CHROMIUM.',
  );
}

function onPath() {
  const mac = [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  ];
  const names = ['chromium', 'chromium-browser', 'google-chrome'];
  const folders = (process.env.PATH ?? '').split(delimiter);
  return [...folders.flatMap((folder) => names.map((name) => join(folder, name))), ...mac].find(existsSync);
}
