import DOMPurify from 'dompurify';

import { bodyAsPart } from './html-text';

const purifier = DOMPurify();
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.matches('a[href], area[href]')) {
    element.setAttribute('target', '_blank');
    element.setAttribute('rel', 'noopener noreferrer');
  }
  if (element.matches('img')) element.setAttribute('referrerpolicy', 'no-referrer');
});

const rules = {
  USE_PROFILES: { html: true },
  // Keeps a style sheet that stands before the text.
  FORCE_BODY: true,
  // These send something, or are drawn above the page whatever box they are in.
  FORBID_TAGS: ['form', 'dialog'],
  FORBID_ATTR: ['popover', 'popovertarget', 'command', 'commandfor', 'autoplay', 'autofocus'],
};

/** HTML from outside without anything that runs. Its style sheets are kept: show it in `app-foreign-html` only. */
export const safeFragment = (html: string): DocumentFragment =>
  purifier.sanitize(bodyAsPart(html), { ...rules, RETURN_DOM_FRAGMENT: true }) ?? new DocumentFragment();

/** The same as text and with inline styles only, for an editor or a quotation. */
export const safeHtml = (html: string): string =>
  purifier.sanitize(bodyAsPart(html), { ...rules, FORBID_TAGS: [...rules.FORBID_TAGS, 'style'] });
