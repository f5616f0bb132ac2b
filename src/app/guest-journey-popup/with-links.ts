/** Turns the web addresses in a text into links; those inside a tag or a link stay as they are. */
export const withLinks = (html: string): string =>
  html.replace(
    /<a\b[^<>]*>[^<]*|<[a-z/][^<>]*>|\b((?:https?:\/\/|www\.)[^\s<>"]*[^\s<>".,;:!?)])/gi,
    (found, address?: string) =>
      address ? `<a href="${/^www/i.test(address) ? 'https://' : ''}${address}">${address}</a>` : found,
  );
