// Joins the pieces that `ng build` left in dist/ into the few files that are fetched together anyway.
//
// The build cuts shared code into a piece for every set of pages that needs it, so each new page would add requests to all
// others. Here every stage takes the pieces that its pages import and that no earlier stage has. What is left stays apart, and
// the frame gets a list of the files that each address needs.
import { createHash } from 'node:crypto';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { rolldown } from 'rolldown';

import { piecesByAddress } from './page-pieces.mjs';

/** By the ends of their paths: the lazily loaded sources that somebody passes on the way to each stage. */
const stages = {
  main: ['src/main.ts', 'app/login/login.page.ts', '@capacitor/preferences/dist/esm/web.js'],
  list: ['frame.routes.ts', 'record-manager.module.ts', 'list/first-view.page.ts', 'list/records.page.ts'],
  events: ['socket.io-client/build/esm/index.js'],
  notices: ['notices/shown-notices.ts'],
  controls: ['main-layout/main.routes.ts'],
  record: [
    'record-pages.routes.ts',
    'record-page/record.page.ts',
    'record-journey.component.ts',
    'guest-chat.service.ts',
  ],
  signing: ['public/document.module.ts', 'public/sign-document.page.ts'],
};
/** Pages that guests open. What they share with a later stage is kept apart from it, so that they load none of the console. */
const guestPages = ['public/document.module.ts', 'public/sign-document.page.ts', 'payment/payment.module.ts'];
/** A piece that this share of all pages and dialogs imports belongs to the common controls, which come after the list. */
const commonShare = 0.15;
/** In bytes: so does a piece that isn't worth a request of its own. */
const tooSmall = 2000;
/** These are fetched in a quiet moment: the browser compiles them whole there, rather than piece by piece at a click. */
const compiledAhead = ['controls', 'record'];
/** Stands in `icons.service.ts` where the drawings of the first list go. */
const iconsMark = '<defs></defs>';
/** Stands in `page-files.ts` where the files of each address go. */
const filesMark = '<page files>';

const statsFile = 'dist/browser-stats.json';
const { outputs } = JSON.parse(readFileSync(statsFile, 'utf8'));
const entries = Object.keys(outputs).filter((piece) => piece.endsWith('.js') && outputs[piece].entryPoint);
const main = entryOf('src/main.ts');
const pages = await piecesByAddress(resolve('dist', entryOf('frame.routes.ts')));
const stageOf = new Map();
const take = (stage, pieces) => pieces.forEach((piece) => stageOf.has(piece) || stageOf.set(piece, stage));
const piecesOf = (stage) => stages[stage].flatMap((source) => withImports(entryOf(source)));
take('main', piecesOf('main'));
take('list', piecesOf('list'));
take('events', piecesOf('events'));
take('notices', piecesOf('notices'));
take('controls', [...piecesOf('controls'), ...commonPieces()]);
takeSmall('controls');
take('record', piecesOf('record'));
const names = ['main', 'guests', 'list', 'events', 'notices', 'controls', 'record', 'signing'];
for (const piece of guestPages.flatMap((source) => withImports(entryOf(source)))) {
  if (names.indexOf(stageOf.get(piece)) > 0) stageOf.set(piece, 'guests');
}
take('signing', piecesOf('signing'));

/**
 * All files refer to the first one, so each has a new name in every version anyway. What these names share is the version's own,
 * and two letters tell them apart: that keeps the list of every page's files short. A digest of all files takes the mark's place,
 * so the same sources always give the same names.
 */
const versionMark = '_VERS_';
let fileCount = 0;
const nextName = (kind) => `${kind}-${versionMark}${(fileCount++).toString(36).padStart(2, '0')}.js`;
const joined = [];
const bundle = await rolldown({
  input: { main: join('dist', main) },
  preserveEntrySignatures: 'allow-extension',
  plugins: [{ name: 'pieces', load: (path) => (joined.push(path), withIcons(readFileSync(path, 'utf8'))) }],
});
const groups = names.map((name, index, all) => ({
  name,
  priority: all.length - index,
  test: (path) => (stageOf.get(basename(path)) ?? (path.startsWith('\0') && 'main')) === name,
}));
const { output } = await bundle.generate({
  minify: true,
  codeSplitting: { groups },
  entryFileNames: () => nextName('main'),
  chunkFileNames: () => nextName('chunk'),
});
await bundle.close();

