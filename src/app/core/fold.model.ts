/** Letters and signs that aren't a plain one with an accent; phones type the last ones for an apostrophe. */
const others: Record<string, string> = {
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ı: 'i',
  ß: 'ss',
  æ: 'ae',
  œ: 'oe',
  '’': "'",
  '‘': "'",
};

/** A text as searches compare it: without accents and capitals. */
export function fold(text: string | number | null | undefined): string {
  const lower = `${text ?? ''}`.toLowerCase();
  // Most texts need no more, and long lists are searched with each letter.
  if (!/[^ -~]/.test(lower)) return lower;
  return lower
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[øłđıßæœ’‘]/g, (sign) => others[sign]!);
}
