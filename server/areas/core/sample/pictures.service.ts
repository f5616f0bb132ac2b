import { join } from 'node:path';

import type { Server } from '../../../platform/server.ts';

/** Stores a picture of the sample data and returns its file name. It belongs to the first customer. */
export function samplePicture({ files }: Server, name: string): string {
  const fileName = `${name}.png`;
  return (files.find(fileName) ?? files.addSample(join(import.meta.dirname, 'pictures', fileName), fileName, 1))
    .fileName;
}
