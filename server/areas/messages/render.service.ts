import type { ContentMetadata, PlaceholderGroup } from '../../../src/app/placeholders/placeholder.model.ts';
import { type Customer, type User, users } from '../../platform/accounts.ts';
import { textAsHtml, withoutEntities } from '../../platform/html.ts';
import type { Asker } from '../../platform/owned.ts';
import { perServer } from '../../platform/per-server.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { offeredOptions } from '../options/offered.service.ts';
import type { Option } from '../options/options.service.ts';
import { contactOf, contacts, isStay, type Contact, type Stay } from '../records/records.service.ts';
import { realRoom, rooms, type Room } from '../rooms/rooms.service.ts';
import { fillOptionBlocks } from './option-block.ts';

/**
 * What a text is filled in for. An area adds its own member beside its tokens:
 *
 *     declare module '../messages/render.service.ts' { interface About { invoice?: Invoice } }
 */
export interface About {
  customer: Customer;
  /** Who sends. A token that names a record by its id must check that this user reaches it. */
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

/** Plain text, which is escaped where it goes into HTML; or both forms, ready made. */
export type Filled = string | Record<Format, string>;

/** The tokens "[name.field]" of one name. */
export interface TokenGroup {
  name: string;
  /** What the inserter lists; groups of the same title are joined. */
  offers?(asker: Asker): PlaceholderGroup[];
  conditions?(asker: Asker): PlaceholderGroup[];
  /**
   * `field` is all that follows the first dot. The empty text where the record has no value; nothing for a field that
   * isn't this group's. `state` lasts for one text, for tokens that refer to an earlier one.
   */
  fill(field: string, about: About, state: Map<string, unknown>): Filled | undefined;
  /** It uses `state`. Any other group is asked for a value once, however often the text names it. */
  refersBack?: true;
}

const groups = perServer((): TokenGroup[] => []);

/**
 * For an area's `setUp`. Several groups may share a name: the first that answers fills the token.
 * `offered-tokens.spec.ts` renders each that is offered.
 */
export function addTokens(server: Server, group: TokenGroup): void {
  groups(server).push(group);
}

export function aboutRecord(store: Store, caller: { customer: Customer; user?: User }, record: Stay | Contact): About {
  // What the server does by itself has no sender.
  const common = { customer: caller.customer, sender: caller.user?.id ? caller.user : undefined };
  if (!isStay(record)) return { ...common, contact: record, payee: record };
  const contact = contactOf(store, record);
  const payee = contacts(store).get(record.payeeId ?? 0) ?? contact;
  return { ...common, stay: record, contact, payee, room: realRoom(store, record) };
}

/** The guests' own app is another program: links to it show what a message holds, and lead nowhere. */
export const guestApp = (page: string, { customer, stay, contact }: About) =>
  `https://guests.example.test/${customer.id}/${page}/${stay ? `stay-${stay.id}` : `contact-${contact?.id ?? 0}`}`;

/** Any colleague knows the house in place of a sender who has gone. */
export const optionsOf = (store: Store, { customer, sender, ...about }: About): Option[] =>
  offeredOptions({ store, user: sender ?? users(store).by('customerId', customer.id)[0]! }, about);

const longestText = 2_000_000;
const mostTokens = 1000;

const token = /(\[url\])?\[([a-z]+)\.([^[\]]*)\]/gi;
const conditionMark = /\[(?:(if|ifnot)\|([a-z]+)\.([^[\]]*)|(else)|endif)\]/gi;

/**
 * Fills the tokens of a text. What nobody knows stays as it is, so that a misspelt token shows in the preview;
 * so do "[manual]" and the inputs of documents. "[url]" makes a link of the address that follows it.
 * A text that gets longer than `longest` is refused while it grows: one long value, named often, could take all memory.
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

/** A text is filled for its preview and again when it is sent: what a guest calls themselves must not become a token then. */
const defused = (value: string) => value.replace(/\[([a-z]+(?:[.|][^[\]]*)?)\]/gi, '($1)');

/** Keeps of each "[if|guest.email] … [else] … [endif]" the side that holds. */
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
  // A condition that is never closed hides nothing after its last mark.
  return kept + text.slice(from);
}

const isSet = (value: Filled | undefined) =>
  !['', 'No'].includes(typeof value === 'object' ? value.text : (value ?? ''));

/** All that can be inserted. */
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

/** A group from a table, `field: [title, value]`: what it offers is what it fills. */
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
