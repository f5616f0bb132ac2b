/** A place by its names from the state down: `['MA', 'Suffolk']`. */
export type PlacePath = readonly string[];

/**
 * The place that follows, or nothing after the last. Where a list ends, the walk goes up until an entry follows, and from
 * there one level down; an entry with nothing below it is passed over.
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
