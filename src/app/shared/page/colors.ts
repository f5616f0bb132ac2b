// Text colours for backgrounds that the customer has chosen. They follow from the luminance, so that the text is readable
// (WCAG).

const barAlpha = 0xa0 / 0xff;
const darkInk = '#14181f';

/** A colour as "#rrggbb". Anything else becomes black. */
function sixDigits(color: string | undefined): string {
  const long = (color ?? '').replace(/^#(\w)(\w)(\w)$/, '#$1$1$2$2$3$3');
  return /^#[\da-f]{6}$/i.test(long) ? long : '#000000';
}

/** The relative luminance (WCAG) of a colour with this opacity on a white background. */
export function luminance(color: string, alpha = 1): number {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const part = (parseInt(color.slice(at, at + 2), 16) / 255) * alpha + 1 - alpha;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Black or white text, whichever has a contrast of 4.5 or more. On light backgrounds, a softer black is enough. */
function inkOn(color: string, alpha: number): string {
  const ground = luminance(color, alpha);
  return ground > 0.25 ? darkInk : ground > 0.179 ? '#000000' : '#ffffff';
}

export function solidColors(color: string | undefined) {
  const background = sixDigits(color);
  return { background, ink: inkOn(background, 1) };
}

function newBarColors(color: string | undefined) {
  const border = sixDigits(color);
  return { border, background: `${border}a0`, ink: inkOn(border, barAlpha) };
}

/** A cache: thousands of bars share a few colours. */
const barColorsOf = new Map<string | undefined, ReturnType<typeof newBarColors>>();

/** The colours of a bar on the dashboard, and of its sample in the legend. The background is partly transparent. */
export function barColors(color: string | undefined) {
  if (!barColorsOf.has(color)) barColorsOf.set(color, newBarColors(color));
  return barColorsOf.get(color)!;
}

/** The text colour for a label's chip. Without a colour of its own, the chip is grey. */
export const labelInk = (color: string | null | undefined): string => solidColors(color || '#555').ink;
