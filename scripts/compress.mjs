// Writes compressed copies beside every text file of the built console, which the server prefers.
import { globSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const compress = promisify(brotliCompress);
const files = globSync('dist/**/*.{js,mjs,css,html,svg,json,wasm}');
await Promise.all(
  files.map(async (file) => {
    const contents = await readFile(file);
    // Over plain HTTP, browsers take brotli from their own machine only.
    await writeFile(`${file}.gz`, await promisify(gzip)(contents, { level: 9 }));
    const quality = contents.length > 1_000_000 ? 8 : 11;
    await writeFile(`${file}.br`, await compress(contents, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } }));
  }),
);
