import { IANAZone } from 'luxon';

import { isOn } from '../../src/app/core/stored-values.model.ts';
import { withoutHandlers } from './html.ts';
import type { Asker, Owned, OwnedRecord } from './owned.ts';
import { Refusal } from './refusal.ts';
import type { Store } from './store.ts';

/**
 * The fields of a request: a validation schema. Each line gives a field's type and limits, and with `titled` also its name in
 * the change history. Members that aren't declared are dropped, so the result can be stored as it is.
 *
 *     const form = {
 *       companyname: field.text(200).titled('Company Name'),
 *       parentCompanyId: field.idOf(ownCompanies).optional().titled('Parent Company'),
 *     };
 */
export type Fields = Record<string, Field<unknown>>;

/**
 * For fields that read one of the console's records, filters or forms: with
 * `const form = { … } satisfies FieldsOf<CompanyRecord, 'companyId'>`, the compiler finds a member that is missing here and would
 * be lost without an error. `NotRead` are members that aren't read, or that have another name here.
 */
export type FieldsOf<T, NotRead extends keyof T = never> = Record<Exclude<keyof T, NotRead>, Field<unknown>> & Fields;

/** The type of the validated values: `Sent<typeof form>`. */
export type Sent<F> = F extends Field<infer T> ? T : { -readonly [K in keyof F]: Sent<F[K]> };

interface Parts<T> {
  read(sent: unknown, name: string, asker: Asker): T;
  /** A valid value. The test of all endpoints sends it, and then breaks one field after the other. */
  example(asker: Asker): unknown;
  words?(value: never, store: Store): string | null | undefined;
  title?: string;
  sentAs?: string;
  isDay?: boolean;
  /** Forms send 0 for "none chosen". */
  isId?: boolean;
}

/** A field is required, unless it is `optional()`, has a default value (`or()`) or is read `ifSent()`. */
export class Field<T> {
  readonly parts: Parts<T>;

  constructor(parts: Parts<T>) {
    this.parts = parts;
  }

  /** Gives null when the field is missing or empty. */
  optional(): Field<T | null> {
    return this.or(null);
  }

  or<const D = T>(fallback: D): Field<T | D> {
    const { read, isId } = this.parts;
    const isNone = (sent: unknown) => isEmpty(sent) || (isId && (sent === 0 || sent === '0'));
    return this.#reading((sent, name, asker) => (isNone(sent) ? fallback : read(sent, name, asker)));
  }

  /** A missing field is left out of the result, so that an update keeps the stored value. */
  ifSent(): Field<T | undefined> {
    return this.#reading((sent, name, asker) => (sent === undefined ? undefined : this.parts.read(sent, name, asker)));
  }

  /** Adds a test. A value that fails is refused with `"name" must be <what>`. */
  must(what: string, test: (value: T, asker: Asker) => unknown): Field<T> {
    return this.#reading((sent, name, asker) => {
      const value = this.parts.read(sent, name, asker);
      return test(value, asker) ? value : refuse(name, `must be ${what}`);
    });
  }

  /** Converts the validated value. `turn` may throw a `Refusal`. */
  map<R>(turn: (value: T, asker: Asker) => R): Field<R> {
    return this.#reading((sent, name, asker) => turn(this.parts.read(sent, name, asker), asker));
  }

  /** The field's name in requests, if it differs from the name in the schema. */
  sentAs(sentAs: string): Field<T> {
    return new Field({ ...this.parts, sentAs });
  }

  /** The field's name in error messages and in the change history. `words` gives the text for a value there. */
  titled(title: string, words?: (value: NonNullable<T>, store: Store) => string | null | undefined): Field<T> {
    return new Field({ ...this.parts, title, words: words ?? this.parts.words });
  }

  /** Sets `example`, for a field whose `must` or `map` refuses the usual one. */
  like(example: unknown): Field<T> {
    return new Field({ ...this.parts, example: () => example });
  }

  /** The text for a stored value in the change history. */
  inWords(value: unknown, store: Store): string | null {
    if (value === undefined || value === null) return null;
    return this.parts.words ? (this.parts.words(value as never, store) ?? null) : String(value);
  }

  #reading<R>(read: Parts<R>['read']): Field<R> {
    return new Field({ ...this.parts, read });
  }
}

