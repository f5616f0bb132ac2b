/** A changed part of the text: the old and the new words, and the unchanged words beside them. */
interface NewFact {
  old: string[];
  now: string[];
  before?: string;
  after?: string;
}

const blank = String.raw`(?:\s|&nbsp;)+`;
const gaps = { text: blank, html: String.raw`(?:\s|&nbsp;|<[^>]*>)+` };
type Format = keyof typeof gaps;

/**
 * Updates data in a text that the user has `typed` in. `before` is the text as it was filled in at first, `now` the same with
 * newest data, and `again` the result of one more request. The user's words are kept, and the changed data between them is
 * replaced. `isOutdated` tells that the text may still contain old data. `news` lists the changes. Parts that differ in every
 * request, such as a personal link, are left out: they also differ between `now` and `again`.
 */
export function refill(typed: string, [before = '', now = '', again = '']: string[], format: Format) {
  const facts = newFacts(before, now, format);
  const passing = newFacts(now, again, format).map(({ old }) => old.join(' '));
  const news = facts.filter((fact) => !passing.includes(fact.now.join(' ')));
  const taken = typed === before ? { text: now, isOutdated: false } : withFacts(typed, facts, now, format);
  return {
    text: taken.text,
    isOutdated: taken.isOutdated && news.length > 0,
    news: news.map(({ old, now }) => `"${shown(old)}" is now "${shown(now)}"`),
  };
}

/** Finds the changed parts between two texts. */
function newFacts(before: string, now: string, format: Format): NewFact[] {
  const [old, newer] = [wordsOf(plain(before, format), format), wordsOf(plain(now, format), format)];
  const isAlike = (at: number, newAt: number) => old[at] === newer[newAt];
  const facts: NewFact[] = [];
  for (let [at, newAt] = [0, 0]; at < old.length || newAt < newer.length; at++, newAt++) {
    if (isAlike(at, newAt)) continue;
    let [start, newStart] = [at, newAt];
    // Finds the nearest word that both texts have in common, or their end.
    for (let [steps, skipped] = [1, 0]; !isAlike(at, newAt); skipped++) {
      if (skipped > steps) [steps, skipped] = [steps + 1, 0];
      [at, newAt] = [start + skipped, newStart + steps - skipped];
    }
    // If words were only inserted or deleted, a neighbouring word is included, so that the position can be found.
    if (start === at || newStart === newAt) {
      if (start) [start, newStart] = [start - 1, newStart - 1];
      else [at, newAt] = [at + 1, newAt + 1];
    }
    facts.push({
      old: old.slice(start, at),
      now: newer.slice(newStart, newAt),
      before: old[start - 1],
      after: old[at],
    });
  }
  return facts;
}

function withFacts(typed: string, facts: NewFact[], now: string, format: Format) {
  const newest = plain(now, format);
  let [text, isOutdated] = [typed, false];
  // The same change between the same words can occur several times. One replacement handles all of them.
  for (const fact of new Map(facts.map((current) => [JSON.stringify(current), current])).values()) {
    const place = placeOf(fact, text, format);
    // Words that are separated by HTML tags can't be replaced.
    if (place && new RegExp(run(fact.now)).test(newest)) text = text.replace(place, () => fact.now.join(' '));
    else isOutdated = true;
  }
  const known = new Set(wordsOf(newest, format).map(bare));
  const gone = new Set(facts.flatMap(({ old }) => old.map(bare)).filter((word) => word && !known.has(word)));
  return { text, isOutdated: isOutdated || wordsOf(text, format).some((word) => gone.has(bare(word))) };
}

/**
 * Finds the position of the old words. They must be between the same words as before, or beside one of them if there is only
 * one such position.
 */
function placeOf({ old, before, after }: NewFact, text: string, format: Format): RegExp | undefined {
  if (!old.length) return undefined;
  const gap = gaps[format];
  const between = (first?: string, last?: string) =>
    new RegExp(
      `(?<=(?:^|${gap})${first ? run([first]) + gap : ''})${run(old)}(?=${last ? gap + run([last]) : ''}(?:${gap}|$))`,
      'g',
    );
  const count = (place: RegExp) => text.match(place)?.length ?? 0;
  const place = between(before, after);
  if (count(place)) return place;
  return (
    [before && between(before), after && between(undefined, after)].find(
      (candidate) => candidate && count(candidate) === 1,
    ) || undefined
  );
}

/** Normalizes HTML in the same way as the rich-text editor, so that both can be compared. */
const plain = (text: string, format: Format) =>
  format === 'html' ? new DOMParser().parseFromString(text, 'text/html').body.innerHTML : text;

const wordsOf = (text: string, format: Format) => text.split(new RegExp(gaps[format])).filter(Boolean);

const run = (words: string[]) => words.map((word) => word.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`)).join(blank);

/** The word without punctuation around it. */
const bare = (word: string) => word.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');

function shown(words: string[]): string {
  const text = bare(words.join(' '));
  return text.length > 60 ? `${text.slice(0, 60)}…` : text;
}
