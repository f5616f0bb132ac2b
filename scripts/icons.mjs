// Writes all icons that the console uses into one file: .generated/icons.svg
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

import { iconNames } from './icon-names.mjs';

const icons = 'node_modules/@material-symbols/svg-400/outlined';
/** Icons that have another name in the package. */
const drawnAs = { email: 'mail', expand_more: 'keyboard_arrow_down', phone: 'call' };
const file = (name) => `${icons}/${drawnAs[name] ?? name}.svg`;

const named = new Set();
for (const path of globSync('src/app/**/*.{ts,html}')) {
  const source = readFileSync(path, 'utf8');
  if (path.endsWith('.spec.ts') || !/icon/i.test(source)) continue;
  for (const name of iconNames(path, source)) {
    named.add(name);
    if (existsSync(file(name))) continue;
    console.error(`${path}: there is no icon "${name}" in ${icons}`);
    process.exitCode = 1;
  }
  // On a line with the word "icon", any other text may be an icon name too.
  for (const line of source.match(/^.*icon.*$/gim)) {
    for (const [, name] of line.matchAll(/['"]([a-z0-9_]+(?:-fill)?)['"]/g)) named.add(name);
  }
}
const drawings = [...named]
  .filter((name) => existsSync(file(name)))
  .sort()
  .map((name) => readFileSync(file(name), 'utf8').trim().replace('<svg', `<svg id="${name}"`));
const gathered = `<svg xmlns="http://www.w3.org/2000/svg"><defs>${drawings.join('')}</defs></svg>`;
const target = '.generated/icons.svg';
mkdirSync('.generated', { recursive: true });
// Written only if it has changed, because a running `ng serve` would build again.
if (!existsSync(target) || readFileSync(target, 'utf8') !== gathered) writeFileSync(target, gathered);
