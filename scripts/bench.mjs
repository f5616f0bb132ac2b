// npm run bench: builds the console and prints what every file in bench/ measures.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

import { build, ended, install, root, run } from './tools.mjs';

install();
try {
  await build();
  for (const file of readdirSync(join(root, 'bench'))
    .filter((name) => name.endsWith('.bench.ts'))
    .sort()) {
    console.log(`\n— ${file.slice(0, -'.bench.ts'.length)}`);
    await run('node', [`bench/${file}`]);
  }
} catch (failure) {
  ended(failure);
}
