import { inject, provideEnvironmentInitializer } from '@angular/core';

import { DoublePresses } from './double-presses';
import { EarlyKeys } from './early-keys';

/**
 * Protects people who click and type faster than the page answers. If you miss a click or a key, look here:
 *
 * | Input                                    | State                                                | Result
 * |------------------------------------------|------------------------------------------------------|---------------------------
 * | click or Enter on a button               | its request has no answer yet                        | dropped
 * | second half of a double click, tap or    | the first half has sent a request or opened a panel, | dropped
 * | Enter                                    | or something else is in its place now                |
 * | Enter that moved the focus               | the browser would click the button that has it now   | no click
 * | space bar on a button                    | a letter was typed less than half a second ago       | dropped
 * | click on a button                        | the page moved it while the pointer was down         | clicked where it is now
 * | any key outside a text field             | a page is loading, or the element with the focus is  | kept for the field that
 * |                                          | `aria-busy`, like a button whose dialog is loading   | gets the focus next
 *
 * Clicks and keys in an element with the attribute `data-unguarded` are left alone. The console works without these guards:
 * remove `provideInputGuards()` from the routes to switch them off.
 *
 * These places also listen to the whole page, each for a reason of its own:
 *
 * | Place                                    | What it does, and why
 * |------------------------------------------|---------------------------------------------------------------------------
 * | `app.component.ts`                       | ignores keys that compose a word, as in Japanese; takes the focus from a
 * |                                          | number field when the user scrolls, because the browser would change it
 * | `core/notices/submit-block.component.ts` | drops clicks and Enter while "Please wait" covers the page
 * | `core/notices/notice.service.ts`         | notes the last button: its next notice replaces its error
 * | `main-layout/focus-keeper.ts`            | moves the focus to a neighbour when the element that has it goes away
 * | `shared/dialogs/may-leave.ts`            | notes clicks on links: only the user's own way out needs a question
 * | `shared/page/held-titles.ts`             | drops the click that ends a long touch, because that has shown a title
 *
 * Other listeners only wait for a sign that somebody uses the page, and change nothing.
 */
export const provideInputGuards = () =>
  provideEnvironmentInitializer(() => {
    inject(DoublePresses);
    inject(EarlyKeys);
  });
