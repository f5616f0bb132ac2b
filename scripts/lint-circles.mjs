import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, resolve } from 'node:path';

import { pathOf, root } from './lint-directions.mjs';

/**
 * Imports must not go in a circle:
 * - From file to file. Otherwise, the order in which they run would depend on which one is imported first.
 * - From folder to folder within an area, so that each can be read without those that use it. What one file imports, its whole
 *   folder imports. A file at the top of an area counts as a folder of its own.
 *
 * `import type` and `import()` are allowed, because they don't run the other file at once. Tests are free.
 */
export const circles = {
  meta: {
    type: 'problem',
    schema: [],
    messages: {
      files: 'Imports go in a circle: {{way}}. For types alone, use `import type`.',
      folders: 'Folders need each other: {{way}}. Move what both folders need into one of them, or beside them.',
    },
  },
  create(context) {
    const file = pathOf(context.filename);
    if (isTest(file)) return {};
    const folder = folderOf(file);
    const folderInArea = (other) => (areaOf(other) === areaOf(file) ? folderOf(other) : undefined);
    const seen = new Set();
    const check = (node) => {
      if (!node.source?.value.startsWith('.') || (node.importKind ?? node.exportKind) === 'type') return;
      const target = fileOf(file, node.source.value);
      const other = folderInArea(target);
      const betweenFolders = other && other !== folder;
      const way = betweenFolders
        ? wayTo(folder, other, folderInArea, new Set())
        : wayTo(file, target, (next) => next, seen);
      if (!way) return;
      const names = [file, ...way];
      if (!betweenFolders) return context.report({ node, messageId: 'files', data: { way: names.join(' → ') } });
      const needs = way.map((next, index) => `${names[index]} imports from ${folderOf(next) ?? next}`);
      context.report({ node, messageId: 'folders', data: { way: needs.join(', and ') } });
    };
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check };
  },
};

/** The shortest way from a place to the goal, as the files whose imports lead there. A place is a file or a folder. */
function wayTo(goal, start, placeOf, seen) {
  const ways = [{ place: start, files: [] }];
  for (const { place, files } of ways) {
    if (place === goal) return [...files, goal];
    if (!place || seen.has(place)) continue;
    seen.add(place);
    for (const file of filesIn(place)) {
      for (const next of importsOf(file)) ways.push({ place: placeOf(next), files: [...files, file] });
    }
  }
  return undefined;
}

const isTest = (file) => file.endsWith('.spec.ts');
const fileOf = (importer, name) => pathOf(resolve(root, dirname(importer), name.endsWith('.ts') ? name : `${name}.ts`));

/** The first level below an area, for example `src/app/tasks/board`. */
const folderOf = (file) => /^.*?(?:src\/app\/[^/]+|server\/areas\/[^/]+|server\/platform)\/[^/]+/.exec(file)?.[0];
const areaOf = (file) => dirname(folderOf(file) ?? '');

function filesIn(place) {
  if (place.endsWith('.ts')) return [place];
  const path = resolve(root, place);
  const names = existsSync(path) ? readdirSync(path, { recursive: true }) : [];
  return names.filter((name) => name.endsWith('.ts') && !isTest(name)).map((name) => pathOf(resolve(path, name)));
}

const loadedAtOnce = /^(?:import|export) (?!type )(?:[\w\s{},*$]+ from )?'(\.[^']+)'/gm;
/** A cache. In an editor, the linter runs for a long time while files change, so an entry is valid only for one version. */
const known = new Map();

function importsOf(file) {
  const path = resolve(root, file);
  const changed = statSync(path, { throwIfNoEntry: false })?.mtimeMs;
  if (!changed) return [];
  if (known.get(file)?.changed !== changed) {
    const files = [...readFileSync(path, 'utf8').matchAll(loadedAtOnce)].map(([, name]) => fileOf(file, name));
    known.set(file, { changed, files });
  }
  return known.get(file).files;
}
