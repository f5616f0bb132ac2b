import { fold } from '../../core/fold.model';

/** How a picker shows one of its rows. */
export interface Choice {
  id: number;
  /** The text in the field and in the list. */
  text: string;
  /** A short name that also selects the row when it is typed, such as the number of a room. */
  name?: string;
  /** Searched instead of the text. */
  words?: string;
  /** Shown in the list instead of the text: the first line large, the others small below it. */
  lines?: string[];
}

/** How many choices are shown at most. A longer list is slow to draw and hard to read. */
const mostShown = 50;

const plain = (text: string | undefined) => fold(text?.trim());

function containing<C extends Choice>(all: C[], typed: string): C[] {
  const part = plain(typed);
  return all.filter(({ words, text }) => plain(words ?? text).includes(part));
}

/**
 * The choices that contain the typed text. Those that begin with it come first. If there are too many, short texts are
 * preferred.
 */
export function matching<C extends Choice>(all: C[], typed: string): { choices: C[]; more: number } {
  const found = containing(all, typed);
  const part = plain(typed);
  const excess = ({ text }: C) => (found.length > mostShown ? text.length : 0);
  const elsewhere = ({ text }: C) => (plain(text).startsWith(part) ? 0 : 1);
  if (part) found.sort((a, b) => elsewhere(a) - elsewhere(b) || excess(a) - excess(b));
  return { choices: found.slice(0, mostShown), more: Math.max(0, found.length - mostShown) };
}

/** The choices that a typed text can mean: those with exactly this text or name, or else all that contain it. */
export function candidates<C extends Choice>(all: C[], typed: string): C[] {
  const part = plain(typed);
  const named = all.filter(({ text, name }) => plain(text) === part || plain(name) === part);
  return named.length ? named : containing(all, typed);
}
