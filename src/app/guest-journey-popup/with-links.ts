/** Converts web addresses in a text into links, except inside HTML tags and existing links. */
export const withLinks = (html: string): string =>
  html.replace(
    /<a\b[^<>]*>[^<]*|<[a-z/][^<>]*>|\b((?:https?:\/\/|www\.)[^\s<>"]*[^\s<>".,;:!?)])/gi,
    (found, address?: string) =>
      address ? `<a href="${/^www/i.test(address) ? 'https://' : ''}${address}">${address}</a>` : found,
  );
