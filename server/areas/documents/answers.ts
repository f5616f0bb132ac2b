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

/** What a signer has entered, one value for each input field of the document. An image is a data URL. */
export interface Answers {
  by: string;
  values: string[];
}

const longestText = 20_000;

/**
 * A key for finding an input field by its name. The document's HTML has entities in the name, but the browser has decoded them.
 */
const keyOf = (name: string) => name.replace(/&#?\w+;|\W/g, '');

/** Validates the sent values against the input fields of the stored document. All other values are ignored. */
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

/** Escapes a typed text. The bracket is escaped too, so that the text can't contain an input field. */
const asHtml = (text: string) => textAsHtml(text).replaceAll('[', '&#91;');

function answerHtml({ type, placeholder, redacted }: DocumentInputPlaceholder, value: string, redact: boolean): string {
  if (!value && type !== 'checkbox') return '';
  if (redacted && redact) return `${type === 'checkbox' ? `${placeholder}: ` : ''}<em>(redacted)</em>`;
  if (type === 'checkbox') return `${value ? '☑' : '☐'} ${placeholder}`;
  return type === 'file' ? `<img src="${value}" style="max-width: 90%;">` : `<u>${asHtml(value)}</u>`;
}

/**
 * Replaces the document's input fields by what the signers have entered. If their values differ, each is followed by its
 * signer's name. With `keepInputs`, the fields stay behind the values, for the next signer.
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
