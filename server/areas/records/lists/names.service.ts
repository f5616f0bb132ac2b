import { fold } from '../../../../src/app/core/fold.model.ts';
import type { Contact } from '../records.service.ts';

interface Names {
  of: Contact;
  /** First, middle and last name, for searching. */
  whole: string;
  /** What sorting by either name compares. */
  lastName: string;
  firstName: string;
  /** The figures of the phone numbers. */
  phones: string;
}

/** By contact id. Folding costs more than comparing; a changed contact is a new record, which the next look finds out. */
const folded: Names[] = [];

/** The names of a contact without accents and capitals, as searching and sorting want them. */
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

/** Every typed word has to stand in the name, in any order; without a word there is no test. */
export function nameTest(typed: string | null): ((contact: Contact) => boolean) | undefined {
  const words = wordsOf(typed);
  if (!words.length) return undefined;
  return (contact) => {
    const { whole } = foldedNames(contact);
    return words.every((word) => whole.includes(word));
  };
}

const figuresOf = (phone: string | null | undefined): string => (phone ?? '').replace(/\D/g, '');

/** Four figures or more may be a part of a phone number, however either is written; fewer are a room's. */
export function phoneTest(typed: string | null): ((contact: Contact) => boolean) | undefined {
  const figures = figuresOf(typed);
  if (figures.length < 4 || !/^[\d\s()+./-]+$/.test(typed!)) return undefined;
  return (contact) => foldedNames(contact).phones.includes(figures);
}

/** Finds a person by name or phone number. */
export function personTest(typed: string | null): ((contact: Contact) => boolean) | undefined {
  const [named, called] = [nameTest(typed), phoneTest(typed)];
  return named && called ? (contact) => named(contact) || called(contact) : named;
}

export const compare = <T extends string | number>(one: T, other: T): number =>
  one < other ? -1 : one > other ? 1 : 0;
