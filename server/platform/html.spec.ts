import { expect, test } from 'vitest';

import { htmlAsText, withoutHandlers } from './html.ts';

test.each([
  ['<p onclick="a(\'>\')" class=x>Hi</p>', '<p  class=x>Hi</p>'],
  ['<img src="a.png"onerror=b() ONLOAD = \'c()\'>', '<img src="a.png" >'],
  [
    '<a title="on top=1" data-on=x href="/?on=1">on = off</a>',
    '<a title="on top=1" data-on=x href="/?on=1">on = off</a>',
  ],
  ['1 < 2 and <b onclick="', '1 < 2 and <b onclick="'],
])('%s keeps all but its event handlers', (html, shown) => expect(withoutHandlers(html)).toBe(shown));

test('a mail as text has the addresses of its links', () => {
  const html =
    '<a title="x" href="https://a.test">Map</a> <a href="https://b.test">https://b.test</a> <a id="c">here</a>';
  expect(htmlAsText(html)).toBe('Map (https://a.test) https://b.test here');
});

test.each(['<a ', '<a "', '<a on', '<a \'<b "', '<a ' + 'on ='.repeat(9), ''])(
  'a long row of %s is read at once',
  (piece) => {
    // Not by the clock: a busy machine lets it wait.
    const started = process.cpuUsage();
    withoutHandlers(piece.repeat(300_000));
    withoutHandlers(`<a ${' '.repeat(1_000_000)}${piece.repeat(100_000)}>`);
    htmlAsText(`<a ${`${piece} href="x"`.repeat(100_000)}>`);
    expect(process.cpuUsage(started).user).toBeLessThan(2_000_000);
  },
);
