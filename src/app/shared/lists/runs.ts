/** Groups neighbouring rows with the same key. If a key appears again later in the list, it starts a new group. */
export function runsOf<T>(rows: readonly T[], keyOf: (row: T) => unknown): [T, ...T[]][] {
  const runs: [T, ...T[]][] = [];
  for (const row of rows) {
    const last = runs.at(-1);
    if (last && keyOf(last[0]) === keyOf(row)) last.push(row);
    else runs.push([row]);
  }
  return runs;
}
