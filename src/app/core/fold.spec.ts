/*
 * Pins that case, accents, curly quotes, numbers and undefined fold to plain text.
 */
import { fold } from './fold.model';

it.each([
  ['José MÜLLER', 'jose muller'],
  ['O’Brien', "o'brien"],
  ['Søren Wałęsa', 'soren walesa'],
  ['Strauß', 'strauss'],
  [104, '104'],
  [undefined, ''],
])('compares %s as "%s"', (text, folded) => expect(fold(text)).toBe(folded));
