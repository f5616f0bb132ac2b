/*
 * Builds one list of questions and answers from a survey entry and renders it as HTML and as plain
 * text, so both versions have the same content in the same order.
 */
import { escapeHtml, textAsHtml } from '../../platform/html.ts';
import type { StoredEntry } from './journey.service.ts';

/** The answers of a completed survey as text, for a message or a PDF. */
export function surveyText({ details: { responses = [], comment } }: StoredEntry): Record<'html' | 'text', string> {
  // 'By car' with the addition 'Two bags' becomes 'By car -- Two bags', and an empty part leaves
  // no separator. The guest's comment comes last, if there is one.
  const answers = [
    ...responses.map(({ Description, responseDescription, additionalText }) => ({
      question: Description,
      answer: [responseDescription, additionalText].filter(Boolean).join(' -- '),
    })),
    ...(comment ? [{ question: 'Comment', answer: comment }] : []),
  ];
  return {
    html: answers
      .map(({ question, answer }) => `<p><b>${escapeHtml(question)}</b><br>${textAsHtml(answer)}</p>`)
      .join(''),
    text: answers.map(({ question, answer }) => `${question}\n${answer}`).join('\n\n'),
  };
}
