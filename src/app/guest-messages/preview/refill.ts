/** A run of words that is filled in otherwise by now, between two words that have stayed. */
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
 * A text that was filled in as `before` and would be filled in as `now`; somebody has `typed` in it since. Their words stay,
 * and between them the new facts replace the old ones where these still stand as they were. The text `isOutdated` when it
 * may tell an old one all the same. `news` says what is new, but for what differs in each answer, like a link of its own:
 * that differs in `again`, too.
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

/** The differences between two texts. */
function newFacts(before: string, now: string, format: Format): NewFact[] {
  const [old, newer] = [wordsOf(plain(before, format), format), wordsOf(plain(now, format), format)];
  const isAlike = (at: number, newAt: number) => old[at] === newer[newAt];
  const facts: NewFact[] = [];
  for (let [at, newAt] = [0, 0]; at < old.length || newAt < newer.length; at++, newAt++) {
    if (isAlike(at, newAt)) continue;
    let [start, newStart] = [at, newAt];
    // Both go on at the nearest word that they share, or at the end.
    for (let [steps, skipped] = [1, 0]; !isAlike(at, newAt); skipped++) {
      if (skipped > steps) [steps, skipped] = [steps + 1, 0];
      [at, newAt] = [start + skipped, newStart + steps - skipped];
    }
    // What was only put in or taken out is found by the word beside it.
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
  // One that stands twice between the same words is replaced in both places at once.
  for (const fact of new Map(facts.map((one) => [JSON.stringify(one), one])).values()) {
    const place = placeOf(fact, text, format);
    // Words with tags between them can't be put in by themselves.
    if (place && new RegExp(run(fact.now)).test(newest)) text = text.replace(place, () => fact.now.join(' '));
    else isOutdated = true;
  }
  const known = new Set(wordsOf(newest, format).map(bare));
  const gone = new Set(facts.flatMap(({ old }) => old.map(bare)).filter((word) => word && !known.has(word)));
  return { text, isOutdated: isOutdated || wordsOf(text, format).some((word) => gone.has(bare(word))) };
}

/** Between the same words as before, or beside one of them where that leaves no choice. */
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
    [before && between(before), after && between(undefined, after)].find((one) => one && count(one) === 1) || undefined
  );
}

/** HTML as the rich-text editor writes it, too. */
const plain = (text: string, format: Format) =>
  format === 'html' ? new DOMParser().parseFromString(text, 'text/html').body.innerHTML : text;

const wordsOf = (text: string, format: Format) => text.split(new RegExp(gaps[format])).filter(Boolean);

const run = (words: string[]) => words.map((word) => word.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`)).join(blank);

/** Without the signs around it. */
const bare = (word: string) => word.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');

function shown(words: string[]): string {
  const text = bare(words.join(' '));
  return text.length > 60 ? `${text.slice(0, 60)}…` : text;
}
