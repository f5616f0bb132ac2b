import { fold } from '../../../src/app/core/fold.model.ts';
import type { Contact } from './records.service.ts';

interface Names {
  of: Contact;
  /** First, middle and last name, for searching. */
  whole: string;
  /** "Last first" and "first last", as sort keys. */
  lastName: string;
  firstName: string;
  /** The digits of all phone numbers. */
  phones: string;
}

/** A cache of the folded names by contact id, because folding is slow. An entry is stale when the contact is another object. */
const folded: Names[] = [];

/** A contact's names in lower case and without accents, for searching and sorting. */
export function foldedNames(contact: Contact): Names {
  const known = folded[contact.id];
  if (known?.of === contact) return known;
  const [first, middle, last] = [contact.firstName, contact.middleName, contact.lastName].map(fold) as [
    string,
    string,
    string,
  ];
  // Joined rather than concatenated: the engine compares such strings ten times faster.
  return (folded[contact.id] = {
    of: contact,
    whole: [first, middle, last].filter(Boolean).join(' '),
    lastName: [last, first].join('\t'),
    firstName: [first, last].join('\t'),
    phones: [contact.MobilePhone, contact.mobilePhone2, contact.mobilePhone3].map(figuresOf).join(' '),
  });
}

export const wordsOf = (typed: string | null): string[] =>
  fold(typed)
    .split(/[\s,]+/)
    .filter(Boolean)
    .slice(0, 20);

/** Finds contacts whose name contains every typed word, in any order. Undefined if nothing was typed. */
export function nameTest(typed: string | null): ((contact: Contact) => boolean) | undefined {
  const words = wordsOf(typed);
  if (!words.length) return undefined;
  return (contact) => {
    const { whole } = foldedNames(contact);
    return words.every((word) => whole.includes(word));
  };
}

const figuresOf = (phone: string | null | undefined): string => (phone ?? '').replace(/\D/g, '');

/** Finds contacts by a part of a phone number, however it is written. Needs four digits: shorter numbers are rooms. */
export function phoneTest(typed: string | null | undefined): ((contact: Contact) => boolean) | undefined {
  const figures = figuresOf(typed);
  if (figures.length < 4 || !/^[\d\s()+./-]+$/.test(typed!)) return undefined;
  return (contact) => foldedNames(contact).phones.includes(figures);
}

/**
 * Finds contacts by the e-mail addresses in a text, such as "Ann Lee <ann@example.com>". The last one may still be unfinished,
 * because lists are searched while the user types. Undefined if there is no address: in other texts, "com" would find everybody.
 */
export function addressTest(typed: string | null | undefined): ((contact: Contact) => boolean) | undefined {
  const addresses = typed?.toLowerCase().match(/[^\s<>(),;:"]+@[^\s<>(),;:"]*(?<!\.)/g);
  return addresses ? ({ email }) => addresses.some((address) => email?.toLowerCase().startsWith(address)) : undefined;
}

/** Finds a person by e-mail address, or else by name or phone number. */
export function personTest(typed: string | null): ((contact: Contact) => boolean) | undefined {
  const addressed = addressTest(typed);
  if (addressed) return addressed;
  const [named, called] = [nameTest(typed), phoneTest(typed)];
  return named && called ? (contact) => named(contact) || called(contact) : named;
}

export const compare = <T extends string | number>(a: T, b: T): number => (a < b ? -1 : a > b ? 1 : 0);
