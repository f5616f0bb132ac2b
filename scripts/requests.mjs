// npm run requests: prints every request and event that the local server answers, as its code declares it.
import { fileURLToPath } from 'node:url';
import { getCallSites } from 'node:util';
import ts from 'typescript';

import { areas } from '../server/areas/index.ts';
import { users } from '../server/platform/accounts.ts';
import { asField } from '../server/platform/fields.ts';
import { startServer } from '../server/start.ts';
import { answersOf, callsBelow, checker, placeOf, program } from './types.mjs';

/** Where the code registers each request and event. */
const places = new Map();

/** This area is first, so it sees what all other areas register. */
areas.unshift({
  name: 'requests',
  setUp(server) {
    const noted = (register, newest = () => server.endpoints.at(-1).endpoint) =>
      function (...given) {
        const [, place] = getCallSites(2);
        register.apply(server, given);
        places.set(newest(), place);
      };
    const { checking, events } = server;
    server.open = noted(server.open, () => server.openAddresses.at(-1));
    for (const method of ['get', 'post', 'put', 'delete']) server[method] = noted(server[method]);
    server.checking = (check) => {
      const { post, put } = checking.call(server, check);
      return { post: noted(post), put: noted(put) };
    };
    events.on = noted(events.on, () => [...events.endpoints.values()].at(-1));
  },
});

const { server } = await startServer({ port: 0, dataFolder: ':memory:', samplePassword: 'unused' });
const asker = { store: server.store, user: users(server.store).by('username', 'admin@demo.test')[0] };

for (const request of server.openAddresses) {
  const { method, path, fields } = request;
  print(`${method} ${path}`, 'without sign-in', asField(fields), callAt(places.get(request)), 3);
}
const events = [...server.events.endpoints].map(([path, endpoint]) => ({ method: 'EVENT', path, endpoint }));
for (const { method, path, endpoint } of [...server.endpoints, ...events]) {
  print(`${method} ${path}`, [endpoint.access].flat().join(' or '), endpoint.fields, callAt(places.get(endpoint)), -1);
}
await server.close();

function print(name, right, fields, call, handlerAt) {
  const sent = fields && exampleOf(fields.parts);
  const answer = answerOf(call.arguments.at(handlerAt));
  console.log(
    `${name} (${right})\n  in: ${placeOf(call)}` +
      (sent && sent !== '{}' ? `\n  fields: ${sent}` : '') +
      (answer && `\n  answer: ${answer}`),
  );
}

function callAt({ scriptName, lineNumber, columnNumber }) {
  const file = program.getSourceFile(fileURLToPath(scriptName));
  const position = file.getPositionOfLineAndCharacter(lineNumber - 1, columnNumber - 1);
  return callsBelow(file).find(({ expression }) => (expression.name ?? expression).getStart() === position);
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
function answerOf(handler) {
  const types = answersOf(handler)
    .filter((type) => !(type.flags & ts.TypeFlags.Never))
    .map((type) => checker.typeToString(type, undefined, ts.TypeFormatFlags.NoTruncation));
  return [...new Set(types)].join(' | ');
}
