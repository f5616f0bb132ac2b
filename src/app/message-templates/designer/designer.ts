import { grapesjs, type Editor } from 'grapesjs';
import * as mjmlLibrary from 'grapesjs-mjml';

import { addPlaceholderElement, withTokensAsText } from './placeholder-element';

// By default, the designer loads icons, pictures and fonts from other servers and sends usage data. So all files come from this
// address.
const assets = '/assets/designer';
const samplePicture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="350" height="250"><path d="M0 0h350v250H0z" fill="#dde3ea"/><path d="m95 175 55-75 40 50 25-28 40 53z" fill="#9aa7b6"/></svg>',
)}`;
/** The list of web fonts. It must not be empty, because the library would then use its own list. */
const noWebFonts = { 'No Web Font': '' };

const defaultDocument = `<mjml><mj-body>
<mj-section padding="0"><mj-column><mj-image padding="0" src="${samplePicture}"></mj-image></mj-column></mj-section>
<mj-section padding="0"><mj-column><mj-text>Start Here</mj-text></mj-column></mj-section>
</mj-body></mjml>`;

/** Blocks that are removed: the navigation bar, and blocks that load pictures from other servers. */
const unwantedBlocks = ['mj-navbar', 'mj-navbar-link', 'mj-social-group', 'mj-social-element'];
const hero = `<mj-hero background-color="#2a3448" padding="60px 0"><mj-text color="#ffffff" align="center" font-size="32px">Welcome</mj-text></mj-hero>`;

/** The plugin is a CommonJS module, so its default export is nested one level deeper after bundling. */
const bundled = mjmlLibrary.default as typeof mjmlLibrary.default | typeof mjmlLibrary;
const mjmlPlugin = typeof bundled === 'function' ? bundled : bundled.default;

export interface EmailDesign {
  htmlTemplate: string;
  mjmlTemplate: string;
}

export async function startDesigner(
  container: HTMLElement,
  mjml: string | null | undefined,
  chooseToken: () => Promise<string | undefined>,
): Promise<Editor> {
  await loadStyles(container);
  const designer = grapesjs.init({
    container,
    height: '100%',
    width: 'auto',
    components: mjml || defaultDocument,
    fromElement: false,
    storageManager: false,
    noticeOnUnload: false,
    telemetry: false,
    blockManager: { appendOnClick: true },
    cssIcons: `${assets}/css/font-awesome.min.css`,
    plugins: [
      (editor) =>
        mjmlPlugin(editor, {
          imagePlaceholderSrc: samplePicture,
          fonts: noWebFonts,
          block: (id) => (id === 'mj-hero' ? { content: hero } : {}),
        }),
      (editor) => addPlaceholderElement(editor, chooseToken),
    ],
  });
  for (const id of unwantedBlocks) designer.Blocks.remove(id);
  for (const block of designer.Blocks.getAll().models)
    block.set('attributes', { ...block.get('attributes'), role: 'button', tabindex: '0' });
  container.addEventListener('keydown', pressBlock);
  designer.onReady(() => designer.Panels.getButton('views', 'open-blocks')?.set('active', true));
  return designer;
}

/** Adds a block by keyboard, because the designer itself reacts only to the mouse. */
function pressBlock(event: KeyboardEvent): void {
  const block = (event.target as HTMLElement).closest<HTMLElement>('.gjs-block');
  if (!block || !['Enter', ' '].includes(event.key)) return;
  event.preventDefault();
  block.click();
}

export function stopDesigner(designer: Editor | undefined): void {
  if (!designer) return;
  // Removes the listeners of all frames first, including those of the hidden copy of the editor. Otherwise they would report
  // changes after the designer is destroyed, and throw errors.
  const pages = [designer.em, designer.em.shallow].flatMap((editor) => editor?.Pages.getAll() ?? []);
  for (const page of pages) page.getFrames().off('change');
  designer.destroy();
}

export function designOf(designer: Editor): EmailDesign {
  const mjmlTemplate = designer.runCommand('mjml-code') as string;
  const { html } = designer.runCommand('mjml-code-to-html', { mjml: withTokensAsText(mjmlTemplate) }) as {
    html: string;
  };
  return { htmlTemplate: html, mjmlTemplate };
}

/**
 * Loads the designer's styles before it starts, because it measures its size then. The link is beside the container, so it is
 * removed together with it.
 */
function loadStyles(container: HTMLElement): Promise<unknown> {
  const link = container.ownerDocument.createElement('link');
  return new Promise((onload, reject) => {
    const onerror = () => reject(new Error("The designer can't be loaded"));
    container.before(Object.assign(link, { rel: 'stylesheet', href: `${assets}/grapes.min.css`, onload, onerror }));
  });
}
