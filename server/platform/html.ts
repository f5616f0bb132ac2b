/** Text that stands in HTML as what it is. */
export const escapeHtml = (text: string): string =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

/** The same, with its line breaks. */
export const textAsHtml = (text: string): string => escapeHtml(text).replace(/\r?\n/g, '<br>');

/** HTML without its tags. No "<" is allowed inside a tag: a long run of them would take seconds to search. */
export const withoutTags = (html: string): string => html.replace(/<[^<>]+>/g, ' ').trim();
