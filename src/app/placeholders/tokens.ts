import { DateTime } from 'luxon';

import { hasValue, ParameterType, type ReportParameter } from '../reports/report.model';
import { dayText } from '../shared/dates/days';

export interface QuickAnswerChoice {
  surveyId: number;
  questionId: number;
  response: { response: number; responseDescription: string }[];
  htmlButton: boolean;
  /** The highest value of the question's complete scale. */
  highResponse: number;
}

export interface RateChoice {
  ratetypeId: number;
  /** The period, starting with "|". Empty if there is none. */
  timeframe: string;
}

export interface DocumentInput {
  type: string;
  uniqueId: string;
  placeholder: string;
  required: boolean;
  redacted: boolean;
}

export const rateMark = 'invoice.rate:_ratetypeId|_timeframe';

export const rateToken = (entry: string, { ratetypeId, timeframe }: RateChoice): string =>
  entry.replace(rateMark, () => `invoice.rate:${ratetypeId}${timeframe}`);

export function rateTimeframe(chosen: { latest: boolean; numberOfDays: number | null; date: DateTime | null }): string {
  const timeframe = chosen.latest ? 'LATEST' : chosen.numberOfDays || (chosen.date && dayText(chosen.date));
  return timeframe ? `|${timeframe}` : '';
}

/**
 * Creates the placeholder of a report. Dates are also converted to text in `parameters` itself, because the dialog expects
 * texts when it is opened again.
 */
export function reportToken(reportId: number, parameters: ReportParameter[]): string {
  if (!parameters.length) return `[report.${reportId}]`;
  const pairs = parameters.filter(hasValue).map((parameter) => {
    const { parametertypeId, selectedvalue } = parameter;
    if (parametertypeId === ParameterType.date)
      parameter.selectedvalue = DateTime.isDateTime(selectedvalue)
        ? dayText(selectedvalue)
        : String(selectedvalue).slice(0, 10);
    return `${parameter.placeholder}=${String(parameter.selectedvalue)}`;
  });
  return `[report.${reportId}|${pairs.join(':')}]`;
}

const buttonStyle =
  'display: inline-block; background: lightgray; color: dimgray; padding: .5em; line-height: 1em; border-radius: 4px; margin: 2px; text-decoration: none;';

/** Creates a link or a button for each chosen answer. */
export function quickAnswerLinks({ surveyId, questionId, htmlButton, ...scale }: QuickAnswerChoice): string[] {
  return scale.response.map(({ response, responseDescription }) => {
    const token = `[link.&quot;type&quot;:&quot;Quick Answer&quot;|${surveyId}|${questionId}|${response}]`;
    if (!htmlButton) return token;
    const colour = Number(response) === 1 ? '#f44336' : Number(response) === scale.highResponse && '#009345';
    const style = buttonStyle + (colour ? `background-color: ${colour}; color: white;` : '');
    const text = responseDescription.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
    return `<a href="${token}" style="${style}">${text}</a>`;
  });
}

/** Adds a detail of a contact or company to a placeholder. A condition without a field stays unchanged. */
export function withSubField(token: string, subField: string | null, mode: 'Placeholder' | 'Condition'): string {
  if (!subField) return token;
  if (mode === 'Condition') return token.replace(/\|\w+\.\w+/, (field) => `${field}:${subField}`);
  return `${token.slice(0, -1)}:${subField}${token.slice(-1)}`;
}

export const documentInputToken = ({ type, uniqueId, placeholder, required, redacted }: DocumentInput): string =>
  `[input|${type}|${uniqueId}|${placeholder}|${required ? 'required' : 'optional'}${redacted ? '|redacted' : ''}]`;
