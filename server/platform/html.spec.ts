/*
 * Compares the output of `withoutHandlers` and `htmlAsText` with exact strings, then gives both
 * long rows of broken markup and limits the processor time they may use. Both depend on their
 * argument alone, so the cases can run in any order.
 */
import { expect, test } from 'vitest';

import { htmlAsText, withoutHandlers } from './html.ts';

// A `>` inside quotes doesn't end a tag, and a handler may follow a closing quote without a blank.
// The last case never closes its quote, so no tag is matched and the text stays as it is.
test.each([
  ['<p onclick="a(\'>\')" class=x>Hi</p>', '<p  class=x>Hi</p>'],
  ['<img src="a.png"onerror=b() ONLOAD = \'c()\'>', '<img src="a.png" >'],
  [
    '<a title="on top=1" data-on=x href="/?on=1">on = off</a>',
    '<a title="on top=1" data-on=x href="/?on=1">on = off</a>',
  ],
  ['1 < 2 and <b onclick="', '1 < 2 and <b onclick="'],
])('%s keeps all but its event handlers', (html, shown) => expect(withoutHandlers(html)).toBe(shown));

const map = '<a title="x" href="https://a.test/?x=1&amp;y=2">';
const address = 'https://a.test/?x=1&y=2';

// In the table case the link's words end with two blanks and a line break, and the address is put
// before these.
test.each([
  [
    `${map}Map</a> <a href="https://b.test">https://b.test</a> <a id="c">here</a>`,
    `Map (${address}) https://b.test here`,
  ],
  [`Our ${map}<b>town <i>map</i></b></a>.`, `Our town map (${address}).`],
  [`${map}<img src="m.png" alt="Map"></a>, ${map}<img src="m.png"></a>`, `Map (${address}), ${address}`],
  [`<ul><li>${map}<b>Map</b></a></li><li>Bus</li></ul>`, `Map (${address})\nBus`],
  [`${map}<table><tr><td>Map</td></tr></table></a>Bus`, `Map (${address})  \nBus`],
  ["<a href='mailto:a@b.test'>a@b.test</a> <a href=tel:+15>Call</a>", 'a@b.test Call (+15)'],
  ['<style>p > b {}</style><!--[if mso]><p>1 < 2</p><![endif]-->', '1 < 2'],
])('a mail as text has the addresses of its links: %s', (html, text) => expect(htmlAsText(html)).toBe(text));

test.each(['<a ', '<a "', '<a on', '<a \'<b "', '<a ' + 'on ='.repeat(9), ''])(
  'a long row of %s is read at once',
  (piece) => {
    // Not by the clock: a busy machine lets it wait.
    const started = process.cpuUsage();
    withoutHandlers(piece.repeat(300_000));
    withoutHandlers(`<a ${' '.repeat(1_000_000)}${piece.repeat(100_000)}>`);
    htmlAsText(`<a ${`${piece} href="x"`.repeat(100_000)}>`);
    for (const start of ['<a href="x"><b>', "<img alt='", '<style>']) htmlAsText((start + piece).repeat(30_000));
    // In microseconds, so two seconds for all six calls together.
    expect(process.cpuUsage(started).user).toBeLessThan(2_000_000);
  },
);
