// npm run requests: prints every request that the local server answers, as its code declares it.
import { fileURLToPath } from 'node:url';
import { getCallSites } from 'node:util';
import ts from 'typescript';

import { areas } from '../server/areas/index.ts';
import { users } from '../server/platform/accounts.ts';
import { asField } from '../server/platform/fields.ts';
import { startServer } from '../server/start.ts';
import { answersOf, callsBelow, checker, program } from './types.mjs';

/** Where the code registers each entry of `server.openAddresses` and `server.endpoints`. */
const places = new Map();

/** This area is first, so it sees what all other areas register. */
areas.unshift({
  name: 'requests',
  setUp(server) {
    const noted = (register, list = server.endpoints) =>
      function (...given) {
        const [, place] = getCallSites(2);
        register.apply(server, given);
        places.set(list.at(-1), place);
      };
    const { checking } = server;
    server.open = noted(server.open, server.openAddresses);
    for (const method of ['get', 'post', 'put', 'delete']) server[method] = noted(server[method]);
    server.checking = (check) => {
      const { post, put } = checking.call(server, check);
      return { post: noted(post), put: noted(put) };
    };
  },
});

const { server } = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'unused' });
const asker = { store: server.store, user: users(server.store).by('username', 'admin@demo.test')[0] };

for (const request of server.openAddresses) {
  print(request, 'without sign-in', asField(request.fields), 3);
}
for (const request of server.endpoints) {
  const { access, fields } = request.endpoint;
  print(request, [access].flat().join(' or '), fields, -1);
}
await server.close();

function print(request, right, fields, handlerAt) {
  const sent = fields && exampleOf(fields.parts);
  const answer = answerOf(places.get(request), handlerAt);
  console.log(
    `${request.method} ${request.path} (${right})` +
      (sent && sent !== '{}' ? `\n  fields: ${sent}` : '') +
      (answer && `\n  answer: ${answer}`),
  );
}

/** A value that the server accepts, such as `{ name: "a"; companyId?: 12 }`. Fields with a question mark can be left out. */
function exampleOf({ example, read }) {
  const isAccepted = (sent) => {
    try {
      read(sent, 'request', asker);
      return true;
    } catch {
      return false;
    }
  };
  const shown = (value, isAcceptedWith) => {
    if (Array.isArray(value)) return `[${value.map((entry) => shown(entry, (other) => isAcceptedWith([other])))}]`;
    if (typeof value !== 'object' || !value) return JSON.stringify(value);
    const members = Object.entries(value).map(([name, member]) => {
      const isAcceptedHere = (other) => isAcceptedWith({ ...value, [name]: other });
      return `${name}${isAcceptedHere(undefined) ? '?' : ''}: ${shown(member, isAcceptedHere)}`;
    });
    return members.length ? `{ ${members.join('; ')} }` : '{}';
  };
  return shown(example(asker), isAccepted);
}

/** The type that the handler returns. It is empty for a handler that writes the reply itself. */
function answerOf({ scriptName, lineNumber, columnNumber }, handlerAt) {
  const file = program.getSourceFile(fileURLToPath(scriptName));
  const position = file.getPositionOfLineAndCharacter(lineNumber - 1, columnNumber - 1);
  const call = callsBelow(file).find(({ expression }) => (expression.name ?? expression).getStart() === position);
  const types = answersOf(call.arguments.at(handlerAt))
    .filter((type) => !(type.flags & ts.TypeFlags.Never))
    .map((type) => checker.typeToString(type, undefined, ts.TypeFormatFlags.NoTruncation));
  return [...new Set(types)].join(' | ');
}
