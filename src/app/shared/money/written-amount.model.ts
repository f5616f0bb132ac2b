/** An amount as people write it, "$1,200", without what only helps to read it. */
export const plainAmount = (text: string): string => text.replace(/[$\s]|,(?=\d{3})/g, '');

/** `NaN` where it is none. */
export const writtenAmount = (text: string): number => Number(plainAmount(text));
