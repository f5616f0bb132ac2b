/**
 * What the names of all files share, then each address with the two letters by which the files of its page differ. The build
 * reads them off the routes and puts them in here (`scripts/bundle.mjs`).
 */
const list = '<page files>';

const asked = new Set<string>();

/** Asks for all files of the page at once. Else each would be asked for only when the one before has come and run. */
export function preloadPage(address: string): void {
  const [version, ...pages] = list.split(';');
  const page = pages.map((line) => line.split(' ')).find(([pattern]) => RegExp(`^${pattern}/?$`).test(address));
  for (const file of page?.[1]?.split(',') ?? []) {
    if (asked.has(file)) continue;
    asked.add(file);
    const link = document.createElement('link');
    link.rel = 'modulepreload';
    link.href = `chunk-${version}${file}.js`;
    document.head.append(link);
  }
}
