// Writes compressed copies of all text files of the built console. The server sends these copies.
import { globSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const compress = promisify(brotliCompress);
const files = globSync('dist/**/*.{js,mjs,css,html,svg,json,wasm}');
await Promise.all(
  files.map(async (file) => {
    const contents = await readFile(file);
    // Over plain HTTP, browsers accept brotli only from their own machine. All others need gzip.
    await writeFile(`${file}.gz`, await promisify(gzip)(contents, { level: 9 }));
    const quality = contents.length > 1_000_000 ? 8 : 11;
    await writeFile(`${file}.br`, await compress(contents, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } }));
  }),
);
