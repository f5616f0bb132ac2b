/*
 * Checks that an embed code yields only the frame's address, and only for a known player.
 */
import { playerAddress } from './video-embed.component';

const player = 'https://www.youtube.com/embed/abc?start=3';

// Parsing resolves `..` before the comparison, so `/embed/../redirect` becomes `/redirect` and
// fits no player. A bare address fails for lack of `<iframe`.
test.each([
  [`<iframe width="560" src="${player}" onload="alert(1)"></iframe><script>alert(2)</script>`, player],
  ['<iframe src="https://player.vimeo.com/video/1"></iframe>', 'https://player.vimeo.com/video/1'],
  ['<iframe src="javascript:alert(1)"></iframe>', undefined],
  ['<iframe srcdoc="<script>alert(1)</script>"></iframe>', undefined],
  ['<iframe src="https://www.youtube.com.evil.example/embed/abc"></iframe>', undefined],
  ['<iframe src="https://www.youtube.com/embed/../redirect?q=x"></iframe>', undefined],
  [player, undefined],
])('the player of %s', (code, address) => expect(playerAddress(code)).toBe(address));