/** The types of fields. They accept what clients really send: numbers also as text, switches as 1, "1" or true. */
export const field = {
  /** Text without leading and trailing spaces. */
  text: (longest = 1000) => field.exactText(longest).map((text) => text.trim()),

  exactText: (longest = 1000) =>
    required({ example: () => 'a' }, (sent, name) => {
      if (typeof sent !== 'string' && typeof sent !== 'number') refuse(name, 'must be text');
      const text = String(sent);
      return text.length > longest ? refuse(name, `is longer than ${longest} characters`) : text;
    }),

  /** HTML that pages show. */
  html: (longest: number) => field.exactText(longest).map(withoutHandlers),

  email: () =>
    field
      .text(320)
      .must('an e-mail address', (address) => /^[^@]+@[^@]+\.[^@.]{2,}$/.test(address))
      .like('a@example.test'),

  number: (least = -Infinity, most = Infinity) =>
    required({ example: () => Math.min(Math.max(1, least), most) }, (sent, name) => {
      const number = toNumber(sent, name);
      if (number < least) refuse(name, `must be ${least} or more`);
      return number > most ? refuse(name, `must be ${most} or less`) : number;
    }),

  wholeNumber: (least = 0, most = Infinity) => field.number(least, most).must('a whole number', Number.isSafeInteger),

  /** An id that is only compared. For the id of a record, use `record` or `idOf`, which check the user's access. */
  id: () => new Field({ ...field.wholeNumber().parts, isId: true }),

  /** A switch. A missing one is off. */
  flag: () =>
    new Field<0 | 1>({
      read: (sent, name) => (typeof sent === 'object' && sent ? refuse(name, 'must be on or off') : isOn(sent) ? 1 : 0),
      example: () => 1,
      words: (on) => (on ? 'Yes' : 'No'),
    }),

  /** "YYYY-MM-DD". A time behind it is ignored, so that a picked day stays the same in every time zone. */
  day: () =>
    required({ example: () => '2030-01-15', isDay: true }, (sent, name) => {
      const day = typeof sent === 'string' ? sent.slice(0, 10) : '';
      const isDay = new Date(`${day}T00:00:00Z`).toJSON()?.slice(0, 10) === day;
      return isDay ? reckonable(day, name) : refuse(name, 'must be a date');
    }),

  /** A point in time, as ISO text in UTC. */
  moment: () =>
    required({ example: () => '2030-01-15T12:00:00Z' }, (sent, name) => {
      const moment = typeof sent === 'string' && sent.length < 80 ? new Date(sent).toJSON() : null;
      return moment ? reckonable(moment, name) : refuse(name, 'must be a date and time');
    }),

  /** "HH:mm". Seconds are dropped. */
  timeOfDay: () =>
    field
      .text(8)
      .must('a time of day', (time) => /^([01]\d|2[0-3])(:[0-5]\d){1,2}$/.test(time))
      .map((time) => time.slice(0, 5))
      .like('09:30'),

  /** An IANA time zone such as "Europe/Berlin". */
  timeZone: () => field.text(60).must('a time zone', IANAZone.isValidZone).like('Pacific/Auckland'),

  /** A CSS colour. */
  color: () =>
    field
      .text(40)
      .must('a color', (text) => /^(#[\da-f]{3,8}|[a-z]+(\([\d\s.,%/]+\))?)$/i.test(text))
      .like('#2563ae'),

  oneOf: <const V extends string | number>(values: readonly V[]) =>
    required({ example: () => values[0], isId: !values.includes(0 as V) }, (sent, name) => {
      const text = typeof sent === 'object' ? undefined : String(sent);
      return values.find((value) => String(value) === text) ?? refuse(name, 'must be one of its choices');
    }),

  /** The id of an entry of a fixed list: `field.choice(countries, 'countryId', 'countryName')`. */
  choice: <E extends Record<K, string | number>, K extends keyof E>(entries: readonly E[], id: K, name: keyof E) =>
    new Field<E[K]>({
      ...field.oneOf(entries.map((entry) => entry[id])).parts,
      words: (value) => entries.find((entry) => entry[id] === value)?.[name] as string | undefined,
    }),

  /** Reads an id and gives the record. If the caller has no access to it, the answer is 404. */
  record: <T extends OwnedRecord>(kind: Owned<T>) =>
    required({ example: (asker) => kind.list(asker)[0]?.id, isId: true }, (sent, name, asker) =>
      kind.get(asker, toNumber(sent, name)),
    ),

  /** The id of one of the caller's records, to be stored in another. */
  idOf: <T extends OwnedRecord>(kind: Owned<T>) =>
    required(
      { example: (asker) => kind.list(asker).at(-1)?.id, words: (id, store) => kind.nameOf(store, id), isId: true },
      (sent, name, asker) =>
        kind.find(asker, toNumber(sent, name))?.id ?? refuse(name, 'names something that does not exist'),
    ),

  /**
   * An array. It is empty when the field is missing. A single value and a text such as "1,2" or "[1,2]" are accepted too.
   * Duplicate ids are removed.
   */
  list: <F extends Field<unknown> | Fields>(of: F, longest = 10_000) => {
    const entry = asField(of);
    return new Field<Sent<F>[]>({
      read(sent, name, asker) {
        const entries = toList(sent, name);
        if (entries.length > longest) refuse(name, `has more than ${longest} entries`);
        const values = entries.map((value) => entry.parts.read(value, name, asker));
        return entry.parts.isId ? [...new Set(values)] : values;
      },
      example: (asker) => [entry.parts.example(asker)],
      words: (values: unknown[], store) => values.flatMap((value) => entry.inWords(value, store) ?? []).join(', '),
    });
  },

  /** A nested record with these fields. */
  group: <F extends Fields>(fields: F): Field<Sent<F>> =>
    required(
      {
        example: (asker) =>
          Object.fromEntries(
            Object.entries(fields).map(([key, { parts }]) => [parts.sentAs ?? key, parts.example(asker)]),
          ),
      },
      (sent, name, asker) => {
        if (typeof sent !== 'object' || Array.isArray(sent)) refuse(name, 'must be a record');
        const values: Record<string, unknown> = {};
        for (const [key, { parts }] of Object.entries(fields)) {
          const member = parts.sentAs ?? key;
          const value = parts.read((sent as Record<string, unknown>)[member], parts.title ?? member, asker);
          if (value !== undefined) values[key] = value;
        }
        return values as Sent<F>;
      },
    ),

  /** A record with any keys, whose values have the same type. */
  byName: <T>(of: Field<T>) =>
    required({ example: (asker) => ({ a: of.parts.example(asker) }) }, (sent, name, asker): Record<string, T> => {
      if (typeof sent !== 'object' || Array.isArray(sent)) refuse(name, 'must be a record');
      return Object.fromEntries(Object.entries(sent).map(([key, value]) => [key, of.parts.read(value, key, asker)]));
    }),

  /** A record that is stored and returned unchanged, such as a saved filter. */
  keptAsSent: () => field.byName(field.unread()).must('shorter', (sent) => JSON.stringify(sent).length < 200_000),

  /** Any value, not validated. It is for a value whose type depends on another field: validate it later with `read`. */
  unread: () => new Field<unknown>({ read: (sent) => sent, example: () => 'a' }),
};

/** The same fields, each read `ifSent()`. */
export function partial<F extends Fields>(fields: F) {
  const entries = Object.entries(fields).map(([name, member]) => [name, member.ifSent()]);
  return Object.fromEntries(entries) as { [K in keyof F]: Field<Sent<F[K]> | undefined> };
}

/** Validates values that an endpoint can't declare: the fields of an upload, or a part that depends on another field. */
export function read<F extends Field<unknown> | Fields>(
  asker: Asker,
  fields: F,
  sent: unknown,
  name = 'request',
): Sent<F> {
  return asField(fields).parts.read(sent, name, asker);
}

/** The same without a signed-in user, for fields that don't refer to records. */
export function readPlain<F extends Field<unknown> | Fields>(fields: F, sent: unknown, name = 'request'): Sent<F> {
  return read(undefined as never, fields, sent, name);
}

export function asField<F extends Field<unknown> | Fields>(fields: F): Field<Sent<F>> {
  return (fields instanceof Field ? fields : field.group(fields)) as Field<Sent<F>>;
}

function required<T>(
  parts: Omit<Parts<T>, 'read'>,
  read: (sent: NonNullable<unknown>, name: string, asker: Asker) => T,
): Field<T> {
  return new Field({
    ...parts,
    read: (sent, name, asker) => (isEmpty(sent) ? refuse(name, 'is missing') : read(sent!, name, asker)),
  });
}

const isEmpty = (sent: unknown) => sent === undefined || sent === null || (typeof sent === 'string' && !sent.trim());

function toNumber(sent: unknown, name: string): number {
  const number = typeof sent === 'string' ? Number(sent) : sent;
  return typeof number === 'number' && Number.isFinite(number) ? number : refuse(name, 'must be a number');
}

function toList(sent: unknown, name: string): unknown[] {
  if (isEmpty(sent) || sent === '[]') return [];
  if (Array.isArray(sent)) return sent;
  if (typeof sent === 'number') return [sent];
  return typeof sent === 'string' ? sent.replace(/^\[|\]$/g, '').split(',') : refuse(name, 'must be a list');
}

/** Dates are compared as texts, which needs years of four digits, also after some years have been added. */
const reckonable = (date: string, name: string): string =>
  date >= '0' && date < '9000' ? date : refuse(name, 'must be before the year 9000');

function refuse(name: string, fault: string): never {
  throw new Refusal(400, `"${name}" ${fault}`);
}
