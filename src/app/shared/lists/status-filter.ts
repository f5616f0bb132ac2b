/** What a list's filter by status holds; the device keeps these numbers. */
export const [all, active, inactive] = [-1, 1, 2];

/** For its `app-list-choice`. */
export const statusChoices = [
  [all, 'All'],
  [active, 'Active'],
  [inactive, 'In-active'],
];
