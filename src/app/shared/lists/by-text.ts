type Text = string | null | undefined;

const { compare } = new Intl.Collator(undefined, { numeric: true });

/** Sorts by a text, with room 9 before room 10: `labels.toSorted(byText(({ tagName }) => tagName))`. */
export const byText =
  <T>(textOf: (row: T) => Text) =>
  (a: T, b: T): number =>
    compare(textOf(a) ?? '', textOf(b) ?? '');

/** Sorts by the character codes of the text in capitals. The lists of labels and of recipients are ordered in this way. */
export const byCapitals =
  <T>(textOf: (row: T) => Text) =>
  (a: T, b: T): number => {
    const [first, second] = [(textOf(a) ?? '').toUpperCase(), (textOf(b) ?? '').toUpperCase()];
    return Number(first > second) - Number(first < second);
  };
