import type { NavigationEntry } from './navigation';

/** A page belongs to an entry if at least this many parts of their addresses are equal, as in `/main/<area>/<page>`. */
const pageDepth = 4;

/** The navigation entry of the shown page. For a stay, it is the record view whose list was shown last. */
export function currentEntry(
  entries: NavigationEntry[],
  shown: string,
  viewId: number | null,
): NavigationEntry | undefined {
  const parts = shown
    .replace(/^\/main\/records\/contact\/.*/, '/main/records/contacts')
    .replace(/^\/main\/records\/(?!contacts\b)[^/]+\/(\d+|new)$/, `/main/records/${viewId}/list`)
    .replace(/^\/main\/administration\/room\/.*/, '/main/administration/rooms')
    .split('/');
  const nearness = ({ path }: { path: string }): number => {
    const own = path.split('/');
    const shared = own.findIndex((part, place) => part !== parts[place]);
    if (shared < 0) return own.length + 0.5;
    return shared < pageDepth ? 0 : shared;
  };
  const scores = entries.map((entry) => Math.max(...[entry, ...(entry.actions ?? [])].map(nearness)));
  const best = Math.max(...scores);
  return best > 0 ? entries[scores.indexOf(best)] : undefined;
}
