import type { Component, Editor } from 'grapesjs';

import { safeHtml } from '../../shared/html/safe-html';

const type = 'placeholder-select';
/** The designer's columns have no font size to inherit. */
const chipStyle =
  'display: inline-block; background: lightgray; padding: 3px; border-radius: 3px; border: none; -webkit-appearance: none; font: 13px Arial, sans-serif;';

/** What the element exports is plain `mj-raw`: it is known again by holding nothing but a token. */
const isToken = (content: string) => /^(placeholder|\[.*\])$/s.test(content.trim());
const holdsToken = ({ tagName, innerHTML }: HTMLElement) => tagName?.toLowerCase() === 'mj-raw' && isToken(innerHTML);

/** For the mail itself: raw content gets no cell of its column's table, and its font size of 0. */
export const withTokensAsText = (mjml: string): string =>
  mjml.replace(/<mj-raw>(.*?)<\/mj-raw>/gs, (raw, content: string) =>
    isToken(content) ? `<mj-text>${content}</mj-text>` : raw,
  );

const tokenOf = (element: Component) => element.get('placeholder') as string;

/** Adds the element that stands for a token, and its block. `choose` asks the user for a token. */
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
        // As wide as its column, so that the designer's tool bar stands beside the chip and not on it.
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
