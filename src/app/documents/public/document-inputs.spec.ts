/*
 * Tests `DocumentInputs` on real elements: how placeholders turn into fields, what `check` reports
 * and when `isBegun` changes. The tests build their documents with `shown`, which keeps the order
 * that the class needs: replace the placeholders, sanitize, then place the fields.
 */
import { safeFragment } from '../../shared/html/safe-html';
import { DocumentInputs } from './document-inputs';

function shown(html: string) {
  const inputs = new DocumentInputs(html);
  const content = safeFragment(inputs.html);
  inputs.placeIn(content);
  // The text of the styles would otherwise be part of `textContent`.
  content.querySelector('style')!.remove();
  const boxes = [...content.querySelectorAll<HTMLInputElement>('input, textarea')];
  // Sets properties without firing an input event, so marks from an earlier `check` stay until the
  // next one.
  const fill = (name: string, entry: Partial<HTMLInputElement>) =>
    Object.assign(content.querySelector(`[name="${name}"]`)!, entry);
  return { inputs, content, boxes, fill };
}

// A placeholder needs at least three bars: "[input|text|x]" has two and stays text. An unlisted
// type such as "image" becomes a text field.
test.each([
  ['[see annex] Name: [input|text|n|Name]', '[see annex] Name: ', ['text n Name']],
  ['[input|text|x]', '[input|text|x]', []],
  ['[input|checkbox|agree|I agree|optional|redacted]', 'I agree', ['checkbox agree I agree']],
  ['[input|image|caf&eacute;|<b>Tom &amp; &quot;Jo&quot;</b>]', '', ['text café Tom & "Jo"']],
  ['<a title="[input|text|a|b]">link</a>', 'link', []],
])('shows "%s" as the text "%s" with the fields %j', (html, text, expected) => {
  const { content, boxes } = shown(html);
  expect([content.textContent, boxes.map(({ type, name, placeholder }) => `${type} ${name} ${placeholder}`)]).toEqual([
    text,
    expected,
  ]);
});

test('lists missing required fields, and validates a card number only if it is filled in', async () => {
  const { inputs, fill } = shown(
    '[input|checkbox|a|Agree|required] [input|textarea|b|Why|required] [input|creditcard|c|Card]',
  );
  expect(inputs.check()).toEqual(['Please check the required fields: Agree, Why']);
  expect((await inputs.values()).map(({ value }) => value)).toEqual(['[ ]', '', '']);

  fill('a', { checked: true });
  fill('b', { value: 'Work' });
  // The Luhn sum is 31 here, which is not a multiple of 10. The number below gives 60, and its
  // hyphens are ignored.
  fill('c', { value: '4111 1111 1111 1112' });
  expect(inputs.check()).toEqual(['Invalid credit card number. ']);
  fill('c', { value: '5555-5555-5555-4444' });
  expect(inputs.check()).toEqual([]);
});

// A color field starts at #000000 and a slider at 50, so a value alone doesn't show that the user
// has begun.
test.each([
  ['text', 'Ada'],
  ['color', '#336699'],
  ['range', '70'],
])('a field of the type "%s" counts as started only when the user has entered something', (type, entry) => {
  const { inputs, fill } = shown(`[input|${type}|a|A]`);
  expect(inputs.isBegun()).toBe(false);
  fill('a', { value: entry });
  expect(inputs.isBegun()).toBe(true);
});
