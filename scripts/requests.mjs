// npm run requests: prints every request that the local server answers, as its code declares it.
import { fileURLToPath } from 'node:url';
import { getCallSites } from 'node:util';
import ts from 'typescript';

import { areas } from '../server/areas/index.ts';
import { users } from '../server/platform/accounts.ts';
import { asField } from '../server/platform/fields.ts';
import { startServer } from '../server/start.ts';
import { answersOf, callsBelow, checker, program } from './types.mjs';

/** Where the code registers the requests, in the order of `server.openAddresses` and of `server.endpoints`. */
const places = { open: [], signedIn: [] };

/** It comes first, and so sees what all other areas register. */
areas.unshift({
  name: 'requests',
  setUp(server) {
    const noted = (register, found) =>
      function (...given) {
        found.push(getCallSites(2)[1]);
        register.apply(server, given);
      };
    const { checking } = server;
    server.open = noted(server.open, places.open);
    for (const method of ['get', 'post', 'put', 'delete']) server[method] = noted(server[method], places.signedIn);
    server.checking = (check) => {
      const { post, put } = checking.call(server, check);
      return { post: noted(post, places.signedIn), put: noted(put, places.signedIn) };
    };
  },
});

const { server } = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'unused' });
const asker = { store: server.store, user: users(server.store).by('username', 'admin@demo.test')[0] };

server.openAddresses.forEach(({ method, path, fields }, index) =>
  print(`${method} ${path} (without sign-in)`, asField(fields), places.open[index], 3),
);
server.endpoints.forEach(({ method, path, endpoint: { access, fields } }, index) =>
  print(`${method} ${path} (${[access].flat().join(' or ')})`, fields, places.signedIn[index], -1),
);
await server.close();

function print(request, fields, place, handlerAt) {
  const sent = fields && exampleOf(fields.parts);
  const answer = answerOf(place, handlerAt);
  console.log(request + (sent && sent !== '{}' ? `\n  fields: ${sent}` : '') + (answer && `\n  answer: ${answer}`));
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
