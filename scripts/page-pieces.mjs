// Which pieces of the built console each page needs. The routes themselves tell it, so a new page is named nowhere else.
import { JSDOM } from 'jsdom';

/**
 * Gives the pieces by address, in the order in which the router tries these. `frame` is the file with the routes below
 * `/main`. An address is written as a regular expression.
 */
export async function piecesByAddress(frame) {
  // What is loaded here expects to run in a browser.
  const { window } = new JSDOM('', { url: 'http://localhost/' });
  for (const name of Object.getOwnPropertyNames(window)) if (!(name in globalThis)) globalThis[name] = window[name];

  const found = new Map();
  const note = (address, pieces) => found.has(address) || found.set(address, pieces);
  const [routes] = Object.values(await import(frame));
  await visit(routes, '/main', []);
  window.close();
  /** A redirection needs what its target needs. */
  const piecesAt = (address) => {
    const pieces = found.get(address) ?? [];
    return typeof pieces === 'string' ? piecesAt(pieces) : pieces;
  };
  return new Map([...found.keys()].map((address) => [address, piecesAt(address)]));

  async function visit(routes, parent, before) {
    for (const { path, redirectTo, children, component, loadComponent, loadChildren } of routes) {
      const address = path ? `${parent}/${path}`.replace('/**', '.*').replaceAll(/:\w+/g, '[^/]+') : parent;
      if (redirectTo !== undefined) {
        note(address, redirectTo.startsWith('/') ? redirectTo : `${parent}/${redirectTo}`);
        continue;
      }
      const load = loadChildren ?? loadComponent;
      const [, ...loaded] = /import\("\.\/([^"]+)"\)/.exec(load) ?? [];
      if (load && !loaded.length) throw new Error(`The route ${address} has to name its file itself: import('…')`);
      const pieces = [...before, ...loaded];
      await visit(children ?? (loadChildren ? routesIn(await loadChildren()) : []), address, pieces);
      if (component ?? loadComponent) note(address, pieces);
    }
  }
}

/** Of a module, those that it gives the router. */
const routesIn = (loaded) =>
  Array.isArray(loaded)
    ? loaded
    : loaded.ɵinj.imports.flatMap(({ providers = [] }) => providers).flatMap(({ useValue = [] }) => useValue);
