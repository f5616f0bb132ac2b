import type { SigningOptions } from './document.model';

export interface PublicDocumentSigner {
  /** Missing for somebody of whom only the address is known. */
  firstName?: string | null;
  lastName?: string | null;
  /** "signed" once this signer has submitted. */
  status?: string;
  signatureURL?: string | null;
  printedName?: string | null;
  signedOn?: string | null;
}

/** A document as the link of a signer opens it. */
export interface PublicDocumentInstance extends Pick<
  SigningOptions,
  'requireSignature' | 'requirePrintedName' | 'requireDate'
> {
  documentName?: string;
  /** The house whose document it is. */
  customerName?: string;
  /** With the tokens of its inputs. */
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

/** A field that the signer fills in. Name and placeholder are as the HTML has them: with entities, without tags. */
export interface DocumentInputPlaceholder {
  type: string;
  name: string;
  placeholder: string;
  required: boolean;
  redacted: boolean;
}

export const checkBoxValue = { on: '[X]', off: '[ ]' };

/** A tag is matched only to be passed over: what stands in an attribute is no input. */
const tagOrToken = /<[^<>]*>|\[((?:[^[\]|\n]+\|){3,}[^[\]|\n]+)\]/g;

/** Puts something in the place of each "[input|type|name|placeholder|required|redacted]", from first to last. */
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

/** The Luhn rule, over the digits alone. */
export function isCardNumber(typed: string): boolean {
  const digits = [...typed.replace(/\D/g, '')].reverse().map(Number);
  const sum = digits.reduce((sum, digit, place) => sum + (place % 2 ? 2 * digit - (digit > 4 ? 9 : 0) : digit), 0);
  return digits.length > 0 && sum % 10 === 0;
}
