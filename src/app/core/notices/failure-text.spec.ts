/*
 * Runs `failureText` over a table of failures, each with the exact sentence that the user should
 * read. The same HTTP error is given as an object and as JSON text, and both have to end in the
 * same words.
 */
import { HttpErrorResponse } from '@angular/common/http';

import { failureText } from './failure-text';

/**
 * `failure-text.ts` doesn't export these sentences, so a new wording there has to be repeated
 * here.
 */
const unreachable = "The server can't be reached. Please check your connection and try again.";
const missing = "This part of the console can't be loaded. Please check your connection or load the page again.";
const unknown = 'Something went wrong. Please try again.';

describe('failureText', () => {
  // Markup is never shown: with 502, a gateway status, it reads as unreachable, with 413 as
  // unknown.
  it.each([
    ['a sentence of the server', 'This room is taken', 'This room is taken'],
    ['no connection', new HttpErrorResponse({ status: 0 }), unreachable],
    ['no connection, as text', JSON.stringify(new HttpErrorResponse({ status: 0 })), unreachable],
    ['a reply body', new HttpErrorResponse({ status: 400, error: { error: 'Too long' } }), 'Too long'],
    ['a reply without a word', new HttpErrorResponse({ status: 500, error: null }), unknown],
    ['a proxy’s page', JSON.stringify(new HttpErrorResponse({ status: 502, error: '<html>502</html>' })), unreachable],
    ['a page that refuses', new HttpErrorResponse({ status: 413, error: '<h1>Too large</h1>' }), unknown],
    ['a page in place of a reply', `Unexpected token '<', "<!DOCTYPE "... is not valid JSON`, unknown],
    ['code that did not come', new TypeError('Failed to fetch dynamically imported module: a.js'), missing],
    ['a page in its place, in Safari', new TypeError("'text/html' is not a valid JavaScript MIME type."), missing],
    ['nothing at all', undefined, unknown],
  ])('says it for %s', (_what, failure, text) => expect(failureText(failure)).toBe(text));
});
