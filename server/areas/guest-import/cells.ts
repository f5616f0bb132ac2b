import { DateTime } from 'luxon';

import { dateIn, plainName } from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { LabelValueType as type, type LabelValue } from '../../../src/app/labels/label.model.ts';
import type { Asker } from '../../platform/owned.ts';
import { Refusal } from '../../platform/refusal.ts';
import { listValues, type StoredLabel } from '../labels/labels.service.ts';
import { readLabelValue } from '../records/label-values.service.ts';

const withYear = ['M/d/', 'M-d-', 'd.M.', 'd-MMM-', 'd MMM ', 'd MMMM ', 'MMM d, ', 'MMMM d, ', 'MMM d ', 'MMMM d '];
const dayFormats = ['yyyy-M-d', 'yyyy/M/d', 'yyyyMMdd', ...withYear.flatMap((start) => [`${start}yyyy`, `${start}yy`])];

interface Choosing<T> {
  had?: (name: string, entry: T) => boolean;
  /** The advice in the error if no entry has this name. */
  ifNone?: string;
  /** The advice in the error if several entries have this name. */
  ifMany?: string;
}

/** The cells of one row by their column title. An empty cell gives undefined, and an invalid one throws an error. */
export class Cells {
  readonly #texts: Map<string, string>;

  constructor(row: Record<string, unknown>) {
    const texts = Object.entries(row).map(([head, cell]) => [plainName(head), String(cell ?? '').trim()] as const);
    this.#texts = new Map(texts.filter(([, text]) => text));
  }

  text(head: string): string | undefined {
    return this.#texts.get(plainName(head));
  }

  /** Reads a date and returns it as "YYYY-MM-DD". In "3/5/2031" the month comes first, in "5.3.2031" the day. */
  day(head: string): string | undefined {
    const text = this.text(head);
    if (!text) return undefined;
    // A date cell without a date format contains the number of days that spreadsheets count.
    if (/^[1-6]\d{4}(\.\d+)?$/.test(text))
      return DateTime.utc(1899, 12, 30)
        .plus({ days: Math.floor(+text) })
        .toISODate()!;
    for (const format of dayFormats) {
      const day = DateTime.fromFormat(dateIn(text), format, { zone: 'utc', locale: 'en-US' });
      if (day.isValid && day.year >= 1900) return day.toISODate();
    }
    throw wrong(head, text, 'is no date');
  }

  /** All cells in lower case and without accents, and the dates of these columns in one format. So two rows can be compared. */
  plain(...days: string[]): Record<string, string> {
    const texts = [...this.#texts].map(([head, text]) => [head, plainName(text)]);
    return Object.fromEntries([...texts, ...days.flatMap((head) => [[plainName(head), this.day(head)]])]);
  }

  /** Reads a date of birth. A two-digit year is in the past: "5/1/55" is 1955. */
  birthday(head: string): string | undefined {
    const day = this.day(head);
    if (!day || new Date(day) < new Date()) return day;
    if (/\d{4}/.test(this.text(head)!)) throw wrong(head, this.text(head)!, 'lies in the future');
    return `${Number(day.slice(0, 4)) - 100}${day.slice(4)}`;
  }

  /** Finds the entry with the name in this cell, or else the one that had this name before. */
  choice<T>(
    head: string,
    entries: () => readonly T[],
    namesOf: (entry: T) => unknown,
    { had = () => false, ifNone, ifMany }: Choosing<T> = {},
  ): T | undefined {
    const text = this.text(head);
    if (!text) return undefined;
    const wanted = plainName(text);
    let fitting = entries().filter((entry) => [namesOf(entry)].flat().some((name) => plainName(name) === wanted));
    if (!fitting.length) fitting = entries().filter((entry) => had(text, entry));
    const [entry, ...others] = fitting;
    if (entry && !others.length) return entry;
    const fault = entry ? ['fits more than one', ifMany] : ['is not known', ifNone];
    throw wrong(head, text, fault.filter(Boolean).join(': '));
  }

  /** The label values of this row, from the columns that are named after labels. */
  labels(asker: Asker, labels: StoredLabel[]): LabelValue[] {
    const filled = labels.filter(({ tagName }) => this.text(tagName));
    return filled.flatMap((label) => readLabelValue(asker, label.id, this.#labelValue(asker, label)) ?? []);
  }

  #labelValue({ store }: Asker, { id, tagName, tagValueTypeId }: StoredLabel): unknown {
    if (tagValueTypeId === type.date) return this.day(tagName);
    if (tagValueTypeId === type.yesNo)
      return this.choice(
        tagName,
        () => answers,
        (answer) => answer.words,
      )!.on;
    if (tagValueTypeId !== type.list) return this.text(tagName);
    return this.choice(
      tagName,
      () => listValues(store).by('tagId', id),
      ({ valuename }) => valuename,
    )!.id;
  }
}

const answers = [
  { on: true, words: ['yes', 'y', 'true', '1', 'x'] },
  { on: false, words: ['no', 'n', 'false', '0'] },
];

const wrong = (head: string, text: string, fault: string) =>
  new Refusal(400, `${head}: "${text.slice(0, 100)}" ${fault}`);
