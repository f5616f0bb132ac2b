/** An amount as people write it, "$1,200", without what only helps to read it. A comma in "0,125" isn't that. */
export function plainAmount(text: string): string {
  const plain = text.replace(/[$\s]/g, '');
  return /^[-+]?[1-9]\d*(,\d{3})+(\.\d*)?$/.test(plain) ? plain.replaceAll(',', '') : plain;
}

/** `NaN` where it is none. */
export function writtenAmount(text: string): number {
  const plain = plainAmount(text);
  return /[^\d.+-]/.test(plain) || text.trim() === '$' ? NaN : Number(plain);
}
