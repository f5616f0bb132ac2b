// Loads the types of both programs, for scripts that check what the server's handlers return.
import { join, relative } from 'node:path';
import ts from 'typescript';

import { root } from './tools.mjs';

const { options } = ts.getParsedCommandLineOfConfigFile(join(root, 'tsconfig.server.json'), {}, ts.sys);
const files = ts.sys.readDirectory(root, ['.ts'], ['**/*.spec.ts'], ['server/areas', 'src/app']);
export const program = ts.createProgram(files, options);
export const checker = program.getTypeChecker();

export function callsBelow(node) {
  const calls = ts.isCallExpression(node) ? [node] : [];
  ts.forEachChild(node, (child) => void calls.push(...callsBelow(child)));
  return calls;
}

/** Where a node is in the code: "server/start.ts:12". */
export function placeOf(node) {
  const file = node.getSourceFile();
  return `${relative(root, file.fileName)}:${file.getLineAndCharacterOfPosition(node.getStart()).line + 1}`;
}

const formsOf = (type) => (type.isUnion() ? type.types : [type]);
const returnedBy = (type) =>
  formsOf(type)
    .flatMap((form) => form.getCallSignatures())
    .flatMap((signature) => formsOf(signature.getReturnType()));
const empty = checker.getNonNullableType(checker.getUnknownType());

/**
 * An `async` handler returns a function that gives the answer, or without a sign-in the answer itself. Where a handler returns
 * nothing, the answer is `{}`.
 */
export function answersOf(handler) {
  return returnedBy(checker.getTypeAtLocation(handler))
    .flatMap((type) => {
      const awaited = checker.getAwaitedType(type);
      return awaited.getCallSignatures().length ? returnedBy(awaited) : formsOf(awaited);
    })
    .filter((type) => type.symbol?.name !== 'Refusal')
    .map((type) => (type.flags & (ts.TypeFlags.Void | ts.TypeFlags.Undefined | ts.TypeFlags.Null) ? empty : type));
}
