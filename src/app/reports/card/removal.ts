/**
 * Builds the question asked before a report is removed.
 */
export const removalQuestion = (name: string) => ({
  title: 'Remove Report',
  message: `Are you sure you want to remove this report? (${name})`,
});
