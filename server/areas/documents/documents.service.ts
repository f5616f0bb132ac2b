/*
 * Stores the customers' document templates and fills them in for a record. `filledText` renders
 * the placeholders but keeps the input fields, which a signer still needs. For paper,
 * `filledDocument` then replaces those fields by lines and boxes and adds the signature lines at
 * the end.
 */
import type { CustomerDocument } from '../../../src/app/documents/document.model.ts';
import { replaceInputs, type DocumentInputPlaceholder } from '../../../src/app/documents/public-document.model.ts';
import { Owned } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import type { Store, Stored } from '../../platform/store.ts';
import { render, type About } from '../guest-messages/render.service.ts';
import { holdsPlaceholders } from '../labels/texts.service.ts';

export type StoredDocument = Stored &
  Omit<CustomerDocument, 'customerDocumentId' | 'modifiedBy'> & { customerId: number; modifiedByUserId?: number };

export const documents = (store: Store) => store.collection<StoredDocument>('documents');
export const ownDocuments = new Owned('document', documents, { name: ({ documentName }) => documentName });

holdsPlaceholders(documents, ({ documentName }) => `the document "${documentName}"`);

export const longestDocument = 5_000_000;

export const filledText = (server: Server, { documentHTML }: { documentHTML?: string }, about: About): string =>
  render(server, documentHTML, { ...about, isDocument: true }, 'html', longestDocument);

/** A document filled in for a record, for printing. Its input fields become lines to write on. */
export const filledDocument = (server: Server, document: StoredDocument, about: About): string =>
  onPaper(filledText(server, document, about)) + signatureLines(document);

/**
 * Also works on HTML that hasn't been rendered for a record.
 */
export const onPaper = (html: string): string => replaceInputs(html, blank);

const line = '_'.repeat(32);

/**
 * Without a required signature there are no lines at all, even if a printed name or date is
 * required.
 */
function signatureLines({ requireSignature, requirePrintedName, requireDate }: StoredDocument): string {
  if (!requireSignature) return '';
  // A flag that is 0 leaves a 0 in the list, which the filter drops. With only the date required,
  // this gives Signature and Date.
  return ['Signature', requirePrintedName && 'Printed Name', requireDate && 'Date']
    .filter(Boolean)
    .map((what) => `<p><br>${line} <small>(${what})</small></p>`)
    .join('');
}

/** A line to write on, or a box to tick. A file field gets a box too, because a picture is handed in separately. */
export function blank({ type, placeholder }: DocumentInputPlaceholder): string {
  if (type === 'checkbox' || type === 'file') return `☐ ${placeholder}`;
  // A textarea gets two more rows of double length: 32 underscores, then twice 64.
  return `${line} <small>(${placeholder})</small>${type === 'textarea' ? `<br>${line.repeat(2)}`.repeat(2) : ''}`;
}
