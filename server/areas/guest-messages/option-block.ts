/*
 * Finds option blocks, the parts of a text between `[optionstart.mode:…]` and `[optionend]`, and
 * either describes the first one for editing or repeats each for every option. Both uses rely on
 * `findBlock` for the position and, for tables, on the same splitting into titles and values.
 */
import type { OptionBlockMetadata } from '../../../src/app/placeholders/placeholder.model.ts';

/**
 * A paragraph around the marker is matched too, so that no empty one stays behind. The bounds
 * limit backtracking on long texts.
 */
const start = /(?:<p(?: [^<>]{0,300})?>\s{0,20})?\[optionstart\.mode:(standard|table)\](?:\s{0,20}<\/p>)?/;
const end = /(?:<p(?: [^<>]{0,300})?>\s{0,20})?\[optionend\](?:\s{0,20}<\/p>)?/;

function findBlock(text: string) {
  const opening = start.exec(text);
  if (!opening) return undefined;
  const inside = opening.index + opening[0].length;
  // The search starts behind the opening marker, so the index found is relative to `inside`.
  const closing = end.exec(text.slice(inside));
  if (!closing) return undefined;
  const body = text.slice(inside, inside + closing.index);
  const mode = opening[1] as 'standard' | 'table';
  return { mode, body, from: opening.index, to: inside + closing.index + closing[0].length };
}

/** The lines of an option block. Each has a title, a separator and a placeholder. */
function entriesOf(body: string, mode: 'standard' | 'table') {
  const separator = mode === 'table' ? ' | ' : ' : ';
  return body
    .replaceAll('&nbsp;', ' ')
    .split(/<\/?p(?: [^<>]*)?>|\n/)
    .filter((line) => line.includes(separator))
    .map((line) => {
      // The last separator counts: "Price : total : [a.b]" has the title "Price : total".
      const at = line.lastIndexOf(separator);
      return { title: line.slice(0, at).trim(), value: line.slice(at + separator.length).trim() };
    });
}

/**
 * Gives an empty object if there is no complete block. `replaceBlock` includes both markers,
 * exactly as they stand in the text.
 */
export function optionBlockIn(text: string): OptionBlockMetadata {
  const block = findBlock(text);
  if (!block) return {};
  const { mode, body, from, to } = block;
  return { blockType: mode, blockData: entriesOf(body, mode), replaceBlock: text.slice(from, to) };
}

const cell = 'style="border: 1px solid #d0d5dd; padding: 4px 8px; text-align: left"';

/**
 * Replaces each option block by its lines or table rows, once for each option. `perOption` is called only if there is a block.
 */
export function fillOptionBlocks(text: string, perOption: () => ((part: string) => string)[]): string {
  // Finished text moves to `done` and isn't searched again, so a marker inside a filled value
  // can't start another block.
  let [done, rest] = ['', text];
  const fillers = findBlock(text) ? perOption() : [];
  for (let block = findBlock(rest); block; block = findBlock(rest)) {
    const { mode, body } = block;
    done += rest.slice(0, block.from);
    rest = rest.slice(block.to);
    if (mode === 'standard') {
      // Without options, the block disappears.
      done += fillers.map((fill) => fill(body)).join(body.includes('<') ? '<hr>' : '\n');
    } else if (fillers.length) {
      const entries = entriesOf(body, mode);
      const head = entries.map(({ title }) => `<th ${cell}>${title}</th>`).join('');
      // Only the values are filled for each option; placeholders in titles are left to the caller.
      const rows = fillers.map((fill) => entries.map(({ value }) => fill(`<td ${cell}>${value}</td>`)).join(''));
      done += `<table style="border-collapse: collapse"><thead><tr>${head}</tr></thead><tbody><tr>${rows.join('</tr><tr>')}</tr></tbody></table>`;
    }
  }
  // A block without an end marker stays in `rest` unchanged.
  return done + rest;
}
