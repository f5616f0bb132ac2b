// Joins the hundreds of small chunks of `ng build` into fewer files. Angular's build can do this too, but then the first list of
// stays needs 76 requests instead of 23. So `tools.mjs` switches that off, and Vite joins them.
import { globSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { build } from 'vite';

const statsFile = 'dist/browser-stats.json';
const { outputs } = JSON.parse(readFileSync(statsFile, 'utf8'));
const chunkOf = new Map(Object.entries(outputs).map(([chunk, { entryPoint }]) => [entryPoint, chunk]));

/** The chunks with these source files, and all chunks that they import. */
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
/** Each group becomes one file. A chunk belongs to the first group that contains it. */
const groups = [
  // Code that the guests' pages and the first list share. It is small, so it comes with the login page. Otherwise, one of them
  // would have to load the file of the other.
  group('main', login.union(guests.intersection(list))),
  group('list', list),
  // Loaded before it is needed, so that the user can be told about a lost connection.
  group('notices', chunksOf('src/app/core/notices/shown-notices.ts')),
  group('guests', guests),
  group('forms', chunksOf('src/app/main-layout/main.routes.ts')),
  // Code that six or more files share.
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
