import { confined } from './confined.ts';
import type draw from './pdf/draw.ts';
import type drawable from './pdf/is-drawable.ts';

/**
 * A PDF of this HTML, which may be a user's template: `await pdfFromHtml(userOf(call), html, { title: 'Invoice 1042' })`.
 *
 * - It reads no file and no address: pictures are PNG or JPEG in `data:` addresses, or inline SVG; others are left out.
 * - Styles of text, colours, margins, sizes, borders of cells and page breaks hold, inline or from `<style>`
 *   (there the later rule wins, whatever its selector). There is one typeface; columns are made with tables.
 * - A table's `<thead>` is repeated on every page, and several pages are numbered.
 * - Latin, Greek and Cyrillic letters are drawn; Chinese and right-to-left writing are not.
 */
export const pdfFromHtml = confined<typeof draw>(import.meta.dirname, 'pdf/draw.ts', {
  seconds: 30,
  megabytes: 1000,
  refusal: 'No PDF can be made of this document',
});

/** Whether a `data:` address holds a whole PNG or JPEG picture, which a PDF can show. */
export const isDrawable = confined<typeof drawable>(import.meta.dirname, 'pdf/is-drawable.ts', {
  seconds: 5,
  megabytes: 400,
  refusal: 'This picture can not be read',
});
