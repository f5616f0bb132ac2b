import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Subject } from 'rxjs';

import { NoticeService } from './notice.service';

it.each<[string, string, (notices: NoticeService) => unknown]>([
  ['Too long', 'OK', (notices) => notices.failed('Too long')],
  ['Checklist Saved', '', (notices) => notices.show('Checklist Saved', '', 0)],
])('leaves "%s" in sight until somebody is there to read it, and no longer', async (text, action, tell) => {
  const notice = { dismiss: vi.fn(), afterDismissed: () => new Subject() };
  const open = vi.fn(() => notice);
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  vi.spyOn(console, 'error').mockReturnValue();
  tell(TestBed.inject(NoticeService));
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith(text, action, { duration: 0 }));

  vi.useFakeTimers();
  vi.advanceTimersByTime(60_000);
  document.dispatchEvent(new Event('keydown'));
  vi.advanceTimersByTime(4000);
  expect(notice.dismiss).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(notice.dismiss).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
