/*
 * Runs the icon search and three import rules on short sources and compares the outcome with what
 * each row expects. The rule tests go through `isRefused`, which lints one text under a given path
 * and tells whether the rule objects. `directions` and `layering` are tried against the
 * repository's root, while `circles` follows imports on disk and so gets a temporary folder from
 * `folderWith`.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { Linter } from 'eslint';
import tseslint from 'typescript-eslint';
import { expect, onTestFinished, test } from 'vitest';

import { iconNames } from './icon-names.mjs';
import { circles } from './lint-circles.mjs';
import { directions, layering, upwards } from './lint-directions.mjs';

// Only texts that can be the result count: 'stay' is merely compared, so it is left out, and
// `word('key')` gives nothing because `word` isn't a call whose argument is followed. `logo.png`
// is dropped for its dot.
test.each([
  ['a.html', `<mat-icon svgIcon="bed" class="wide" /><app-mark icon="{{ name }}" />`, ['bed']],
  ['a.html', `<mat-icon\n [svgIcon]="kind === 'stay' ? 'bed' : (own() ?? 'person')" />`, ['bed', 'person']],
  ['a.ts', `const link = { label: 'tasks', activeIcon: 'list', icon: word('key') };`, ['list']],
  ['a.ts', `class A { icon = computed(() =>\n this.kind() === 'stay'\n ? 'bed'\n : 'person'); }`, ['bed', 'person']],
  ['a.ts', `const stateIcons = { open: 'circle', done: 'check' } as const;`, ['circle', 'check']],
  ['a.ts', `const stateIcons = [{ icon: 'circle', text: 'open' }];`, ['circle']],
  ['a.ts', `new Notification('a', { icon: 'logo.png' });`, []],
])('the icons of %s: %s', (path, source, names) => expect(iconNames(path, source)).toEqual(names));

function isRefused(rule, filename, source, cwd) {
  const config = {
    files: ['**/*.ts'],
    languageOptions: { parser: tseslint.parser },
    plugins: { own: { rules: { rule } } },
    rules: { 'own/rule': 'error' },
  };
  const messages = new Linter({ cwd }).verify(source, config, join(cwd, filename));
  // A message without a `ruleId` comes from the linter itself, for example about a syntax error.
  // Without this check, a broken sample would pass as refused.
  expect(messages.filter(({ ruleId }) => !ruleId)).toEqual([]);
  return messages.length > 0;
}

// The last two rows differ in how the page is loaded: a routes file may import it lazily, but not
// at once.
test.each([
  ['core/a.ts', `import { b } from '../shared/page/b';`, true],
  ['shared/page/b.ts', `import { a } from '../../core/a';`, false],
  ['core/a.ts', `import('../tasks/task.service');`, true],
  ['rooms/a.component.ts', `import('../tasks/board.page');`, true],
  ['rooms/a.component.ts', `import('../tasks/task.dialog');`, false],
  ['rooms/rooms.routes.ts', `import('../tasks/board.page');`, false],
  ['rooms/rooms.routes.ts', `import { Board } from '../tasks/board.page';`, true],
])('directions: in %s, %s', (file, source, refused) => {
  expect(isRefused(directions, `src/app/${file}`, source, join(import.meta.dirname, '..'))).toBe(refused);
});

// The order counts: `records` may not import from `property`, but `property` may import from
// `records`.
test.each([
  ['src/app/records/a.ts', `import { b } from '../invoices/b';`, true],
  ['src/app/records/a.ts', `import type { B } from '../invoices/b';`, false],
  ['src/app/records/a.ts', `import('../invoices/b');`, false],
  ['src/app/records/a.spec.ts', `import { b } from '../invoices/b';`, false],
  ['src/app/records/a.ts', `import { b } from '../rooms/b';`, false],
  ['src/app/records/a.ts', `import { b } from '../property/b';`, true],
  ['src/app/property/a.ts', `import { b } from '../records/b';`, false],
  ['server/areas/records/a.ts', `import { b } from '../tasks/b.service.ts';`, true],
  ['server/areas/rates/a.ts', `import { b } from '../invoices/b.service.ts';`, true],
  ['server/areas/records/a.ts', `import { b } from '../../platform/b.ts';`, false],
  ['server/areas/records/a.ts', `import { b } from '../../../src/app/invoices/b.model.ts';`, false],
])('layers: in %s, %s', (file, source, refused) => {
  expect(isRefused(layering, file, source, join(import.meta.dirname, '..'))).toBe(refused);
});

test.each(Object.keys(upwards))('layers: %s is on the list only as long as it imports from a higher layer', (file) => {
  const root = join(import.meta.dirname, '..');
  // `isRefused` works with a path and a text, so it alone wouldn't show that a listed file is
  // gone.
  expect(existsSync(join(root, file))).toBe(true);
  // An empty source imports nothing, so the rule must object to the entry itself.
  expect(isRefused(layering, file, '', root)).toBe(true);
});

/** Writes files into an empty folder, for rules that read what a file imports. */
function folderWith(files) {
  const folder = mkdtempSync(join(tmpdir(), 'circles-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const [name, source] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), source);
  }
  return folder;
}

test.each([
  [`import {\n  a,\n  type A,\n} from './a.ts';`, true],
  [`export { a } from './a';`, true],
  [`import type { A } from './a';`, false],
  [`export const load = () => import('./a');`, false],
])('circles: a imports b, b imports c, and c says %s', (last, refused) => {
  // `a.ts` is never written: the search goes from b to c and stops at the name of a, before
  // reading it.
  const folder = folderWith({ 'b.ts': `import { c } from './c';`, 'c.ts': last });
  expect(isRefused(circles, 'a.ts', `import { b } from './b';`, folder)).toBe(refused);
});

test.each([
  ['calendar/week/b.ts', '../../board/b', true],
  ['calendar/b.ts', '../task.service', true],
  ['calendar/b.ts', '../../rooms/room.service', false],
  ['calendar/b.spec.ts', '../board/b', false],
])('circles: the board imports calendar/a, and %s imports %s', (file, name, refused) => {
  const folder = folderWith({
    [`src/app/tasks/${file}`]: `import { b } from '${name}';`,
    'src/app/tasks/task.service.ts': `import { b } from './board/b';`,
    'src/app/rooms/room.service.ts': `import { b } from '../tasks/board/b';`,
  });
  expect(isRefused(circles, 'src/app/tasks/board/a.ts', `import { a } from '../calendar/a';`, folder)).toBe(refused);
});
