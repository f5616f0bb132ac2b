import {
  checkBoxValue,
  inputsOf,
  isCardNumber,
  replaceInputs,
  type DocumentInputPlaceholder,
  type DocumentInputValue,
} from '../../../src/app/documents/public-document.model.ts';
import type { Requester } from '../../platform/confined.ts';
import { htmlAsText, textAsHtml } from '../../platform/html.ts';
import { isDrawable } from '../../platform/pdf.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { blank } from './documents.service.ts';
import { nameOf, type Person } from './instances.service.ts';
import { unseal } from './sealed.ts';

/** One signer's entries, in the order of the document's inputs. That of an image is its data address. */
export interface Answers {
  by: string;
  values: string[];
}

const longestText = 20_000;

/** The document has a name with its entities, the browser without. */
const keyOf = (name: string) => name.replace(/&#?\w+;|\W/g, '');

/** The value of each input of the server's own text; whatever else was sent is dropped. */
export async function acceptedAnswers(asker: Requester, html: string, sent: DocumentInputValue[]): Promise<string[]> {
  const byName = Map.groupBy(sent, ({ name }) => keyOf(name));
  const values: string[] = [];
  for (const input of inputsOf(html)) {
    const refuse = (fault: string) => new Refusal(400, `${fault}: ${htmlAsText(input.placeholder)}`);
    const typed = byName.get(keyOf(input.name))?.shift()?.value.trim() ?? '';
    const value = input.type === 'checkbox' && typed !== checkBoxValue.on ? '' : typed;
    if (!value && input.required) throw refuse('Please check the required fields');
    if (value && input.type === 'file') {
      const address = /^<img [^<>]*?src="(data:image\/\w+;base64,[\w+/=]+)"/.exec(value)?.[1] ?? '';
      if (!(await isDrawable(asker, address))) throw refuse('Invalid file. Only image files accepted');
      values.push(address);
      continue;
    }
    if (value.length > longestText) throw refuse('This entry is too long');
    if (value && input.type === 'creditcard' && !isCardNumber(value)) throw refuse('Invalid credit card number');
    values.push(value);
  }
  return values;
}

export async function answersOf(server: Server, signer: Person): Promise<Answers> {
  const values = signer.answers ? (JSON.parse(String(await unseal(server, signer.answers))) as string[]) : [];
  return { by: nameOf(signer), values };
}

/** Without its bracket, nothing that somebody has typed is read as an input. */
const asHtml = (text: string) => textAsHtml(text).replaceAll('[', '&#91;');

function answerHtml({ type, placeholder, redacted }: DocumentInputPlaceholder, value: string, redact: boolean): string {
  if (!value && type !== 'checkbox') return '';
  if (redacted && redact) return `${type === 'checkbox' ? `${placeholder}: ` : ''}<em>(redacted)</em>`;
  if (type === 'checkbox') return `${value ? '☑' : '☐'} ${placeholder}`;
  return type === 'file' ? `<img src="${value}" style="max-width: 90%;">` : `<u>${asHtml(value)}</u>`;
}

/**
 * The text with the signers' entries in the place of its inputs; where they differ, each has its signer's name.
 * With `keepInputs` they stand before the inputs, for the next signer.
 */
export function filledIn(html: string, all: Answers[], { redact = false, keepInputs = false }): string {
  return replaceInputs(html, (input, index, token) => {
    const entries = all.map(({ by, values }) => ({ by, html: answerHtml(input, values[index] ?? '', redact) }));
    const named = entries.flatMap(({ by, html }) => (html ? `${html} <small>(${asHtml(by)})</small>` : []));
    if (keepInputs) return [...named, token].join('<br>');
    if (new Set(entries.map(({ html }) => html)).size > 1) return named.join('; ');
    if (!all.length) return blank(input);
    return entries[0]?.html || answerHtml(input, '', false) || '—';
  });
}
