/** A named value of a keyword, as plain text and as HTML. */
export interface KeywordPlaceholder {
  keywordPlaceholderId: number;
  placeholderName: string;
  placeholderText?: string | null;
  placeholderHtml?: string | null;
}

/** A keyword that guests can send, and the stored message with which it is answered. */
export interface KeywordResponse {
  customerKeywordId?: number;
  keyword?: string;
  customerMessageId?: number;
  placeholders: KeywordPlaceholder[];
  customerId?: number;
}
