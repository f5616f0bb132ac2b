/** A page with a title and formatted text, which may contain placeholders. */
export interface CustomPage {
  /** Undefined for a new page. */
  customPageId?: number;
  customPageTitle?: string | null;
  customPageHtml?: string | null;
}
