/*
 * Checks how the notice about blocked sound shares its place with other notices. Each ring plays a
 * refused sound and shows news right after it, so the explanation has to wait until the news is
 * gone.
 */
import { TestBed } from '@angular/core/testing';

import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { AudioService } from './audio.service';

afterEach(() => vi.unstubAllGlobals());

it('tells once that the browser refuses sound, and takes no news’ place', async () => {
  vi.stubGlobal(
    'Audio',
    class {
      play = () => Promise.reject(new Error('NotAllowedError'));
    },
  );
  // The answer 1 stands for every setting, so "Notification Sound" is on.
  TestBed.configureTestingModule({ providers: [{ provide: LoginService, useValue: { getConfig: () => 1 } }] });
  const [audio, notices] = [TestBed.inject(AudioService), TestBed.inject(NoticeService)];
  const shown = () => document.querySelector('mat-snack-bar-container')?.textContent ?? '';
  const ring = () => {
    audio.playAudio('assets/buhbuhbuh.wav');
    return notices.show('Record Updates available', 'Refresh', 0);
  };

  const news = await ring();
  await vi.waitFor(() => expect(shown()).toContain('Record Updates available'));
  news!.dismiss();
  await vi.waitFor(() => expect(shown()).toContain('Audio is blocked'));

  // This news replaces the explanation, which must not come back by itself. Waiting for `quiet`
  // gives a notice that is still queued the time to appear before the last check.
  (await ring())!.dismiss();
  await vi.waitFor(() => expect(shown()).toBe(''));
  await notices.quiet();
  expect(shown()).toBe('');
});