for (const path of [...joined, statsFile]) rmSync(path);
const helpers = output.find(({ name }) => name === 'rolldown-runtime');
const signposts = new Map(output.flatMap(({ fileName, code }) => signpost(fileName, code)));
const start = output.find(({ isEntry }) => isEntry);
const pageFiles = [...pages].map(([address, pieces]) => {
  const letters = filesOf(pieces).map((name) => name.slice(-5, -3));
  // In order, they compress better.
  return `${address} ${letters.sort()}`;
});
const finished = output.flatMap(({ name, fileName, code }) => {
  if (signposts.has(fileName)) return [];
  const hint = compiledAhead.includes(name) ? '//# allFunctionsCalledOnLoad\n' : '';
  const text = withoutBlanks(pastSignposts(withHelpers(code))).replace(filesMark, () =>
    [versionMark, ...pageFiles].join(';'),
  );
  return [[fileName, hint + text]];
});
const version = createHash('sha256').update(finished.join()).digest('base64url').slice(0, 6);
const named = (text) => text.replaceAll(versionMark, version);
for (const [fileName, text] of finished) writeFileSync(join('dist', named(fileName)), named(text));
for (const { name, fileName, code } of output.filter(({ name }) => groups.some((group) => group.name === name))) {
  console.log(`${name}: ${named(fileName)}, ${Math.round(code.length / 1000)} kB`);
}
const page = readFileSync('dist/index.html', 'utf8').replaceAll(/<link rel="modulepreload"[^>]*>|\s*<!--.*?-->/g, '');
const preloads = start.imports
  .filter((file) => file !== helpers?.fileName)
  .map((file) => `<link rel="modulepreload" href="${file}">`)
  .join('');
const [styles] = /styles-\w+\.css/.exec(page);
writeFileSync(
  'dist/index.html',
  named(
    page
      .replace(main, start.fileName)
      .replace('</head>', `${preloads}</head>`)
      .replaceAll(styles, withoutUnread(styles)),
  ),
);

function entryOf(source) {
  const found = entries.filter((piece) => `/${outputs[piece].entryPoint}`.endsWith(`/${source}`));
  if (found.length !== 1)
    throw new Error(`scripts/bundle.mjs names ${source}, which ${found.length} lazy imports load`);
  return found[0];
}

/** The piece and all that must be there before it runs. */
function withImports(piece) {
  const found = new Set([piece]);
  for (const each of found) {
    for (const { path, kind } of outputs[each].imports) if (kind === 'import-statement') found.add(path);
  }
  return [...found];
}

/** All files that must be there before these pieces run, beside the first one. */
function filesOf(pieces) {
  const files = new Set(output.filter(({ moduleIds }) => moduleIds.some((id) => pieces.includes(basename(id)))));
  for (const { imports } of files) for (const file of output) if (imports.includes(file.fileName)) files.add(file);
  return [...files].filter((file) => file !== start && file !== helpers).map(({ fileName }) => fileName);
}

/** The bundler keeps its few lines of helpers in a file of their own, which would cost a request: who needs them gets a copy. */
function withHelpers(code) {
  if (!helpers) return code;
  const asMembers = (names) => names.replaceAll(' as ', ':');
  const value = helpers.code.replace(
    /export\{(.*?)\};?\s*$/,
    (_all, names) => `return{${names.replace(/(\w+) as (\w+)/g, '$2:$1')}}`,
  );
  return code.replace(/import(?:\{([^}]*)\}from)?"\.\/([^"]+)";/g, (all, names, file) => {
    if (file !== helpers.fileName) return all;
    return names ? `var{${asMembers(names)}}=(()=>{${value}})();` : '';
  });
}

