import type { ContentMetadata, PlaceholderGroup } from '../../../src/app/placeholders/placeholder.model.ts';
import { type Customer, type User, users } from '../../platform/accounts.ts';
import { textAsHtml, withoutEntities } from '../../platform/html.ts';
import type { Asker } from '../../platform/owned.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { offeredOptions } from '../records/offered-options.service.ts';
import type { Option } from '../records/options.service.ts';
import { contactOf, contacts, isStay, type Contact, type Stay } from '../records/records.service.ts';
import { realRoom, rooms, type Room } from '../rooms/rooms.service.ts';
import { fillOptionBlocks } from './option-block.ts';

/**
 * The records from which the placeholders of a text get their values. An area adds its own member beside its placeholders:
 *
 *     declare module '../guest-messages/render.service.ts' { interface About { invoice?: Invoice } }
 */
export interface About {
  customer: Customer;
  /** The sender. A placeholder that refers to a record by its id must check that this user may see it. */
  sender?: User;
  stay?: Stay;
  contact?: Contact;
  payee?: Contact;
  room?: Room;
  /** Inside an option block. */
  option?: Option;
  isDocument?: boolean;
}

export type Format = 'html' | 'text';

/** The value of a placeholder: plain text, which is escaped in HTML, or both forms. */
export type Filled = string | Record<Format, string>;

/** All placeholders "[name.field]" with the same name. */
export interface TokenGroup {
  name: string;
  /** The choices for the dialog that inserts placeholders. Groups with the same title are joined. */
  offers?(asker: Asker): PlaceholderGroup[];
  conditions?(asker: Asker): PlaceholderGroup[];
  /**
   * Gives the value. `field` is everything after the first dot. The result is empty if the record has no value, and undefined
   * if the field doesn't belong to this group. All placeholders of a text share its `state`, so that one can refer
   * to an earlier one.
   */
  fill(field: string, about: About, state: Map<string, unknown>): Filled | undefined;
  /** Set it if `fill` uses `state`. Otherwise, each value is read only once for a text. */
  refersBack?: true;
}

const groups = perServer((): TokenGroup[] => []);

/**
 * Registers placeholders; areas call it in their `setUp`. Several groups may share a name: the first one that gives a value is
 * used. `offered-tokens.spec.ts` tests all placeholders that are offered.
 */
export function addTokens(server: Server, group: TokenGroup): void {
  groups(server).push(group);
}

export function aboutRecord(store: Store, caller: { customer: Customer; user?: User }, record: Stay | Contact): About {
  // Automatic messages have no sender.
  const common = { customer: caller.customer, sender: caller.user?.id ? caller.user : undefined };
  if (!isStay(record)) return { ...common, contact: record, payee: record };
  const contact = contactOf(store, record);
  const payee = contacts(store).get(record.payeeId ?? 0) ?? contact;
  return { ...common, stay: record, contact, payee, room: realRoom(store, record) };
}

/** A link to the guests' app, which isn't part of this system. Such links lead nowhere. */
export const guestApp = (page: string, { customer, stay, contact }: About) =>
  `https://guests.example.test/${customer.id}/${page}/${stay ? `stay-${stay.id}` : `contact-${contact?.id ?? 0}`}`;

/** The rooms that can be offered in this message. If there is no sender, they are looked up for any user of the customer. */
export const optionsOf = (store: Store, { customer, sender, ...about }: About): Option[] =>
  offeredOptions({ store, user: sender ?? users(store).by('customerId', customer.id)[0]! }, about);

const longestText = 2_000_000;
const mostTokens = 1000;

const token = /(\[url\])?\[([a-z]+)\.([^[\]]*)\]/gi;
const conditionMark = /\[(?:(if|ifnot)\|([a-z]+)\.([^[\]]*)|(else)|endif)\]/gi;

/**
 * Replaces the placeholders of a text by their values. Unknown placeholders are kept, so that a misspelt one is visible in the
 * preview; "[manual]" and the input fields of documents are kept too. "[url]" turns the address behind it into a link. A text
 * that becomes longer than `longest` is refused, because a long value that is used many times could need all memory.
 */
