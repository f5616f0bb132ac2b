/*
 * Checks in which order notices and news open, what may take the place of what, and how long a
 * notice stays. Some tests replace `MatSnackBar` by a stub and look at its `open` calls; the
 * others let the real one draw and read its text from the document. Notices don't open within the
 * call, so each test waits before it looks.
 */
import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Subject } from 'rxjs';

import { NewsService } from './news.service';
import { NoticeService } from './notice.service';

it('opens in the order of the calls, and what can wait after the last of them is gone', async () => {
  // All notices of the stub share this subject, so one `next` reports the dismissal of whichever
  // is being listened to.
  const gone = new Subject<void>();
  const open = vi.fn((_message: string) => ({ afterDismissed: () => gone }));
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  const notices = TestBed.inject(NoticeService);
  const opened = () => open.mock.calls.map(([message]) => message);
  // Asked for first but expected last: `quiet` has to hold until both notices below are gone.
  const waiting = notices.quiet().then(() => notices.show('Audio is blocked'));
  void notices.show('Updates');
  await notices.show('Saved');
  expect(opened()).toEqual(['Updates', 'Saved']);
  await new Promise((done) => setTimeout(done));
  expect(opened()).toEqual(['Updates', 'Saved']);
  gone.next();
  // A `Subject` doesn't replay, so the second `next` must not fire before somebody listens again.
  await new Promise((done) => setTimeout(done));
  gone.next();
  await waiting;
  expect(opened()).toEqual(['Updates', 'Saved', 'Audio is blocked']);
});

it('lets news take the place of all but a failure', async () => {
  const [notices, news] = [TestBed.inject(NoticeService), TestBed.inject(NewsService)];
  vi.spyOn(console, 'error').mockReturnValue();
  const shown = () => document.querySelector('mat-snack-bar-container')?.textContent ?? '';
  // The duration of 0 doesn't hold news back: `NewsService` waits only for a notice that is
  // assertive.
  await notices.show('Audio is blocked', 'Explain', 0);
  await news.show('Task Added', 'View');
  await vi.waitFor(() => expect(shown()).toContain('Task Added'));

  notices.failed('Too long');
  await vi.waitFor(() => expect(shown()).toContain('Too long'));
  // Not awaited: its promise can't settle before the click below has closed the failure.
  void news.show('Task Updated', 'View');
  await new Promise((done) => setTimeout(done));
  expect(shown()).toContain('Too long');
  document.querySelector<HTMLElement>('mat-snack-bar-container button')!.click();
  await vi.waitFor(() => expect(shown()).toContain('Task Updated'));
});

describe('a failure that may not have been seen', () => {
  const shown = () => document.querySelector('mat-snack-bar-container .mdc-snackbar__label')?.textContent.trim() ?? '';
  const shows = (text: string) => vi.waitFor(() => expect(shown()).toBe(text));
  let notices: NoticeService;

  beforeEach(() => {
    vi.spyOn(console, 'error').mockReturnValue();
    notices = TestBed.inject(NoticeService);
  });

  it('stands beside what is said next, each one once', async () => {
    notices.failed('Too long');
    await shows('Too long');
    // The failure is carried along, but "Option Saved" is gone once "Label Saved" comes.
    for (const text of ['Option Saved', 'Label Saved']) {
      void notices.show(text);
      await shows(`Too long\n${text}`);
    }
    notices.failed('Not allowed');
    notices.failed('Not allowed');
    await shows('Too long\nNot allowed');
    // The click takes the first button in the document, so a container that is on its way out has
    // to be gone.
    await vi.waitFor(() => expect(document.querySelectorAll('mat-snack-bar-container')).toHaveLength(1));
    document.querySelector<HTMLElement>('mat-snack-bar-container button')!.click();
    await shows('');
    void notices.show('Option Saved');
    await shows('Option Saved');
  });

  it('goes when the same thing has worked after all, by who has asked for it or by the button', async () => {
    // Stands for who has asked: a second failure with the same object replaces the first, and the
    // returned function removes it.
    const form = {};
    notices.failed('Too short', form);
    await shows('Too short');
    const worked = notices.failed('Too long', form);
    await shows('Too long');
    worked();
    await shows('');

    // Without such an object the button clicked last counts: `remove` leaves the failure of `pay`
    // standing, a new click on `pay` drops it.
    const [pay, remove] = [document.createElement('button'), document.createElement('button')];
    document.body.append(pay, remove);
    pay.click();
    notices.failed('Card refused');
    await shows('Card refused');
    remove.click();
    void notices.show('Removed');
    await shows('Card refused\nRemoved');
    pay.click();
    void notices.show('Paid');
    await shows('Paid');
  });

  it('keeps its own button until somebody has decided', async () => {
    void notices.show('Not loaded', 'Try again', 0, 'assertive');
    await shows('Not loaded');
    void notices.show('Saved');
    await new Promise((done) => setTimeout(done, 50));
    expect(shown()).toBe('Not loaded');
    document.querySelector<HTMLElement>('mat-snack-bar-container button')!.click();
    await shows('Saved');
  });
});

it.each<[string, string, string, (notices: NoticeService) => unknown]>([
  ['Too long', 'OK', 'assertive', (notices) => notices.failed('Too long')],
  ['Checklist Saved', '', 'polite', (notices) => notices.show('Checklist Saved', '', 0)],
])('leaves "%s" in sight until somebody is there to read it, and no longer', async (text, action, politeness, tell) => {
  // `afterDismissed` never emits here, so the notice counts as open throughout.
  const notice = { dismiss: vi.fn(), afterDismissed: () => new Subject() };
  const open = vi.fn(() => notice);
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  vi.spyOn(console, 'error').mockReturnValue();
  tell(TestBed.inject(NoticeService));
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(text, action, { duration: 0, politeness }));

  vi.useFakeTimers();
  // The minute without input doesn't count. After the keydown the notice is still there at 4
  // seconds and dismissed by 5.
  vi.advanceTimersByTime(60_000);
  document.dispatchEvent(new Event('keydown'));
  vi.advanceTimersByTime(4000);
  expect(notice.dismiss).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(notice.dismiss).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

it('lets a failure go in time also for who works on without a pause', async () => {
  const open = vi.fn((_text: string) => ({ dismiss: vi.fn(), afterDismissed: () => new Subject() }));
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  vi.spyOn(console, 'error').mockReturnValue();
  const notices = TestBed.inject(NoticeService);
  notices.failed('Too long', {});
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce());
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // A further keydown must not start the time anew: after 3 seconds the failure still stands
  // beside "Option Saved", after 6 "Label Saved" comes alone.
  for (const text of ['Option Saved', 'Label Saved']) {
    document.dispatchEvent(new Event('keydown'));
    vi.advanceTimersByTime(3000);
    await notices.show(text);
  }
  vi.useRealTimers();
  expect(open.mock.calls.map(([text]) => text)).toEqual(['Too long', 'Too long\nOption Saved', 'Label Saved']);
});
