/*
 * Makes PDFs with `pdfFromHtml` and searches their bytes with regular expressions, without drawing
 * them. `streamsOf` unpacks the compressed streams; `drawn` builds on it and gathers letters,
 * positions, pictures and pages. The tests on narrow columns and lines to sign on read the drawing
 * commands in the streams themselves, because they need each letter or each line.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';

import { pdfFromHtml } from './pdf.ts';

const logo = join(import.meta.dirname, '..', '..', 'public', 'logo.png');
const picture = (bytes: Buffer) => `<img src="data:image/png;base64,${bytes.toString('base64')}">`;

async function streamsOf(html: string) {
  // Latin-1 turns each byte into one character and back, so the packed streams survive as text
  // until they are inflated.
  const pdf = (await pdfFromHtml({ who: 'test' }, html)).toString('latin1');
  // Data packed by zlib usually starts with the byte 0x78, an `x`. Streams that start otherwise
  // are passed over.
  const streams = [...pdf.matchAll(/>>\nstream\n(x.*?)\nendstream/gs)].map(([, packed]) =>
    inflateSync(Buffer.from(packed!, 'latin1')).toString('latin1'),
  );
  return { pdf, streams };
}

/** What a PDF holds. Its fonts list the letters that are drawn with them, and no others. */
async function drawn(html: string) {
  const { pdf, streams } = await streamsOf(html);
  const codes = streams.flatMap((stream) => /beginbfrange(.*)endbfrange/s.exec(stream)?.[1]?.match(/\[.*\]/g) ?? []);
  // Four hexadecimal digits make one letter: `0051` is 81, a Q.
  const letters = codes.flatMap((list) => list.match(/\w{4}/g)!.map((code) => String.fromCharCode(parseInt(code, 16))));
  // The last two numbers before `Tm` are the place where a piece of text starts, across and up.
  // `right` is therefore the start of the rightmost piece, not its end.
  const starts = streams.flatMap((stream) => [...stream.matchAll(/ (\S+) \S+ Tm$/gm)].map(([, x]) => Number(x)));
  return {
    letters,
    right: Math.max(...starts),
    pictures: pdf.includes('/Subtype /Image'),
    pages: pdf.match(/\/Type \/Page\n/g)!.length,
  };
}

test('names keep their letters, fields their values, and pages break where they are told to', async () => {
  const {
    letters,
    right: _right,
    ...rest
  } = await drawn(`
    <style>.terms { page-break-before: always }</style>
    <p>Jiří Dvořák <input value="Ж"> <input type="checkbox" checked></p>${picture(readFileSync(logo))}
    <p class="terms">Łódź</p>`);
  // Ж stands only in the value of a field, and ☑ nowhere in the HTML: it is drawn for the ticked
  // box.
  expect(letters).toEqual(expect.arrayContaining([...'říŁźЖ☑']));
  expect(rest).toEqual({ pictures: true, pages: 2 });
});

test.each([
  ['a file as a picture', `<img src="${logo}">`],
  ['a file in a drawing', `<svg width="9" height="9"><image href="${logo}" width="9" height="9"/></svg>`],
  ['a file in an order to the library', `<p data-pdfmake='{"image":"${logo}"}'></p><p style="image:${logo}"></p>`],
  ['an address', '<img src="http://127.0.0.1:9/logo.png">'],
  ['half a picture', picture(readFileSync(logo).subarray(0, 200))],
  ['empty tables and lists', '<table></table><table><tr></tr></table><ul></ul>'],
  [
    'unknown typefaces and an id used twice',
    '<p id="a" style="font-family: Foo">a</p><p id="a" style="font: 9px Foo">b</p>',
  ],
])('a document with %s is drawn without it', async (_what, html) => {
  // The Q shows that the rest of the document is still drawn. A refusal of the whole document
  // would fail here too.
  expect(await drawn(`<p>Q</p>${html}`)).toMatchObject({ letters: expect.arrayContaining(['Q']), pictures: false });
});

/**
 * 52 characters without a blank, so there is no ordinary place to break the line.
 */
const email = `${'montgomery'.repeat(4)}@example.com`;
test.each([
  ['a long e-mail address', `<td>${email}</td>${'<td>01/05/2027</td>'.repeat(4)}`],
  [
    'an address with underscores',
    `<td>${'ann_montgomery_'.repeat(4)}@example.com</td>${'<td>01/05/2027</td>'.repeat(4)}`,
  ],
  ['lines to sign on', `<td>Signature:${'_'.repeat(60)}</td><td>Place:${'_'.repeat(60)}</td><td>Date</td>`],
  ['columns as wide as a screen', '<td style="width: 400px">Rent</td>'.repeat(3)],
])('in a table, what stands beside %s stays on the paper', async (_what, cells) => {
  const { right } = await drawn(`<table><tr><td>Ann Montgomery</td>${cells}</tr></table>`);
  expect(right).toBeLessThan(562);
});

// The number is how many letters are drawn in one cell. In the last case 10 belong to
// `Signature:`, so 5 of the 60 underscores are left.
test.each([
  ['a blank for a date', '__/__/____', 10],
  ['an address', 'ann__montgomery@example.com', 27],
  ['a short blank behind its label', 'Signature:________', 18],
  ['what is left of a line to sign on', `Signature:${'_'.repeat(60)}`, 15],
])('in a narrow column of a table, %s keeps its underscores', async (_what, text, letters) => {
  const { streams } = await streamsOf(`<table><tr>${`<td>${text}</td>`.repeat(12)}</tr></table>`);
  // Counts the four-digit codes between `<` and `>` in the commands that draw text. Unlike the
  // lists in the fonts, these contain a letter as often as it is drawn.
  const drawnLetters = streams.flatMap(
    (stream) => stream.match(/(?<=<[0-9a-f]*)[0-9a-f]{4}(?=[0-9a-f]*> .*TJ)/g) ?? [],
  );
  expect(drawnLetters).toHaveLength(12 * letters);
});

test.each(['', 'width: 100%'])(
  'two lines to sign on beside each other (%s) stay whole, and so do words',
  async (style) => {
    // The second label is too long for half the width of the page, so it has to wrap between
    // words.
    const people = ['Landlord', 'Tenant: Ann Montgomery and the persons who accompany her to the residence'];
    const cells = people.map((who) => `<td>${'_'.repeat(60)}<br>${who}</td>`).join('');
    const { streams } = await streamsOf(`<table style="${style}"><tr>${cells}</tr></table>`);
    const heights = streams.flatMap((stream) => [...stream.matchAll(/ (\S+) Tm$/gm)].map(([, y]) => y));
    // Three heights: both lines to sign on, the first line of both labels, and the second line of
    // the long label. A line to sign on that broke would add another.
    expect(new Set(heights).size).toBe(3);
  },
);
