// Customers choose any colour; what is written on it is chosen to be read.

const barAlpha = 0xa0 / 0xff;
const darkInk = '#14181f';

/** Black for what isn't a colour. */
function sixDigits(color: string | undefined): string {
  const long = (color ?? '').replace(/^#(\w)(\w)(\w)$/, '#$1$1$2$2$3$3');
  return /^#[\da-f]{6}$/i.test(long) ? long : '#000000';
}

/** Of the colour laid over white with this opacity. */
export function luminance(color: string, alpha = 1): number {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const part = (parseInt(color.slice(at, at + 2), 16) / 255) * alpha + 1 - alpha;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Black or white reaches a contrast of 4.5 on everything; a light ground can afford a softer black. */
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

/** Many bars share a few colours. */
const barColorsOf = new Map<string | undefined, ReturnType<typeof newBarColors>>();

/** A bar, and its swatch in the legend, lets white shine through. */
export function barColors(color: string | undefined) {
  if (!barColorsOf.has(color)) barColorsOf.set(color, newBarColors(color));
  return barColorsOf.get(color)!;
}

/** What is written on a label's chip, which is grey without a colour of its own. */
export const labelInk = (color: string | null | undefined): string => solidColors(color || '#555').ink;
