/** The values of a filter by status. They are stored on devices, so don't change them. */
export const [all, active, inactive] = [-1, 1, 2];

/** The choices for an `app-list-choice`. */
export const statusChoices = [
  [all, 'All'],
  [active, 'Active'],
  [inactive, 'In-active'],
];
