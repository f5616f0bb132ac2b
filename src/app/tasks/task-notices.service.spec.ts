/*
 * Checks which text and button `TaskNotices` shows for an event and where a click leads, with and
 * without the right to tasks. The helper `notice` replaces the services around it by stubs,
 * announces one event, clicks the button, and returns text, button and targets as one flat list.
 * Each row of the table goes through it twice, once per right.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Subject } from 'rxjs';

import { NewsService } from '../core/notices/news.service';
import { LoginService } from '../core/session/login.service';
import { AudioService } from '../shared/sound/audio.service';
import { type Announcement, TaskNotices } from './task-notices.service';
import { TaskViewService } from './task-view.service';
import type { AnnouncedEvent } from './task.service';

/** The notice of this event, its button, and where the button leads. */
async function notice(event: AnnouncedEvent, announcement: Announcement, mayOpenTasks: boolean) {
  const clicks = new Subject<void>();
  const show = vi.fn((_text: string, _action: string) => Promise.resolve({ onAction: () => clicks }));
  const opened: string[] = [];
  // The reset gives each call a new `TaskNotices`. With a shared one, the second announcement of a
  // row would come within a second of the first and be dropped as a repetition.
  TestBed.resetTestingModule().configureTestingModule({
    providers: [
      { provide: AudioService, useValue: { playAudio: () => undefined } },
      { provide: LoginService, useValue: { user: { userId: 1 }, may: () => mayOpenTasks } },
      { provide: NewsService, useValue: { show } },
      { provide: Router, useValue: { url: '/main/dashboard', navigateByUrl: (url: string) => opened.push(url) } },
      { provide: TaskViewService, useValue: { reload: () => opened.push('the newest list') } },
    ],
  });
  TestBed.inject(TaskNotices).announce(event, announcement);
  // `TaskNotices` subscribes to the button only after the promise of `show` has resolved. This
  // wait lets that happen first; a `Subject` doesn't replay, so an earlier click would be lost.
  await Promise.resolve();
  clicks.next();
  // If no notice was shown, there is no first call and the list is empty, as for comments without
  // the right. The slice cuts off the duration, such as the 10,000 of "Refresh List".
  return [...(show.mock.calls[0] ?? []).slice(0, 2), ...opened];
}

// No row contains a `fulltask`, so its user id becomes `NaN`, which never equals 1. The updates
// thus count as a colleague's and reach the stub of `NewsService`.
test.each<[AnnouncedEvent, Announcement, usual: string[], withoutTasks: string[]]>([
  ['taskAdded', {}, ['New Task Available', 'View', '/main/task/7'], ['New Task Available', 'OK']],
  [
    'taskAdded',
    { scheduled: 1 },
    ['New Scheduled Task Available', 'OK', '/main/task'],
    ['New Scheduled Task Available', 'OK'],
  ],
  ['taskUpdated', {}, ['Task Updated', 'Refresh List', 'the newest list'], ['Task Updated', 'OK']],
  ['addTaskComment', {}, ['Comment added to a task', 'View', '/main/task/7'], []],
])('the notice of %s %o leads nowhere without the right to tasks', async (event, more, usual, withoutTasks) => {
  const announcement = { maintenanceId: 7, ...more };
  expect(await notice(event, announcement, true)).toEqual(usual);
  expect(await notice(event, announcement, false)).toEqual(withoutTasks);
});
