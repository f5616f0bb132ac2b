/** Joins names: "Ann Lee, Bob Ray and 3 others". Duplicates are left out. */
export function inWords(all: readonly string[]): string {
  const names = [...new Set(all)];
  const [shown, more] = names.length > 6 ? [names.slice(0, 5), names.length - 5] : [names, 0];
  return new Intl.ListFormat('en').format(more ? [...shown, `${more} others`] : shown);
}
