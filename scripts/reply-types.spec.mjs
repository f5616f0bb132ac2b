import { join } from 'node:path';
import ts from 'typescript';
import { expect, test } from 'vitest';

import { startTestServer } from '../server/test-client.ts';
import { root } from './tools.mjs';
import { answersOf, callsBelow, checker, placeOf, program } from './types.mjs';

// The console says which type it expects of a request, and the compiler believes it. So these tests look into the server.

/** These handlers answer different questions in different forms. Here, a request expects one of the forms. */
const withSeveralForms = [
  '/documents/getcustomerdocuments',
  '/employee/getlist',
  '/posts/getposts',
  '/tagging/savevalue',
  '/tolviadmin/getresetlists',
];

/** Here, the address stands in the body of the request. */
const builtAtRunTime = 'src/app/records/lists/record-requests.ts';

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

test('the local server answers the address of each request', async () => {
  const { server, close } = await startTestServer();
  await close();
  const answered = [...server.endpoints, ...server.openAddresses].map(({ path }) => partsOf(path.toLowerCase()));
  const isAnswered = (address) => {
    const parts = partsOf(address);
    return answered.some(
      (known) =>
        known.length === parts.length && known.every((part, place) => part[0] === ':' || part === parts[place]),
    );
  };
  const requests = addressedRequests();
  const unknown = requests
    .filter(({ address }) => !isAnswered(address))
    .map(({ call, address }) => `${placeOf(call)}: ${address}`);
  expect(unknown.filter((place) => !place.startsWith(builtAtRunTime))).toEqual([]);
  expect(requests.length).toBeGreaterThan(500);
});

const partsOf = (path) => path.split('/').filter(Boolean);

/** Each request of the console. Where a helper takes a part of the address, this is the call of the helper. */
function addressedRequests() {
  const isRequest = (call) =>
    isMethodOf('AppServerService', call) && declarationOf(call).parameters[0]?.name.text === 'path';
  const calls = callsIn('src/app').filter((call) => !call.getSourceFile().fileName.endsWith('app-server.service.ts'));
  const completed = new Set();
  const byHelpers = calls.flatMap((call) => {
    const helper = !isMethodOf('AppServerService', call) && declarationOf(call);
    const requests = helper?.body ? callsBelow(helper.body).filter(isRequest) : [];
    return requests.flatMap((inner) => {
      const addresses = addressesOf(inner, argumentsOf(call));
      if (String(addresses) === String(addressesOf(inner))) return [];
      completed.add(inner);
      return addresses.map((address) => ({ call, address }));
    });
  });
  const own = calls
    .filter((call) => isRequest(call) && !completed.has(call))
    .flatMap((call) => addressesOf(call).map((address) => ({ call, address })));
  return [...own, ...byHelpers];
}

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
  const inner = helper?.body && callsBelow(helper.body).find((call) => isMethodOf('AppServerService', call));
  // A helper that changes the answer expects its type itself.
  const isPassedOn =
    inner && checker.getTypeAtLocation(inner) === checker.getSignatureFromDeclaration(helper).getReturnType();
  if (!isPassedOn) return undefined;
  const address = addressOf(inner, argumentsOf(call));
  return answerTypeOf(inner) && address === addressOf(inner) ? undefined : { call, address, expected };
}

/** What the parameters of the called function stand for. */
const argumentsOf = (call) =>
  new Map(
    declarationOf(call).parameters.map(({ name }, place) => [checker.getSymbolAtLocation(name), call.arguments[place]]),
  );

/** Undefined if the answer isn't read, is a file, or if only the caller knows its type. */
function answerTypeOf(call) {
  const type = checker.getTypeAtLocation(call);
  if (type.symbol?.name !== 'Observable') return undefined;
  const [answer] = checker.getTypeArguments(type);
  const entry = checker.isArrayType(answer) ? checker.getTypeArguments(answer)[0] : answer;
  const isOpen = entry.flags & (ts.TypeFlags.TypeParameter | ts.TypeFlags.Unknown);
  return isOpen || answer.symbol?.name === 'Blob' ? undefined : answer;
}

/**
 * The address in the first argument, as servers compare it. What is known only at run time, such as an id, is a star. A call that
 * chooses between several addresses has more than one.
 */
function addressesOf({ arguments: [node] }, given = new Map()) {
  const addresses = textsOf(node, given).map((text) =>
    text
      .split('?')[0]
      .replace(/:\w+|\b\d+\b/g, '*')
      .replace(/\/$/, '')
      .toLowerCase(),
  );
  return [...new Set(addresses)];
}

const addressOf = (call, given) => addressesOf(call, given)[0];

/** `given` holds what the parameters of a helper stand for. */
function textsOf(node, given) {
  if (!node) return ['*'];
  if (ts.isTemplateExpression(node))
    return node.templateSpans.reduce(
      (texts, { expression, literal }) =>
        texts.flatMap((text) => textsOf(expression, given).map((part) => text + part + literal.text)),
      [node.head.text],
    );
  if (ts.isConditionalExpression(node)) return [node.whenTrue, node.whenFalse].flatMap((part) => textsOf(part, given));
  // A function that gives the address.
  if (ts.isArrowFunction(node)) return textsOf(node.body, given);
  if (ts.isCallExpression(node) && !node.arguments.length) return textsOf(node.expression, given);
  const symbol = checker.getSymbolAtLocation(node);
  if (symbol && given.has(symbol)) return textsOf(given.get(symbol), new Map());
  const value = symbol?.valueDeclaration?.initializer;
  if (value && (ts.isTemplateExpression(value) || ts.isConditionalExpression(value))) return textsOf(value, given);
  const type = checker.getTypeAtLocation(node);
  const forms = type.isUnion() ? type.types : [type];
  return forms.every((form) => form.isStringLiteral()) ? forms.map((form) => form.value) : ['*'];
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
