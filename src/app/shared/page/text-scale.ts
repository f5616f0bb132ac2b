/** How much larger than usual the browser draws text, as its user has set it. Without a stylesheet there is no size. */
const textScale = parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 || 1;

/** A length that is reckoned with in pixels, where the styles have it in rem: rows grow with the text in them. */
export const scaled = (pixels: number): number => pixels * textScale;
