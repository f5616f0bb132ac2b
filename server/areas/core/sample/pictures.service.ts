import { join } from 'node:path';

import type { Server } from '../../../platform/server.ts';

/** The name in the file store of a picture that comes with the sample data; it belongs to the first customer. */
export function samplePicture({ files }: Server, name: string): string {
  const fileName = `${name}.png`;
  return (files.find(fileName) ?? files.addSample(join(import.meta.dirname, 'pictures', fileName), fileName, 1))
    .fileName;
}
