/** The names of a place, beginning with the state, e.g. `['MA', 'Suffolk']`. */
export type PlacePath = readonly string[];

/**
 * Finds the next place, e.g. the next county. After the last entry of a list, it continues with the next entry of a higher
 * level and goes one level down there. Entries without places below them are skipped. Undefined after the last place.
 */
export function nextPlace(
  place: PlacePath,
  namesIn: (above: PlacePath) => Promise<readonly string[]>,
): Promise<PlacePath | undefined> {
  async function next(above: PlacePath, after: string | undefined, goingDown: boolean): Promise<PlacePath | undefined> {
    const names = await namesIn(above);
    const following = names[after === undefined ? 0 : names.indexOf(after) + 1];
    if (following === undefined) return above.length ? next(above.slice(0, -1), above.at(-1), true) : undefined;
    return goingDown ? next([...above, following], undefined, false) : [...above, following];
  }
  return next(place.slice(0, -1), place.at(-1), false);
}
