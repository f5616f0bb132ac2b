// Functions that the scripts share. The scripts themselves run on the machine's Node.js, and start all tools with that of the
// project.
import { execFileSync, spawn } from 'node:child_process';
import { existsSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));
const modules = join(root, 'node_modules');
export const node = join(modules, '.bin', 'node');
const tool = (name) => join(modules, '.bin', name);

const changed = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0);

function newest(path) {
  const stats = statSync(path);
  if (!stats.isDirectory()) return stats.mtimeMs;
  return Math.max(stats.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))));
}

/** Installs the packages of the lock file, unless they are installed already. */
export function install() {
  const wanted = readFileSync(join(root, 'package-lock.json'), 'utf8');
  const note = join(modules, '.installed-lock.json');
  if (existsSync(note) && readFileSync(note, 'utf8') === wanted) return;
  console.log('Installing packages …');
  execFileSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { cwd: root, stdio: 'inherit' });
  writeFileSync(note, wanted);
}

/** Runs a tool of the project and waits until it ends. Throws if the tool fails. */
export function run(name, parameters = [], env = {}, output = 'inherit') {
  const child = start(name, parameters, env, output);
  return new Promise((resolve, reject) => {
    child.once('error', reject);
    child.once('exit', (code) =>
      code === 0 ? resolve() : reject(new Error(`${name} ${parameters.join(' ')} failed`)),
    );
  });
}

export function start(name, parameters = [], env = {}, output = 'inherit') {
  const script = name === 'node' ? [] : [tool(name)];
  return spawn(node, [...script, ...parameters], {
    cwd: root,
    stdio: ['inherit', output, 'inherit'],
    env: { ...process.env, PATH: `${join(modules, '.bin')}:${process.env.PATH}`, NG_CLI_ANALYTICS: 'false', ...env },
  });
}

/**
 * Builds the console unless nothing has changed since the last time. `sizes` prints the sizes of its files. Errors and warnings
 * are always printed.
 */
export async function build({ sizes = false } = {}) {
  const mark = join(root, 'dist', 'index.html.br');
  const started = new Date();
  const sources = ['src', 'public', 'scripts', 'angular.json', 'tsconfig.json', 'package-lock.json'];
  if (changed(mark) > Math.max(...sources.map((name) => newest(join(root, name))))) return;
  console.log('Building the console, this takes a minute or two');
  await run('node', ['scripts/icons.mjs']);
  const options = ['--progress=false', '--stats-json'];
  await run('ng', ['build', ...options], { NG_BUILD_OPTIMIZE_CHUNKS: 'false' }, sizes ? 'inherit' : 'ignore');
  await run('node', ['scripts/chunks.mjs']);
  await run('node', ['scripts/compress.mjs']);
  // Sets the time of the start, so that files that were saved during the build count as changed.
  utimesSync(mark, started, started);
}

/** Ends the script and prints only the text of the error, because the failed tool has already printed the details. */
export function ended(failure) {
  console.error(failure.message);
  process.exit(1);
}
