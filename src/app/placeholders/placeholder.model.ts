import type { ReportParameter } from '../reports/report.model';

/** A report, whose parameters are asked for before its token is written. */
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

/** A group of what can be inserted into a text (`values`), or one entry (`value`). */
export interface PlaceholderGroup {
  title: string;
  values?: PlaceholderGroup[];
  value?: string | ReportValue | QuickAnswerValue;
  /** The message types for which it is offered; left out, all. */
  module?: number[];
  tagValueTypeId?: number;
  tagName?: string;
}

export interface ContentMetadata {
  placeholders: PlaceholderGroup[];
  conditions: PlaceholderGroup[];
}

export interface OptionBlockMetadata {
  /** Absent when the text holds no block. */
  blockType?: 'table' | 'standard';
  blockData?: { title: string; value: string }[];
  /** The block exactly as it stands in the text. */
  replaceBlock?: string;
}

export interface OptionBlockChoice {
  /** True for a table. */
  mode: boolean;
  selectedPlaceholders: PlaceholderGroup[];
  blockUpdationData?: OptionBlockMetadata;
}

/** Whether a place is left where staff have to write by hand. Only these three spellings hold a message back. */
export const holdsManualTag = (text: string | null | undefined): boolean =>
  /\[(manual|Manual|MANUAL)\]/.test(text ?? '');

/** `linkToken('Checkin')`; `linkToken('Document Link', orderId)`. */
export const linkToken = (kind: string, ...details: (string | number)[]): string =>
  `[${[`link."type":"${kind}"`, ...details].join('|')}]`;

/**
 * For what somebody else has written and staff send on: the server fills its tokens, and one that an outsider has hidden in
 * it would send them a report. Tags inside its name don't hide it, since the editor drops empty ones.
 */
export const withoutTokens = (quoted: string): string =>
  quoted.replace(/\[((?:[a-z]|<[^<>]*>)+[.|][^[\]]*)\]/gi, '($1)');
