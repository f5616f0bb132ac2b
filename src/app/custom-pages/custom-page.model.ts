/** A titled page of formatted text, which may hold placeholders. */
export interface CustomPage {
  /** A page that isn't saved yet has none. */
  customPageId?: number;
  customPageTitle?: string | null;
  customPageHtml?: string | null;
}
