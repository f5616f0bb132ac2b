/** Removes the dollar sign, spaces and thousands separators from a typed amount. The comma in "0,125" isn't a separator. */
export function plainAmount(text: string): string {
  const plain = text.replace(/[$\s]/g, '');
  return /^[-+]?[1-9]\d*(,\d{3})+(\.\d*)?$/.test(plain) ? plain.replaceAll(',', '') : plain;
}

/** The number for a typed amount, or `NaN` if it isn't one. */
export function writtenAmount(text: string): number {
  const plain = plainAmount(text);
  return /[^\d.+-]/.test(plain) || text.trim() === '$' ? NaN : Number(plain);
}
