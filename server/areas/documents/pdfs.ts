/*
 * Renders HTML to PDF for staff and stores the result for the customer of the call. The route
 * takes finished HTML from the request, while surveyPdf builds it from a survey entry, the
 * document selected for that survey and the guest's answers. Both can end in keepPdf, which saves
 * the file and returns a function that yields the stored name; the other outcome of surveyPdf is a
 * page attached to a message.
 */
import { Readable } from 'node:stream';

import { userOf } from '../../platform/confined.ts';
import { demand, type Call } from '../../platform/endpoint.ts';
import { field } from '../../platform/fields.ts';
import { escapeHtml } from '../../platform/html.ts';
import { pdfFromHtml } from '../../platform/pdf.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { attachPage } from '../files/attachments.service.ts';
import { aboutTarget } from '../guest-messages/target.service.ts';
import { ownEntries, subjectOf } from '../journey/journey.service.ts';
import { surveyText } from '../journey/survey-text.service.ts';
import { ownSurveys } from '../surveys/surveys.service.ts';
import { filledDocument, longestDocument, onPaper, ownDocuments } from './documents.service.ts';

export function addDocumentPdfs(server: Server): void {
  const filled = { documentName: field.text(200), documentHTML: field.html(longestDocument).map(onPaper) };
  server.post('/documents/createPDFFormDocument', 'recordJourney', filled, (call) =>
    keepPdf(server, call, call.sent.documentName, call.sent.documentHTML),
  );
}

/**
 * Creates a PDF with the document that is selected for a survey, followed by the guest's answers. The result is a file or a
 * message attachment.
 */
export function surveyPdf(server: Server, call: Call, entryId: number, isAttachment: boolean) {
  demand(call.user, 'recordJourney');
  // The entry names its survey and the survey names its document, so a survey without a document
  // ends in the same 404 as a missing survey.
  const entry = ownEntries.get(call, entryId);
  const survey = ownSurveys.find(call, entry.details.surveyId);
  const document = ownDocuments.find(call, survey?.customerDocumentId);
  if (!survey || !document) throw new Refusal(404, 'No document is selected for the filled out survey.');

  const [kind, id] = subjectOf(entry.subject);
  // The computed key comes last and replaces one of the three nulls: kind 'stay' with id 7 gives
  // stayId 7 and leaves contactId and roomId null.
  const about = aboutTarget(call, { stayId: null, contactId: null, roomId: null, [`${kind}Id`]: id });
  const { surveyName: fileName } = survey;
  // The guest has already signed with the survey, so no lines for a signature are needed.
  const text = filledDocument(server, { ...document, requireSignature: 0 }, about);
  // The survey's name is plain text, so it is escaped before it goes into the markup. The title
  // and the file name use it unescaped.
  const html = `${text}<h2>${escapeHtml(fileName)}</h2>${surveyText(entry).html}`;
  return isAttachment
    ? attachPage(call.store, { customerId: call.customer.id, userId: call.user.id, fileName, html })
    : keepPdf(server, call, fileName, html);
}

async function keepPdf({ files }: Server, call: Call, title: string, html: string) {
  const pdf = Readable.from([await pdfFromHtml(userOf(call), html, { title })]);
  const { fileName } = await files.save(pdf, {
    originalName: `${title}.pdf`,
    customerId: call.customer.id,
    secure: true,
  });
  return () => ({ fileName });
}
