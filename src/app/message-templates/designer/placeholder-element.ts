import type { Component, Editor } from 'grapesjs';

import { safeHtml } from '../../shared/html/safe-html';

const type = 'placeholder-select';
/** The style of a placeholder in the designer. It needs its own font size, because columns there have none. */
const chipStyle =
  'display: inline-block; background: lightgray; padding: 3px; border-radius: 3px; border: none; -webkit-appearance: none; font: 13px Arial, sans-serif;';

/** Whether an element is a placeholder. It is exported as an ordinary `mj-raw` element, and recognized by its content. */
const isToken = (content: string) => /^(placeholder|\[.*\])$/s.test(content.trim());
const holdsToken = ({ tagName, innerHTML }: HTMLElement) => tagName?.toLowerCase() === 'mj-raw' && isToken(innerHTML);

/**
 * Converts placeholders into text elements for the final e-mail. A raw element would have no table cell of its own, and inherit
 * the font size 0.
 */
export const withTokensAsText = (mjml: string): string =>
  mjml.replace(/<mj-raw>(.*?)<\/mj-raw>/gs, (raw, content: string) =>
    isToken(content) ? `<mj-text>${content}</mj-text>` : raw,
  );

const tokenOf = (element: Component) => element.get('placeholder') as string;

/** Adds an element for placeholders to the designer, and a block to insert it. `choose` asks the user for a placeholder. */
export function addPlaceholderElement(designer: Editor, choose: () => Promise<string | undefined>): void {
  designer.Components.addType(type, {
    isComponent: (element) => holdsToken(element) && { type, placeholder: element.innerHTML.trim(), components: [] },
    model: {
      defaults: {
        name: 'Placeholder',
        tagName: 'mj-raw',
        placeholder: 'placeholder',
        textable: true,
        draggable: '[data-gjs-type="mj-column"]',
        droppable: false,
      },
      toHTML(this: Component) {
        return `<mj-raw>${tokenOf(this)}</mj-raw>`;
      },
    },
    view: {
      events: () => ({ click: 'chooseToken' }),
      init() {
        this.listenTo(this.model, 'change:placeholder', this.render);
      },
      async chooseToken() {
        const token = await choose();
        if (token) this.model.set('placeholder', token);
      },
      onRender({ el, model }) {
        const chip = el.ownerDocument.createElement('span');
        chip.style.cssText = chipStyle;
        chip.innerHTML = safeHtml(tokenOf(model));
        // The element is as wide as its column, so that the designer's toolbar doesn't cover the placeholder.
        el.style.cssText = 'pointer-events: all; display: block; padding: 10px 25px;';
        el.dataset['placeholder'] = tokenOf(model);
        el.replaceChildren(chip);
      },
    },
  });
  designer.Blocks.add('placeholder-block', {
    label: 'Placeholder',
    media: '<span style="font-size: 2.25rem; line-height: 1.5">[ ]</span>',
    content: { type },
    activate: true,
  });
}
