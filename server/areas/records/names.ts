import type { Contact } from './records.service.ts';

interface Names {
  first: string;
  last: string;
  whole: string;
}

/** Folding a name costs more than comparing it, and a stored contact never changes: a changed one is a new record. */
const folded = new WeakMap<Contact, Names>();

export const fold = (text: string | null | undefined): string =>
  (text ?? '').normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** The names of a contact without accents and capitals, as searching and sorting want them. */
export function foldedNames(contact: Contact): Names {
  let names = folded.get(contact);
  if (!names) {
    const first = fold(contact.firstName);
    const last = fold(contact.lastName);
    names = { first, last, whole: [first, fold(contact.middleName), last].filter(Boolean).join(' ') };
    folded.set(contact, names);
  }
  return names;
}

/** Every typed word has to stand in the name, in any order; without a word there is no test. */
export function nameTest(typed: string | undefined): ((contact: Contact) => boolean) | undefined {
  const words = fold(typed).split(/[\s,]+/).filter(Boolean);
  if (!words.length) return undefined;
  return (contact) => {
    const { whole } = foldedNames(contact);
    return words.every((word) => whole.includes(word));
  };
}

export type NameOrder = 'lastName' | 'firstName';

export function compareNames(one: Contact, other: Contact, by: NameOrder = 'lastName'): number {
  const [a, b] = [foldedNames(one), foldedNames(other)];
  return by === 'lastName' ? compare(a.last, b.last) || compare(a.first, b.first) : compare(a.first, b.first) || compare(a.last, b.last);
}

export const compare = <T extends string | number>(one: T, other: T): number => (one < other ? -1 : one > other ? 1 : 0);
