/** An amount as people write it, "$1,200", without what only helps to read it. */
export const plainAmount = (text: string): string => text.replace(/[$\s]|,(?=\d{3}(?!\d))/g, '');

/** `NaN` where it is none. */
export function writtenAmount(text: string): number {
  const plain = plainAmount(text);
  return /[^\d.+-]/.test(plain) ? NaN : Number(plain);
}
