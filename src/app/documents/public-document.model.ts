import type { SigningOptions } from './document.model';

export interface PublicDocumentSigner {
  /** The name. Missing if only the e-mail address is known. */
  firstName?: string | null;
  lastName?: string | null;
  /** "signed" when this signer has submitted the document. */
  status?: string;
  signatureURL?: string | null;
  printedName?: string | null;
  signedOn?: string | null;
}

/** A document as its signer gets it through a link. */
export interface PublicDocumentInstance extends Pick<
  SigningOptions,
  'requireSignature' | 'requirePrintedName' | 'requireDate'
> {
  documentName?: string;
  /** The name of the customer who has sent the document. */
  customerName?: string;
  /** The text, with placeholders for the fields that the signer fills in. */
  displayHTML: string;
  currentSigner?: PublicDocumentSigner | null;
}

export interface DocumentInputValue {
  name: string;
  value: string;
}

export interface SubmittedDocumentFile {
  encrypted?: 0 | 1 | boolean;
  submittedDocumentId: number;
  documentFile: string;
}

/** A field that the signer fills in. Its name and placeholder text are HTML: they can contain entities, but no tags. */
export interface DocumentInputPlaceholder {
  type: string;
  name: string;
  placeholder: string;
  required: boolean;
  redacted: boolean;
}

export const checkBoxValue = { on: '[X]', off: '[ ]' };

/** Matches HTML tags and placeholders. Tags are matched so that placeholders inside their attributes are skipped. */
const tagOrToken = /<[^<>]*>|\[((?:[^[\]|\n]+\|){3,}[^[\]|\n]+)\]/g;

/** Replaces each placeholder "[input|type|name|placeholder|required|redacted]", from first to last. */
export function replaceInputs(
  html: string,
  replace: (input: DocumentInputPlaceholder, index: number, token: string) => string,
): string {
  let index = 0;
  return html.replace(tagOrToken, (token, pieces: string | undefined) => {
    const [, type, name, placeholder, need, secrecy] = pieces?.replace(/<[^<>]*>|[<>]/g, '').split('|') ?? [];
    if (!type || !name || !placeholder) return token;
    const marks = { required: need === 'required', redacted: secrecy === 'redacted' };
    return replace({ type, name, placeholder, ...marks }, index++, token);
  });
}

export function inputsOf(html: string): DocumentInputPlaceholder[] {
  const inputs: DocumentInputPlaceholder[] = [];
  replaceInputs(html, (input) => (inputs.push(input), ''));
  return inputs;
}

/** Whether the digits are a valid card number (Luhn algorithm). */
export function isCardNumber(typed: string): boolean {
  const digits = [...typed.replace(/\D/g, '')].reverse().map(Number);
  const sum = digits.reduce((sum, digit, place) => sum + (place % 2 ? 2 * digit - (digit > 4 ? 9 : 0) : digit), 0);
  return digits.length > 0 && sum % 10 === 0;
}
