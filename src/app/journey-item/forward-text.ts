import { linkToken, withoutTokens } from '../placeholders/placeholder.model';
import type { JourneyEntry } from '../records/open-record.model';
import { asTyped } from '../shared/html/typed-text';
import { shownMoney } from '../shared/money/money.model';
import { dueText } from './journey-entry';

/**
 * The text of an order or a survey for forwarding. It is complete, so that the user can read what is sent. Only the link to a
 * file is a placeholder, which the server fills in.
 */
export function forwardText(entry: JourneyEntry): string {
  const { type, id, documentFile, message, orderValue, responses = [], comment } = entry;
  if (type === 'group') {
    const answers = responses.map(({ Description, responseDescription, additionalText }) =>
      [Description, responseDescription, additionalText].filter(Boolean).join('\n'),
    );
    return withoutTokens([...answers, comment].filter(Boolean).join('\n\n'));
  }
  const lines = [
    documentFile && `File Link: ${linkToken('Document Link', Number(id))}`,
    withoutTokens(asTyped(message)),
    `Due: ${dueText(entry)}`,
    orderValue && `Order Value: ${shownMoney(orderValue)}`,
  ];
  return lines.filter(Boolean).join('\n');
}
