/** The refusal of a save that is based on something older than what is stored. */
export const changedMeanwhile = 'Somebody else has just changed this. Please try again.';
