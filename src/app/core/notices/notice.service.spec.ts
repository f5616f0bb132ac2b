import { TestBed } from '@angular/core/testing';
import { MatSnackBar } from '@angular/material/snack-bar';
import { Subject } from 'rxjs';

import { NoticeService } from './notice.service';

it('leaves a failure in sight until somebody is there to read it', async () => {
  const notice = { dismiss: vi.fn(), afterDismissed: () => new Subject() };
  const open = vi.fn(() => notice);
  TestBed.configureTestingModule({ providers: [{ provide: MatSnackBar, useValue: { open } }] });
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.inject(NoticeService).failed('Too long');
  await vi.waitFor(() => expect(open).toHaveBeenCalledWith('Too long', 'OK', { duration: 0 }));

  vi.useFakeTimers();
  vi.advanceTimersByTime(60_000);
  document.dispatchEvent(new Event('keydown'));
  vi.advanceTimersByTime(4000);
  expect(notice.dismiss).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(notice.dismiss).toHaveBeenCalledOnce();
  vi.useRealTimers();
});
