import { join, relative } from 'node:path';
import ts from 'typescript';
import { expect, test } from 'vitest';

import { root } from './tools.mjs';
import { answersOf, callsBelow, checker, program } from './types.mjs';

// The console says which type it expects of a request, and the compiler believes it. So this test looks into the server.

/** These handlers answer different questions in different forms. Here, a request expects one of the forms. */
const withSeveralForms = [
  '/documents/getcustomerdocuments',
  '/employee/getlist',
  '/posts/getposts',
  '/tagging/savevalue',
  '/tolviadmin/getresetlists',
];

test('each request of the console expects the type that its handler on the local server returns', () => {
  const handlers = new Map(
    callsIn('server/areas')
      .filter((call) => isMethodOf('Register', call))
      .map((call) => [addressOf(call), call.arguments.at(-1)]),
  );
  const requests = callsIn('src/app')
    .map(requestOf)
    .filter((request) => request?.address.startsWith('/') && handlers.has(request.address));
  const differences = requests.flatMap(({ call, address, expected }) => {
    const handler = handlers.get(address);
    const returned = answersOf(handler);
    const others = returned.filter((type) => !checker.isTypeAssignableTo(type, expected));
    if (!others.length || (withSeveralForms.includes(address) && others.length < returned.length)) return [];
    return `${placeOf(handler)} for ${placeOf(call)}: ${difference(others[0], expected)}`;
  });
  expect(differences).toEqual([]);
  expect(requests.length).toBeGreaterThan(350);
});

function callsIn(folder) {
  const sources = program.getSourceFiles().filter(({ fileName }) => fileName.startsWith(join(root, folder)));
  return sources.flatMap(callsBelow);
}

const declarationOf = (call) => checker.getResolvedSignature(call)?.declaration;
const isMethodOf = (type, call) => declarationOf(call)?.parent?.name?.text === type;

/** A call of `AppServerService`, or of a helper that takes a part of the address or the type of the answer from its caller. */
function requestOf(call) {
  const expected = answerTypeOf(call);
  if (!expected) return undefined;
  if (isMethodOf('AppServerService', call)) return { call, address: addressOf(call), expected };
  const helper = declarationOf(call);
  const inner = helper?.body && callsBelow(helper.body).find((one) => isMethodOf('AppServerService', one));
  // A helper that changes the answer expects its type itself.
  const isPassedOn =
    inner && checker.getTypeAtLocation(inner) === checker.getSignatureFromDeclaration(helper).getReturnType();
  if (!isPassedOn) return undefined;
  const given = new Map(
    helper.parameters.map(({ name }, place) => [checker.getSymbolAtLocation(name), call.arguments[place]]),
  );
  const address = addressOf(inner, given);
  return answerTypeOf(inner) && address === addressOf(inner) ? undefined : { call, address, expected };
}

/** Undefined if the answer isn't read, is a file, or if only the caller knows its type. */
function answerTypeOf(call) {
  const type = checker.getTypeAtLocation(call);
  if (type.symbol?.name !== 'Observable') return undefined;
  const [answer] = checker.getTypeArguments(type);
  const entry = checker.isArrayType(answer) ? checker.getTypeArguments(answer)[0] : answer;
  const isOpen = entry.flags & (ts.TypeFlags.TypeParameter | ts.TypeFlags.Unknown);
  return isOpen || answer.symbol?.name === 'Blob' ? undefined : answer;
}

/** The address in the first argument, as servers compare it. What is known only at run time, such as an id, is a star. */
function addressOf({ arguments: [node] }, given = new Map()) {
  const [path] = textOf(node, given).split('?');
  return path
    .replace(/:\w+|\b\d+\b/g, '*')
    .replace(/\/$/, '')
    .toLowerCase();
}

/** `given` holds what the parameters of a helper stand for. */
function textOf(node, given) {
  if (!node) return '*';
  if (ts.isTemplateExpression(node))
    return node.templateSpans.reduce(
      (text, { expression, literal }) => text + textOf(expression, given) + literal.text,
      node.head.text,
    );
  const symbol = checker.getSymbolAtLocation(node);
  if (given.has(symbol)) return textOf(given.get(symbol), new Map());
  const value = symbol?.valueDeclaration?.initializer;
  if (value && ts.isTemplateExpression(value)) return textOf(value, given);
  const type = checker.getTypeAtLocation(node);
  return type.isStringLiteral() ? type.value : '*';
}

/** Where two types differ, such as "result.creditmemoId is string, not number". */
function difference(returned, expected, path = '') {
  const [from, to] = [returned, expected].map((type) => {
    const value = checker.getNonNullableType(type);
    return checker.isArrayType(value) ? checker.getTypeArguments(value)[0] : value;
  });
  for (const { name } of to.flags & ts.TypeFlags.Object ? to.getProperties() : []) {
    const [has, wants] = [from, to].map(
      (type) => type.getProperty(name) && checker.getTypeOfSymbol(type.getProperty(name)),
    );
    if (has && !checker.isTypeAssignableTo(has, wants)) return difference(has, wants, `${path}${name}.`);
  }
  return `${path.slice(0, -1) || 'the answer'} is ${checker.typeToString(returned)}, not ${checker.typeToString(expected)}`;
}

function placeOf(node) {
  const file = node.getSourceFile();
  return `${relative(root, file.fileName)}:${file.getLineAndCharacterOfPosition(node.getStart()).line + 1}`;
}
