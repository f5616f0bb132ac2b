// Writes a compressed copy beside every text file of the built console, which the server prefers.
import { globSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';

const compress = promisify(brotliCompress);
const files = globSync('dist/**/*.{js,css,html,svg,json}');
await Promise.all(
  files.map(async (file) => {
    const contents = await readFile(file);
    const quality = contents.length > 1_000_000 ? 8 : 11;
    await writeFile(`${file}.br`, await compress(contents, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } }));
  }),
);
