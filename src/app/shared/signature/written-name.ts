import type { PointGroup } from 'signature_pad';

const lineHeight = 1;
const largest = 80;
const pen = {
  penColor: 'black',
  dotSize: lineHeight / 2,
  minWidth: 0.5,
  maxWidth: 1.5,
  velocityFilterWeight: 0.7,
  compositeOperation: 'source-over',
} as const;

/**
 * A name in a handwriting font, as strokes for the signature pad. The text is drawn, and each run of dark pixels in a row
 * becomes one stroke. So it works for all alphabets.
 */
export function writtenName(name: string, { width, height }: HTMLCanvasElement): PointGroup[] {
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  const write = (size: number) => {
    context.font = `italic ${size}px "Segoe Script", "Snell Roundhand", "Brush Script MT", cursive`;
    return context.measureText(name).width;
  };
  write(Math.min(largest, (largest * width * 0.9) / write(largest)));
  Object.assign(context, { textAlign: 'center', textBaseline: 'middle' });
  context.fillText(name, width / 2, height / 2);

  const { data } = context.getImageData(0, 0, width, height);
  const strokes: PointGroup[] = [];
  for (let y = 0; y < height; y += lineHeight) {
    let start = -1;
    for (let x = 0; x <= width; x++) {
      const isInk = x < width && data[(y * width + x) * 4 + 3]! > 127;
      if (isInk && start < 0) start = x;
      if (isInk || start < 0) continue;
      strokes.push({ ...pen, points: [start, x - 1].map((end) => ({ x: end, y, pressure: 0.5, time: 0 })) });
      start = -1;
    }
  }
  return strokes;
}
