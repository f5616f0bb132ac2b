type Text = string | null | undefined;

const { compare } = new Intl.Collator(undefined, { numeric: true });

/** In the order of the alphabet, room 9 before 10: `labels.toSorted(byText(({ tagName }) => tagName))`. */
export const byText =
  <T>(textOf: (row: T) => Text) =>
  (one: T, other: T): number =>
    compare(textOf(one) ?? '', textOf(other) ?? '');

/** The same by the codes of the capital letters, as the lists of labels and recipients are ordered. */
export const byCapitals =
  <T>(textOf: (row: T) => Text) =>
  (one: T, other: T): number => {
    const [first, second] = [(textOf(one) ?? '').toUpperCase(), (textOf(other) ?? '').toUpperCase()];
    return Number(first > second) - Number(first < second);
  };
