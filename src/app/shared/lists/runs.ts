/** Neighbours that agree in `keyOf`, in the order of the list: a key that comes back later begins a run of its own. */
export function runsOf<T>(rows: readonly T[], keyOf: (row: T) => unknown): [T, ...T[]][] {
  const runs: [T, ...T[]][] = [];
  for (const row of rows) {
    const last = runs.at(-1);
    if (last && keyOf(last[0]) === keyOf(row)) last.push(row);
    else runs.push([row]);
  }
  return runs;
}
