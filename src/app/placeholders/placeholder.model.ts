import type { ReportParameter } from '../reports/report.model';

/** A report. The user enters its parameters before its placeholder is inserted. */
export interface ReportValue {
  reportId: number;
  parameters?: ReportParameter[];
  title?: string;
}

/** A survey whose questions can be answered by a link. */
export interface QuickAnswerValue {
  questionSurveyId: number;
  questions: number[];
}

/** A group of placeholders (`values`), or one placeholder (`value`). */
export interface PlaceholderGroup {
  title: string;
  values?: PlaceholderGroup[];
  value?: string | ReportValue | QuickAnswerValue;
  /** The types of message for which it is offered. Without this field, all. */
  module?: number[];
  tagValueTypeId?: number;
  tagName?: string;
}

export interface ContentMetadata {
  placeholders: PlaceholderGroup[];
  conditions: PlaceholderGroup[];
}

export interface OptionBlockMetadata {
  /** The layout of the block. Undefined if the text contains no block. */
  blockType?: 'table' | 'standard';
  blockData?: { title: string; value: string }[];
  /** The block exactly as it is in the text. */
  replaceBlock?: string;
}

export interface OptionBlockChoice {
  /** Whether the fields are shown as a table. Otherwise as lines. */
  mode: boolean;
  selectedPlaceholders: PlaceholderGroup[];
  blockUpdationData?: OptionBlockMetadata;
}

/** Whether the text has a "[Manual]" placeholder, which staff must replace before sending. Other spellings don't count. */
export const holdsManualTag = (text: string | null | undefined): boolean =>
  /\[(manual|Manual|MANUAL)\]/.test(text ?? '');

/** Creates the placeholder for a link, for example `linkToken('Checkin')` or `linkToken('Document Link', orderId)`. */
export const linkToken = (kind: string, ...details: (string | number)[]): string =>
  `[${[`link."type":"${kind}"`, ...details].join('|')}]`;

/**
 * Disables placeholders in a text that somebody outside has written, before staff quote or forward it. The server would replace
 * them, so a hidden placeholder could send a report to that person. Placeholders with HTML tags inside their names are found
 * too, because the editor removes empty tags.
 */
export const withoutTokens = (quoted: string): string =>
  quoted.replace(/\[((?:[a-z]|<[^<>]*>)+[.|][^[\]]*)\]/gi, '($1)');
