/** Letters that Unicode doesn't decompose into a plain letter and an accent, and the curly quotes that phones type. */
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

/** A text for searching: in lower case and without accents. */
export function fold(text: string | number | null | undefined): string {
  const lower = `${text ?? ''}`.toLowerCase();
  // Most texts have only plain letters. This shortcut matters, because long lists are searched at every key.
  if (!/[^ -~]/.test(lower)) return lower;
  return lower
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[øłđıßæœ’‘]/g, (sign) => others[sign]!);
}
