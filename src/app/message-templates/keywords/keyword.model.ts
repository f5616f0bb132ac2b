/** One named value of a keyword, in plain text and as HTML. */
export interface KeywordPlaceholder {
  keywordPlaceholderId: number;
  placeholderName: string;
  placeholderText?: string | null;
  placeholderHtml?: string | null;
}

/** A word that guests send, and the stored message that answers it. */
export interface KeywordResponse {
  customerKeywordId?: number;
  keyword?: string;
  customerMessageId?: number;
  placeholders: KeywordPlaceholder[];
  customerId?: number;
}