/** A file that only hands on what another exports, under other names. */
function signpost(fileName, code) {
  const found = /^export\{([^}]*)\}from"\.\/([^"]+)";(import"[^"]*";|\s)*$/.exec(code);
  if (!found) return [];
  const [, exported, file] = found;
  const members = exported.split(',').map((each) => (/^\w+$/.test(each) ? [each, each] : each.split(' as ')));
  return [[fileName, { file, members: members.map(([inner, outer]) => `${outer}:e.${inner}`).join() }]];
}

/** Who loads such a file waits for two requests in a row: the other one is loaded instead. */
function pastSignposts(code) {
  return code.replace(/import\(`\.\/([^`]+)`\)/g, (all, name) => {
    const { file, members } = signposts.get(name) ?? {};
    return file ? `import(\`./${file}\`).then(e=>({${members}}))` : all;
  });
}

/** The kit's styles come with line breaks, which ours have lost by now. */
function withoutBlanks(code) {
  const shorter = (styles) => styles.replace(/\s*([{};,])\s*/g, '$1').replaceAll(': ', ':');
  return code.replace(/styles:\[`[^`]*\n[^`]*`/g, shorter);
}

/** The kit's theme names hundreds of values; those that nothing reads are left out. Gives the new file's name. */
function withoutUnread(styles) {
  const all = readFileSync(join('dist', styles), 'utf8');
  const read = new Set(
    [all, ...output.map(({ code }) => code)].flatMap((text) =>
      [...text.matchAll(/var\(--(?:%NS%)?([\w-]+)/g)].map(([, name]) => name),
    ),
  );
  const kept = all.replace(/--(mat-[\w-]+): ?([^;}]*;?)/g, (_all, name, value) =>
    read.has(name) ? `--${name}:${value}` : '',
  );
  const name = `styles-${createHash('sha256').update(kept).digest('hex').slice(0, 8)}.css`;
  rmSync(join('dist', styles));
  writeFileSync(join('dist', name), kept);
  return name;
}

function commonPieces() {
  const uses = Map.groupBy(entries.flatMap(withImports), (piece) => piece);
  return [...uses.keys()].filter((piece) => uses.get(piece).length >= commonShare * entries.length);
}

/**
 * Adds what isn't worth a request of its own, with all that it imports. Not what guests load, nor what only leads to a piece of
 * an earlier stage.
 */
function takeSmall(stage) {
  const onTheWay = new Set([...pages.values()].flat());
  const forGuests = guestPages.flatMap((source) => withImports(entryOf(source)));
  const added = (piece) => withImports(piece).filter((each) => !stageOf.has(each));
  const weight = (piece) => added(piece).reduce((bytes, each) => bytes + outputs[each].bytes, 0);
  const shared = entries.flatMap(withImports).filter((piece) => onTheWay.has(piece) || !entries.includes(piece));
  for (const piece of shared.sort((one, other) => outputs[one].bytes - outputs[other].bytes)) {
    if (weight(piece) < tooSmall && !added(piece).some((each) => forGuests.includes(each))) take(stage, added(piece));
  }
}

/** The icons that the first list names come with its code; the file with all of them is fetched when another is shown. */
function withIcons(code) {
  if (!code.includes(iconsMark)) return code;
  const listCode = piecesOf('list')
    .filter((piece) => stageOf.get(piece) === 'list')
    .map((piece) => readFileSync(join('dist', piece), 'utf8'))
    .join();
  const drawings = [...readFileSync('.generated/icons.svg', 'utf8').matchAll(/<svg id="([^"]+)".*?<\/svg>/g)]
    .filter(([, name]) => listCode.includes(`"${name}"`))
    // Within a page they need no namespace, and the kit gives them their size.
    .map(([drawing]) => drawing.replaceAll(/ (xmlns|width|height)="[^"]*"/g, '').replaceAll('"', '\\"'));
  return code.replace(iconsMark, () => `<defs>${drawings.join('')}</defs>`);
}
