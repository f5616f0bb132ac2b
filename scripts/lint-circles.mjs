import { readFileSync, statSync } from 'node:fs';
import { dirname, relative, resolve } from 'node:path';

const root = resolve(import.meta.dirname, '..');

/**
 * Files must not import each other in a circle. Otherwise, the order in which they run would depend on which one is imported
 * first. `import type` and `import()` are allowed, because they don't run the other file at once.
 */
export const circles = {
  meta: {
    type: 'problem',
    schema: [],
    messages: { circle: 'Imports go in a circle: {{way}}. For types alone, use `import type`.' },
  },
  create(context) {
    const check = (node) => {
      if (!node.source?.value.startsWith('.') || (node.importKind ?? node.exportKind) === 'type') return;
      const way = wayTo(context.filename, fileOf(context.filename, node.source.value), seen);
      if (!way) return;
      const names = [context.filename, ...way].map((file) => relative(root, file));
      context.report({ node, messageId: 'circle', data: { way: names.join(' → ') } });
    };
    const seen = new Set();
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check };
  },
};

function wayTo(goal, file, seen) {
  if (file === goal) return [file];
  if (seen.has(file)) return undefined;
  seen.add(file);
  for (const next of importsOf(file)) {
    const way = wayTo(goal, next, seen);
    if (way) return [file, ...way];
  }
  return undefined;
}

const fileOf = (importer, name) => resolve(dirname(importer), name.endsWith('.ts') ? name : `${name}.ts`);

const loadedAtOnce = /^(?:import|export) (?!type )(?:[\w\s{},*$]+ from )?'(\.[^']+)'/gm;
/** A cache. In an editor, the linter runs for a long time while files change, so an entry is valid only for one version. */
const known = new Map();

function importsOf(file) {
  const changed = statSync(file, { throwIfNoEntry: false })?.mtimeMs;
  if (!changed) return [];
  if (known.get(file)?.changed !== changed) {
    const files = [...readFileSync(file, 'utf8').matchAll(loadedAtOnce)].map(([, name]) => fileOf(file, name));
    known.set(file, { changed, files });
  }
  return known.get(file).files;
}
