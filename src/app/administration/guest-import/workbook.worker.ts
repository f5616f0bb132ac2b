/*
 * Answers each file with its sheets, or undefined if reading fails.
 */
import { readWorkbook } from './workbook';

addEventListener('message', ({ data }: MessageEvent<File>) => {
  void data.arrayBuffer().then(
    (bytes) => postMessage(readWorkbook(bytes)),
    () => postMessage(undefined),
  );
});
postMessage('ready');
