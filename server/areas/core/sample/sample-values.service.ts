/**
 * Random numbers that are the same at every start. An additional call changes all later numbers, so use a new generator for a
 * new field.
 */
export function randomNumbers(seed: number) {
  // The three methods below share this state through the closure, and each call of one moves it on
  // by one step. The values therefore depend on the order of the calls as well as on the seed.
  let state = seed;
  const next = () => {
    // `| 0` wraps the sum to a signed 32-bit integer, so the state can't grow out of the range
    // that the bit operations work on.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  // A draw is at least 0 and less than 1. A draw of 0.99 makes `between(1, 3)` return 1 +
  // floor(2.97) = 3, so both ends can occur. `chance(0)` is never true and `chance(100)` is always
  // true.
  return {
    /** A whole number from `least` to `most`. */
    between: (least: number, most: number) => least + Math.floor(next() * (most - least + 1)),
    // The list must not be empty: the index would then be 0 and the result undefined, which the
    // `!` hides from the type check.
    pick: <T>(list: readonly T[]): T => list[Math.floor(next() * list.length)]!,
    /** True with this probability, in percent. */
    chance: (percent: number) => next() * 100 < percent,
  };
}

/**
 * Derived from the function, so a new method there is part of the type at once.
 */
export type RandomNumbers = ReturnType<typeof randomNumbers>;

/**
 * Split at any white space, line breaks included, so a name with a space would become two. Another
 * number of names changes what `pick` returns for the same seed.
 */
export const firstNames =
  `Amara Aisha Anders Anne-Marie Beatriz Bruno Camille Carlos Chiara Clara Daniel Dariusz Elena Elias Emma Ethan
Fatima Felix Freya Gabriel Grace Greta Hannah Henrik Ines Isaac Ivana Jakob Jamila Joana Jonas Julia Kaito Karim Katarina Lars Leila Leo
Lucia Magnus Malik Maria Mateo Maya Mei Mikael Mira Nadia Naomi Nikolai Nina Noah Olga Omar Oscar Paula Petra Priya Quentin Rafael Ravi
Rosa Ruben Sadia Samuel Sara Simone Sofia Stefan Tara Theo Tomas Uma Valeria Victor Wei Yara Yusuf Zoe`.split(/\s+/);

export const lastNames =
  `Abernathy Alvarez Andersson Bakker Banerjee Bell Bergstrom Bianchi Carvalho Chen Costa Dahl Delacroix Diaz Dubois
Eriksen Esposito Farah Ferreira Fischer Fontaine Garcia Goldberg Greco Gupta Haddad Hansen Hernandez Hoffmann Ibrahim Ivanova Jansen Jensen
Johansson Kaur Keller Kim Kowalski Kruger Lambert Larsen Lehmann Lopez MacDonald Marino Meyer Moreau Moretti Murphy Nakamura Nguyen Nielsen
Novak O'Brien Okafor Oliveira Osei Park Patel Pereira Petrov Popescu Ramirez Richter Rossi Sato Schmidt Silva Singh Sorensen Tanaka Thompson
Torres Ueda Vasquez Vogel Wagner Walker Weber Williams Yilmaz Zhang Zimmermann`.split(/\s+/);

/**
 * Each row has the order city, region code, postal code, country. `as const` keeps the rows as
 * tuples, so that a position has an exact type.
 */
export const cities = [
  ['Boston', 'MA', '02110', 'United States'],
  ['Chicago', 'IL', '60601', 'United States'],
  ['Seattle', 'WA', '98101', 'United States'],
  ['Toronto', 'ON', 'M5H 2N2', 'Canada'],
  ['London', '', 'EC1A 1BB', 'United Kingdom'],
  ['Lisbon', '', '1100-148', 'Portugal'],
  ['Munich', '', '80331', 'Germany'],
  ['Copenhagen', '', '1050', 'Denmark'],
  ['Milan', '', '20121', 'Italy'],
  ['Osaka', '', '530-0001', 'Japan'],
] as const;

/**
 * Counted in UTC, where each day has this length. Two days after 2024-02-28T00:00Z give
 * "2024-03-01", whatever the time zone of the server.
 */
const dayLength = 86_400_000;

/** The date that is this number of days after `start`, as "YYYY-MM-DD". */
export const dayAfter = (start: Date, days: number): string =>
  new Date(start.getTime() + days * dayLength).toISOString().slice(0, 10);
