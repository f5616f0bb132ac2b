import { fold } from '../../core/fold.model';

/** How a picker shows one of its rows. */
export interface Choice {
  id: number;
  /** Stands in the field, and in the list. */
  text: string;
  /** Typing exactly this means the row too, like the bare number of a room. */
  name?: string;
  /** Searched in place of the text. */
  words?: string;
  /** Stand in the list in place of the text: the first as large, the others small below it. */
  lines?: string[];
}

/** A list longer than this is slow to draw and to read. */
const mostShown = 50;

const plain = (text: string | undefined) => fold(text?.trim());

function containing<C extends Choice>(all: C[], typed: string): C[] {
  const part = plain(typed);
  return all.filter(({ words, text }) => plain(words ?? text).includes(part));
}

/** The choices that contain what was typed, first those that begin with it; of too many, the closest. */
export function matching<C extends Choice>(all: C[], typed: string): { choices: C[]; more: number } {
  const found = containing(all, typed);
  const part = plain(typed);
  const excess = ({ text }: C) => (found.length > mostShown ? text.length : 0);
  const elsewhere = ({ text }: C) => (plain(text).startsWith(part) ? 0 : 1);
  if (part) found.sort((one, other) => elsewhere(one) - elsewhere(other) || excess(one) - excess(other));
  return { choices: found.slice(0, mostShown), more: Math.max(0, found.length - mostShown) };
}

/** What a typed text may stand for: those of exactly that name, else all that contain it. */
export function candidates<C extends Choice>(all: C[], typed: string): C[] {
  const part = plain(typed);
  const named = all.filter(({ text, name }) => plain(text) === part || plain(name) === part);
  return named.length ? named : containing(all, typed);
}
