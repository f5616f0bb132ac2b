/** Whether all browsers can show this type of picture. They can't show HEIC files from phones, for example. */
export const isPicture = ({ type }: File): boolean =>
  /^image\/(a?png|jpe?g|gif|webp|avif|bmp|svg\+xml|x-icon|vnd\.microsoft\.icon)$/.test(type);

export const noPicture = (names: string[]) => `Invalid file. Only image files accepted: ${names.join(', ')}`;

/** Decodes a picture. It fails if the browser can't show the file, whatever its name is. */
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

/** Throws a sentence for the user if the file isn't a picture that all browsers can show. */
export async function demandPicture(file: File): Promise<void> {
  const isShown = (!file.type || isPicture(file)) && (await decodedPicture(file).catch(() => undefined));
  if (!isShown) throw noPicture([file.name]);
}
