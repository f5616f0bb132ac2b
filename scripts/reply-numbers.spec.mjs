import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import ts from 'typescript';
import { expect, test } from 'vitest';

const root = join(import.meta.dirname, '..');
const sources = globSync('src/app/**/*.ts', { cwd: root, exclude: ['**/*.spec.ts'] }).map((file) => [
  file,
  readFileSync(join(root, file), 'utf8'),
]);

/** The names that `expectNumbers` gets without a second argument: `core/replies.ts` makes them numbers in every reply. */
const numbers = new Set(
  sources
    .flatMap(([, text]) => [...text.matchAll(/^expectNumbers\(\s*'([^']+)',?\s*\);/gm)])
    .flatMap(([, names]) => names.split(' ')),
);
/** Words that never look like a number. */
const words = ['CodeTest.status', 'MessageRecipientOption.module', 'PublicDocumentSigner.status'];

/** Of the records that come in replies; a request may send a number as text. */
function textMembers(text) {
  return ts.createSourceFile('', text, ts.ScriptTarget.Latest, true).statements.flatMap((statement) => {
    if (!ts.isInterfaceDeclaration(statement) || statement.name.text.endsWith('Request')) return [];
    return statement.members
      .filter(({ type }) => /^string( \| (null|undefined))*$/.test(type?.getText() ?? ''))
      .map(({ name }) => name?.getText())
      .filter((name) => numbers.has(name) && !words.includes(`${statement.name.text}.${name}`))
      .map((name) => `${statement.name.text}.${name}`);
  });
}

test('no record declares as text what replies hold as a number', () => {
  const found = sources
    .filter(([file]) => file.endsWith('.model.ts'))
    .flatMap(([file, text]) => textMembers(text).map((member) => `${member} in ${file}`));
  const wayOut =
    'Declare it as a number. If it is a text, give its name to `expectNumbers` with a second argument, a member that only the other records have (see `core/replies.ts`).';
  expect(found, wayOut).toEqual([]);
  expect(textMembers('interface A { price: string; title: string }')).toEqual(['A.price']);
});
