/** What every browser shows: others call a phone's .heic a picture too. */
export const isPicture = ({ type }: File): boolean =>
  /^image\/(a?png|jpe?g|gif|webp|avif|bmp|svg\+xml|x-icon|vnd\.microsoft\.icon)$/.test(type);

export const noPicture = (names: string[]) => `Invalid file. Only image files accepted: ${names.join(', ')}`;

/** Fails for what this browser can't show, whatever the file's name says. */
export async function decodedPicture(file: File): Promise<HTMLImageElement> {
  const src = URL.createObjectURL(file);
  try {
    const picture = Object.assign(new Image(), { src });
    await picture.decode();
    return picture;
  } finally {
    URL.revokeObjectURL(src);
  }
}

/** Fails with a sentence for what would be a broken picture to somebody. */
export async function demandPicture(file: File): Promise<void> {
  const isShown = (!file.type || isPicture(file)) && (await decodedPicture(file).catch(() => undefined));
  if (!isShown) throw noPicture([file.name]);
}
