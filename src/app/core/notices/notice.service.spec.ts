import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Subject } from 'rxjs';

import { NewsService } from './news.service';
import { NoticeService } from './notice.service';

it('opens in the order of the calls, and what can wait after the last of them is gone', async () => {
  const gone = new Subject<void>();
  const open = vi.fn((_message: string) => ({ afterDismissed: () => gone }));
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  const notices = TestBed.inject(NoticeService);
  const opened = () => open.mock.calls.map(([message]) => message);
  const waiting = notices.quiet().then(() => notices.show('Audio is blocked'));
  void notices.show('Updates');
  await notices.show('Saved');
  expect(opened()).toEqual(['Updates', 'Saved']);
  await new Promise((done) => setTimeout(done));
  expect(opened()).toEqual(['Updates', 'Saved']);
  gone.next();
  await new Promise((done) => setTimeout(done));
  gone.next();
  await waiting;
  expect(opened()).toEqual(['Updates', 'Saved', 'Audio is blocked']);
});

it('lets news take the place of all but a failure', async () => {
  const [notices, news] = [TestBed.inject(NoticeService), TestBed.inject(NewsService)];
  vi.spyOn(console, 'error').mockReturnValue();
  const shown = () => document.querySelector('mat-snack-bar-container')?.textContent ?? '';
  await notices.show('Audio is blocked', 'Explain', 0);
  await news.show('Task Added', 'View');
  await vi.waitFor(() => expect(shown()).toContain('Task Added'));

  notices.failed('Too long');
  await vi.waitFor(() => expect(shown()).toContain('Too long'));
  void news.show('Task Updated', 'View');
  await new Promise((done) => setTimeout(done));
  expect(shown()).toContain('Too long');
  document.querySelector<HTMLElement>('mat-snack-bar-container button')!.click();
  await vi.waitFor(() => expect(shown()).toContain('Task Updated'));
});

it.each<[string, string, string, (notices: NoticeService) => unknown]>([
  ['Too long', 'OK', 'assertive', (notices) => notices.failed('Too long')],
  ['Checklist Saved', '', 'polite', (notices) => notices.show('Checklist Saved', '', 0)],
])('leaves "%s" in sight until somebody is there to read it, and no longer', async (text, action, politeness, tell) => {
  const notice = { dismiss: vi.fn(), afterDismissed: () => new Subject() };
  const open = vi.fn(() => notice);
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  vi.spyOn(console, 'error').mockReturnValue();
  tell(TestBed.inject(NoticeService));
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(text, action, { duration: 0, politeness }));

  vi.useFakeTimers();
  vi.advanceTimersByTime(60_000);
  document.dispatchEvent(new Event('keydown'));
  vi.advanceTimersByTime(4000);
  expect(notice.dismiss).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(notice.dismiss).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
