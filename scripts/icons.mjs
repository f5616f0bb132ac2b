// Gathers the icons that the console names into one file: .generated/icons.svg
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

const icons = 'node_modules/@material-symbols/svg-400/outlined';
/** Names under which the set has no drawing of its own. */
const drawnAs = { email: 'mail', expand_more: 'keyboard_arrow_down', phone: 'call' };
const named = new Set();
for (const source of globSync('src/app/**/*.{ts,html}')) {
  for (const line of readFileSync(source, 'utf8').split('\n')) {
    if (!/icon/i.test(line)) continue;
    for (const [, name] of line.matchAll(/['"]([a-z0-9_]+(?:-fill)?)['"]/g)) named.add(name);
  }
}
const file = (name) => `${icons}/${drawnAs[name] ?? name}.svg`;
const drawings = [...named]
  .filter((name) => existsSync(file(name)))
  .sort()
  .map((name) => readFileSync(file(name), 'utf8').trim().replace('<svg', `<svg id="${name}"`));
const gathered = `<svg xmlns="http://www.w3.org/2000/svg"><defs>${drawings.join('')}</defs></svg>`;
const target = '.generated/icons.svg';
mkdirSync('.generated', { recursive: true });
// A running build starts again when the file is written.
if (!existsSync(target) || readFileSync(target, 'utf8') !== gathered) writeFileSync(target, gathered);
