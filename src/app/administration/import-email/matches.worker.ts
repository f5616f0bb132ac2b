/*
 * Answers with the start and end of each match. Empty matches are dropped, so a* in "baa" gives
 * only 1 to 3.
 */
import { patternOf } from './import-email.model';

addEventListener('message', ({ data: { text, parser } }: MessageEvent<{ text: string; parser: string }>) => {
  const pattern = patternOf(parser);
  const found = pattern ? Array.from(text.matchAll(pattern)).filter(([whole]) => whole) : [];
  postMessage(found.map(({ index, 0: whole }) => ({ from: index, to: index + whole.length })));
});
postMessage('ready');
