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
  // Keeps a `<style>` element at the beginning, which would otherwise be removed.
  FORCE_BODY: true,
  // Forms could send data, and dialogs and popovers would be drawn over the whole page.
  FORBID_TAGS: ['form', 'dialog'],
  FORBID_ATTR: ['popover', 'popovertarget', 'command', 'commandfor', 'autoplay', 'autofocus'],
};

/** Sanitised HTML that keeps its style sheets. Show it only in `app-foreign-html`, which isolates these styles. */
export const safeFragment = (html: string): DocumentFragment =>
  purifier.sanitize(bodyAsPart(html), { ...rules, RETURN_DOM_FRAGMENT: true }) ?? new DocumentFragment();

/** Sanitised HTML as text, with inline styles only, for an editor or a quotation. */
export const safeHtml = (html: string): string =>
  purifier.sanitize(bodyAsPart(html), { ...rules, FORBID_TAGS: [...rules.FORBID_TAGS, 'style'] });
