// Joins the hundreds of small chunks of `ng build` into few files: Angular's build has no setting for that, Vite has.
import { globSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { build } from 'vite';

const statsFile = 'dist/browser-stats.json';
const { outputs } = JSON.parse(readFileSync(statsFile, 'utf8'));
const chunkOf = new Map(Object.entries(outputs).map(([chunk, { entryPoint }]) => [entryPoint, chunk]));

/** The chunks with these sources, and all that these import. */
function chunksOf(...sources) {
  const found = new Set();
  for (const source of sources) {
    if (!chunkOf.has(source)) throw new Error(`scripts/chunks.mjs names ${source}, which nothing loads lazily`);
    found.add(chunkOf.get(source));
  }
  for (const chunk of found) {
    for (const { path, kind } of outputs[chunk].imports) if (kind === 'import-statement') found.add(path);
  }
  return found;
}

const login = chunksOf(
  'src/main.ts',
  'src/app/login/login.page.ts',
  'node_modules/@capacitor/preferences/dist/esm/web.js',
);
const guests = chunksOf(
  'src/app/documents/public/document.module.ts',
  'src/app/documents/public/sign-document.page.ts',
);
const list = chunksOf(
  'src/app/main-layout/frame.routes.ts',
  'src/app/record-manager/record-manager.module.ts',
  'src/app/record-manager/list/first-view.page.ts',
  'src/app/record-manager/list/records.page.ts',
);
const record = chunksOf(
  'src/app/record-manager/record-pages.routes.ts',
  'src/app/record-manager/record-page/record.page.ts',
  'src/app/record-manager/record-page/journey/record-journey.component.ts',
  'src/app/records/guest-chat.service.ts',
);

const group = (name, chunks) => ({ name, test: (path) => chunks.has(basename(path)) });
/** One file each. A chunk belongs to the first that takes it. */
const groups = [
  // What guests and the first list have in common is little: it comes with the login page, so that neither loads the other.
  group('main', login.union(guests.intersection(list))),
  group('list', list),
  // They are fetched before they are needed, so that a lost connection can be told.
  group('notices', chunksOf('src/app/core/notices/shown-notices.ts')),
  group('guests', guests),
  group('forms', chunksOf('src/app/main-layout/main.routes.ts')),
  // Browsers fetch six files at a time.
  { name: 'common', minShareCount: 6 },
  group('record', record),
];

const [main] = chunksOf('src/main.ts');
const withSourceMap = {
  name: 'source-map',
  load: (path) =>
    outputs[basename(path)] && { code: readFileSync(path, 'utf8'), map: readFileSync(`${path}.map`, 'utf8') },
};
const { output } = await build({
  configFile: false,
  root: 'dist',
  logLevel: 'error',
  plugins: [withSourceMap],
  worker: { rolldownOptions: { output: { entryFileNames: 'worker-[hash].js' } } },
  build: {
    write: false,
    target: 'esnext',
    sourcemap: 'hidden',
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: { main: join('dist', main) },
      preserveEntrySignatures: 'allow-extension',
      output: {
        entryFileNames: 'main-[hash].js',
        chunkFileNames: 'chunk-[hash].js',
        codeSplitting: { groups },
      },
    },
  },
});

for (const path of [statsFile, ...globSync('dist/{main,chunk,worker}-*')]) rmSync(path);
for (const { fileName, code, source } of output) writeFileSync(join('dist', fileName), code ?? source);
const page = readFileSync('dist/index.html', 'utf8');
const { fileName } = output.find(({ isEntry }) => isEntry);
writeFileSync('dist/index.html', page.replaceAll(/<link rel="modulepreload"[^>]*>/g, '').replace(main, fileName));