export function render(
  server: Server,
  text: string | null | undefined,
  about: About,
  format: Format,
  longest = longestText,
): string {
  const { store } = server;
  const state = new Map<string, unknown>();
  let length = 0;
  const grow = (by: number) => {
    length += by;
    if (length > longest) throw new Refusal(400, 'This text is too long once its placeholders are filled in');
  };

  const fillerFor = (of: About) => {
    const known = new Map<string, Filled | undefined>();
    const valueOf = (name: string, field: string): Filled | undefined => {
      const plain = withoutEntities(field);
      const key = `${name.toLowerCase()}.${plain}`;
      if (known.has(key)) return known.get(key);
      if (known.size === mostTokens) throw new Refusal(400, `This text has more than ${mostTokens} placeholders`);
      const named = groups(server).filter((group) => group.name.toLowerCase() === name.toLowerCase());
      let value: Filled | undefined;
      for (const group of named) if ((value = group.fill(plain, of, state)) !== undefined) break;
      if (!named.some(({ refersBack }) => refersBack)) known.set(key, value);
      return value;
    };
    const written = (value: Filled, isLink: boolean) => {
      if (typeof value !== 'string') return defused(value[format]);
      if (format === 'text') return defused(value);
      const html = textAsHtml(defused(value));
      return isLink && /^https?:/.test(value) ? `<a href="${html}">${html}</a>` : html;
    };
    return (part: string) => {
      const kept = decided(part, valueOf);
      grow(kept.length);
      return kept.replace(token, (whole, url: string | undefined, name: string, field: string) => {
        const value = valueOf(name, field);
        const filled = value === undefined ? whole : written(value, Boolean(url));
        grow(filled.length - whole.length);
        return filled;
      });
    };
  };

  const withOptions = fillOptionBlocks(text ?? '', () =>
    optionsOf(store, about).map((option) =>
      fillerFor({ ...about, option, room: rooms(store).get(option.roomId ?? 0) }),
    ),
  );
  length = 0;
  return fillerFor(about)(withOptions);
}

/**
 * The placeholders of a text that `render` doesn't know, such as "[guest.fullname]". Other text in brackets isn't meant as a
 * placeholder: "[e.g. 5 pm]", "[www.example.com]".
 */
export function unknownTokens(server: Server, text: string, about: About): string[] {
  const isMeant = (name: string, field: string) =>
    groups(server).some((group) => group.name.toLowerCase() === name.toLowerCase()) || /^\w+$/.test(field);
  // Conditions name placeholders too.
  const written = text.replace(/\[(if|ifnot)\|/gi, '[').matchAll(token);
  const meant = new Set(
    [...written].flatMap(([, , name, field]) => (isMeant(name!, field!) ? `[${name}.${field}]` : [])),
  );
  return [...meant].filter((token) => render(server, token, about, 'text', Infinity) === token);
}

/** Disables placeholders inside a value. A guest could otherwise enter one as their name, and it would be replaced later. */
const defused = (value: string) => value.replace(/\[([a-z]+(?:[.|][^[\]]*)?)\]/gi, '($1)');

/** Evaluates conditions: of "[if|guest.email] … [else] … [endif]", only one side is kept. */
function decided(text: string, valueOf: (name: string, field: string) => Filled | undefined): string {
  const open: boolean[] = [];
  let [kept, from, failing] = ['', 0, 0];
  for (const mark of text.matchAll(conditionMark)) {
    const [whole, kind, name, field, otherwise] = mark;
    if (!kind && !open.length) continue;
    if (!failing) kept += text.slice(from, mark.index);
    from = mark.index + whole.length;
    const before = kind ? undefined : open.pop()!;
    if (before === false) failing--;
    if (!kind && !otherwise) continue;
    const holds = kind ? isSet(valueOf(name!, field!)) === (kind.toLowerCase() === 'if') : !before;
    open.push(holds);
    if (!holds) failing++;
  }
  // If "[endif]" is missing, the rest of the text is kept.
  return kept + text.slice(from);
}

/** An amount counts only above zero: "[if|invoice.remaining]" means that something has to be paid. */
const unset = /^(No|\$0\.00|-\$.+)?$/;
const isSet = (value: Filled | undefined) => !unset.test(typeof value === 'object' ? value.text : (value ?? ''));

/** All placeholders and conditions that can be inserted into a text. */
export function contentMetadata(server: Server, asker: Asker): ContentMetadata {
  const joined = (offered: PlaceholderGroup[]): PlaceholderGroup[] =>
    [...Map.groupBy(offered, ({ title }) => title).values()].map((same) =>
      same[0]!.values ? { ...same[0]!, values: same.flatMap(({ values }) => values ?? []) } : same[0]!,
    );
  return {
    placeholders: joined(groups(server).flatMap((group) => group.offers?.(asker) ?? [])),
    conditions: joined(groups(server).flatMap((group) => group.conditions?.(asker) ?? [])),
  };
}

/** Makes a group of placeholders from a table with entries `field: [title, value]`. */
export function tokenTable<T>(
  name: string,
  heading: Pick<PlaceholderGroup, 'title' | 'module'>,
  subject: (about: About) => T | null | undefined,
  fields: Record<string, [title: string, value: (subject: T) => string | number | null | undefined]>,
): TokenGroup {
  const entries = Object.entries(fields);
  const byName = new Map(entries.map(([field, [, value]]) => [field.toLowerCase(), value]));
  const { module } = heading;
  return {
    name,
    offers: () => [
      { ...heading, values: entries.map(([field, [title]]) => ({ title, value: `[${name}.${field}]`, module })) },
    ],
    fill(field, about) {
      const [value, record] = [byName.get(field.toLowerCase()), subject(about)];
      return value && String((record && value(record)) ?? '');
    },
  };
}
