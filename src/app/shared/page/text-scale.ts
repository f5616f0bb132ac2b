/** The user's text size in the browser's settings, relative to the default. (Unit tests have no style sheet and give 1.) */
const textScale = parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 || 1;

/** Converts a length for the default text size to pixels for the user's text size. It matches lengths in rem in the styles. */
export const scaled = (pixels: number): number => pixels * textScale;
