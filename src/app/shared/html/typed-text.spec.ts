/*
 * Checks both directions: `asMarkup` escapes a "<" that opens no known element, and `asTyped`
 * gives back plain text with line breaks.
 */
import { asMarkup, asTyped } from './typed-text';

// In `a<b and c > d`, `b` is an element, but `and` has no `=`, so no whole tag matches and the
// bracket is escaped.
it.each([
  ['Ann <ann@example.com>, safe <4711>', 'Ann &lt;ann@example.com>, safe &lt;4711>'],
  ['Dear <name>, fetch <B1204> & </b1204>', 'Dear &lt;name>, fetch &lt;B1204> & &lt;/b1204>'],
  ['a<b and c > d', 'a&lt;b and c > d'],
  ['Write to &lt;desk@house.example>', 'Write to &lt;desk@house.example>'],
  ['For <b>twelve</b><br>or more<br/>', 'For <b>twelve</b><br>or more<br/>'],
  ['<p>See <a href="/x?a>b">this</a></p><!-- <x> -->', '<p>See <a href="/x?a>b">this</a></p><!-- <x> -->'],
  [null, ''],
])('%s loses no words as markup', (text, markup) => expect(asMarkup(text)).toBe(markup));

it.each([
  ['  Safe <4711>\n  R&D', '  Safe <4711>\n  R&D'],
  ['Safe &#60;4711&#62;<br>R&amp;D', 'Safe <4711>\nR&D'],
  ['<p>One</p><p>Two</p>', 'One\nTwo\n'],
])('%s is edited as it was typed', (markup, text) => expect(asTyped(markup)).toBe(text));

// The tag never closes, so the pattern must give back all 5000 attributes before it escapes the
// bracket.
it('reads a long run of spoilt attributes at once', () => {
  const text = `<a ${'x="y" '.repeat(5000)}`;
  expect(asMarkup(text)).toBe(`&lt;${text.slice(1)}`);
});
