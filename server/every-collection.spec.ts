import { globSync } from 'node:fs';
import { join } from 'node:path';
import ts from 'typescript';
import { expect, test } from 'vitest';

import './areas/index.ts';
import { moveDependents } from './platform/dependents.ts';
import { Store } from './platform/store.ts';

/** The names of members with the id of a stay, in our own records and in requests. */
const namesStay = /(stay|guest|guestinstance)ids?$/i;
const [merged, target] = [777_001, 777_002];

const sources = globSync(join(import.meta.dirname, '**/*.ts')).filter((path) => !path.endsWith('.spec.ts'));
const options = { strict: true, allowImportingTsExtensions: true, module: ts.ModuleKind.NodeNext, types: [] };
const program = ts.createProgram(sources, { ...options, target: ts.ScriptTarget.ESNext });
const checker = program.getTypeChecker();

/** The record type `T` of every `collection<T>('name')` in the code. So collections without sample data are tested too. */
function declaredCollections(): Map<string, ts.Type> {
  const found = new Map<string, ts.Type>();
  const visit = (node: ts.Node): void => {
    if (ts.isCallExpression(node) && /(^|\.)collection$/.test(node.expression.getText())) {
      const [[name], type] = [node.arguments, node.typeArguments?.[0]];
      if (name && ts.isStringLiteral(name) && type) found.set(name.text, checker.getTypeFromTypeNode(type));
    }
    ts.forEachChild(node, visit);
  };
  for (const path of sources) visit(program.getSourceFile(path)!);
  return found;
}

/** An example record of this type. All members that can hold the id of a stay hold that of the merged stay. */
function example(declared: ts.Type, name = '', depth = 0): unknown {
  const type = checker.getNonNullableType(declared);
  const inner = (member: ts.Type, called: string) => example(member, called, depth + 1);
  // The console's type has a member for a stay, but `readLabelValue` doesn't store it.
  if (type.symbol?.name === 'LabelValue') return { tagId: 0 };
  if (checker.isArrayType(type))
    return depth > 4 ? [] : [inner(checker.getTypeArguments(type as ts.TypeReference)[0]!, name)];
  if (type.isUnion())
    return example(type.types.find(({ flags }) => flags & ts.TypeFlags.Number) ?? type.types[0]!, name, depth);
  if (type.flags & ts.TypeFlags.NumberLike) return namesStay.test(name) ? merged : 0;
  if (type.flags & ts.TypeFlags.StringLike) return '';
  if (!(type.flags & (ts.TypeFlags.Object | ts.TypeFlags.Intersection)) || depth > 4) return null;
  const members = type
    .getProperties()
    .map((property) => [property.name, inner(checker.getTypeOfSymbol(property), property.name)]);
  return Object.fromEntries(members);
}

const placesOf = (id: number, value: unknown, path: string): string[] =>
  value === id
    ? [path]
    : Object.entries(Object(typeof value === 'object' && value)).flatMap(([key, value]) =>
        placesOf(id, value, `${path}.${key}`),
      );

test('a merge takes along every collection that holds the id of a stay', () => {
  const store = new Store(':memory:');
  const collections = declaredCollections();
  for (const [name, type] of collections) store.collection(name).insert({ ...(example(type) as object), id: 1 });
  const places = (id: number) =>
    [...collections.keys()].flatMap((name) => placesOf(id, store.collection(name).get(1), name));
  expect(places(merged)).toEqual(expect.arrayContaining(['options.stayId', 'backgroundChecks.stayId']));

  moveDependents(store, 'stay', merged, target);
  expect(places(merged), "these need a line `foreignKey('stay', …)` below their collection").toEqual([]);
  store.close();
});
