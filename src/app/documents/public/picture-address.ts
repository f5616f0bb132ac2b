import { decodedPicture } from '../../shared/files/shown-picture';

const largestAsItIs = 1_000_000;
const longestSide = 1800;

/**
 * Converts a chosen picture into a data URL. Large pictures, and formats that a PDF can't contain, are converted to a smaller
 * JPEG.
 */
export async function pictureAddress(file: File): Promise<string> {
  const picture = await decodedPicture(file);
  if (['image/png', 'image/jpeg'].includes(file.type) && file.size <= largestAsItIs) return read(file);
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height));
  const [width, height] = [Math.ceil(picture.width * scale), Math.ceil(picture.height * scale)];
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, width, height);
  pen.drawImage(picture, 0, 0, width, height);
  return canvas.toDataURL('image/jpeg', 0.85);
}

const read = (file: File) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
