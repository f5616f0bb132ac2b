// Gathers the icons that the console names into one file: .generated/icons.svg
import { existsSync, globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

const icons = 'node_modules/@material-symbols/svg-400/outlined';
const named = new Set();
for (const file of globSync('src/app/**/*.{ts,html}')) {
  for (const line of readFileSync(file, 'utf8').split('\n')) {
    if (!/icon/i.test(line)) continue;
    for (const [, name] of line.matchAll(/['"]([a-z0-9_]+(?:-fill)?)['"]/g)) named.add(name);
  }
}
const drawings = [...named]
  .filter((name) => existsSync(`${icons}/${name}.svg`))
  .sort()
  .map((name) => readFileSync(`${icons}/${name}.svg`, 'utf8').trim().replace('<svg', `<svg id="${name}"`));
mkdirSync('.generated', { recursive: true });
writeFileSync('.generated/icons.svg', `<svg xmlns="http://www.w3.org/2000/svg"><defs>${drawings.join('')}</defs></svg>`);
