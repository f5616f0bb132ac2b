// Application servers differ: an empty list may be sent as `[]` or null or may be missing, and an id as 7 or "7". Here, all
// replies and events are converted to the forms that the console's types declare. Ids are recognised by their names. Lists are
// declared in `main-layout/reply-lists.ts`, and other numbers in `reply-numbers.ts`.

import { setVersion } from './version.model';

const numbers = new Set(['active']);
const lists = new Map<string, string[]>();
const ownNumbers = new Map<string, string[]>();

/**
 * Members that are numbers or flags, with spaces between them: wherever they stand, or where the name alone doesn't tell, in
 * the records of one sign, like the lists below.
 */
export function expectNumbers(names: string, sign?: string): void {
  if (sign) ownNumbers.set(sign, names.split(' '));
  else for (const name of names.split(' ')) numbers.add(name);
}

/**
 * The lists of a record, with spaces between them, by a member that all records of this kind have and no others. A record
 * without such a member goes by a slash and the name under which it stands, that of a member, a request or an event:
 * "/filter", or "/filters[]" in a list.
 */
export function expectLists(of: Record<string, string>): void {
  for (const sign in of) lists.set(sign, [...(lists.get(sign) ?? []), ...of[sign]!.split(' ')]);
}

/** The declared lists and numbers of a record. */
function membersOf(record: object, name: string): [lists: string[], numbers: string[]] {
  let [found, own] = [lists.get(`/${name}`) ?? [], ownNumbers.get(`/${name}`) ?? []];
  for (const sign in record) {
    if (lists.has(sign)) found = [...found, ...lists.get(sign)!];
    if (ownNumbers.has(sign)) own = [...own, ...ownNumbers.get(sign)!];
  }
  return [found, own];
}

/** Texts such as "007" and "1e5" aren't numbers. */
const isWrittenNumber = /^-?(0|[1-9]\d{0,14})(\.\d+)?$/;

/** Ids are numbers, except these two members, which hold texts. */
const isNumber = (name: string) => numbers.has(name) || /(?<!property|emailFrom)id$/i.test(name);

/**
 * The same value, changed in place: a report may hold a hundred thousand rows. `name` is the one under which it stands, `asOf`
 * the server's count of changes when it was read.
 */
export function settled(
  value: unknown,
  name: string,
  asOf?: unknown,
  expected?: ReturnType<typeof membersOf>,
): unknown {
  if (typeof value === 'boolean') return numbers.has(name) ? Number(value) : value;
  if (typeof value === 'string') return isWrittenNumber.test(value) && isNumber(name) ? Number(value) : value;
  if (typeof value !== 'object' || !value) return value;
  if (typeof asOf === 'number') setVersion(value, asOf);
  if (Array.isArray(value)) {
    const one = name.replace(/s$/, '');
    const alike = membersOf(Object(value[0]) as object, `${name}[]`);
    for (let place = 0; place < value.length; place++) value[place] = settled(value[place], one, asOf, alike);
    return value;
  }
  const record = value as Record<string, unknown>;
  for (const member in record) {
    const sent = record[member];
    // What a reply wraps stands under the name of its request.
    const held = settled(sent, member === 'data' ? name : member, asOf);
    if (held !== sent) record[member] = held;
  }
  const [ownLists, own] = expected ?? membersOf(record, name);
  for (const list of ownLists) record[list] ??= [];
  for (const member of own) if (isWrittenNumber.test(String(record[member]))) record[member] = Number(record[member]);
  return record;
}

/** The answer to a request: `success` if there is one, else `data`, else the reply itself. */
export function answerOf(reply: unknown, path: string): unknown {
  const operation = /([a-z]\w*)[/\d]*(\?|$)/i.exec(path)?.[1] ?? '';
  const { success, data, asOf } = Object(reply) as { success?: unknown; data?: unknown; asOf?: unknown };
  // The server's count of changes (`version.model.ts`) is no answer.
  const isNothing =
    data === null ||
    (typeof reply === 'object' && Object.keys(Object(reply) as object).every((name) => name === 'asOf'));
  // Nothing at all is an empty list, unless the request is known to be answered with a record.
  const nothing = lists.has(`/${operation}`) ? {} : [];
  return settled(success || data || (isNothing ? nothing : reply || {}), operation, asOf);
}
