import { confined } from './confined.ts';
import type draw from './pdf/draw.ts';
import type drawable from './pdf/is-drawable.ts';

/**
 * Makes a PDF of HTML, also of a user's template: `await pdfFromHtml(userOf(call), html, { title: 'Invoice 1042' })`.
 *
 * - It loads no files and no addresses. Pictures must be inline: PNG or JPEG in a `data:` address, or SVG.
 * - It supports text styles, colours, margins, sizes, cell borders and page breaks, inline or from `<style>` (there the later
 *   rule wins, whatever its selector). There is one typeface. For columns, use tables.
 * - A table's `<thead>` is repeated on every page. Pages are numbered if there are several.
 * - Latin, Greek and Cyrillic letters are supported, Chinese and right-to-left writing are not.
 */
export const pdfFromHtml = confined<typeof draw>(import.meta.dirname, 'pdf/draw.ts', {
  seconds: 30,
  megabytes: 1000,
  refusal: 'No PDF can be made of this document',
});

/** Whether a `data:` address holds a complete PNG or JPEG picture, so that a PDF can show it. */
export const isDrawable = confined<typeof drawable>(import.meta.dirname, 'pdf/is-drawable.ts', {
  seconds: 5,
  megabytes: 400,
  refusal: "This picture can't be read",
});
