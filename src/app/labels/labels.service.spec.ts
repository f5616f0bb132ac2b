/*
 * Checks how LabelsService loads, shares and selects labels, with the server and the login
 * replaced by stubs. Each test calls `setUp` for a fresh service and a log of its requests, then
 * plays the server by answering them by a part of their path. No reply arrives before a test sends
 * it, so the order of calls, answers and expectations matters.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { LabelChanges } from './label-changes';
import type { Label, SystemLabel } from './label.model';
import { type LabelDisplay, LabelsService } from './labels.service';

/**
 * Unless overridden, a label is active and belongs to record type 1. Without `updateGuestDisplay`,
 * as in 'Élan', it counts as display 0.
 */
const label = (tagName: string, more: Partial<Label> = {}) => ({ tagName, moduleId: [1], active: 1, ...more }) as Label;
const custom = [
  label('Élan'),
  label('Zebra', { updateGuestDisplay: 1 }),
  label('apple', { updateGuestDisplay: 0, active: true }),
  label('Room only', { moduleId: [3] }),
  label('Nowhere', { moduleId: [] }),
  label('Gone', { active: 0 }),
];
const system = [
  { tagName: 'Zebra', selected: 1, tagId: 9 },
  { tagName: 'Not chosen', selected: 0 },
] as SystemLabel[];

function setUp() {
  const replies: { path: string; reply: Subject<unknown> }[] = [];
  // The `userId` makes the service's constructor request the label views at once, so the log
  // already has an entry before a test does anything.
  const login = {
    user: { userId: 1, customerId: 1 },
    sessionStarted: new Subject(),
    sessionEnded: new Subject<void>(),
  };
  const ask = (path: string) => {
    const reply = new Subject<unknown>();
    replies.push({ path, reply });
    return reply;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL: ask, query: ask } },
      { provide: LoginService, useValue: login },
    ],
  });
  const service = TestBed.inject(LabelsService);
  const asked = (part: string) => replies.filter(({ path }) => path.includes(part));
  // After a reload two requests match, and the latest gets the reply. Without a match this throws,
  // so the service must have asked first.
  const answer = (part: string, value: unknown) => asked(part).at(-1)!.reply.next(value);
  return { service, login, asked, answer };
}

test('selects labels by type of record and display, and sorts them without regard to upper and lower case', () => {
  const { service, answer } = setUp();
  const selected = (moduleId: number, display: LabelDisplay, withSystemLabels: boolean) => {
    let labels: { tagName: string }[] = [];
    // Both source streams replay their current value, so the callback runs during `subscribe` and
    // the list is there before `unsubscribe`.
    service
      .filteredLabelsObservable(moduleId, display, withSystemLabels)
      .subscribe((all) => (labels = all))
      .unsubscribe();
    return labels;
  };
  const names = (moduleId: number, display: LabelDisplay, withSystemLabels = false) =>
    selected(moduleId, display, withSystemLabels).map(({ tagName }) => tagName);
  // This first call also sends the requests for both lists, which the answers below need.
  expect(names(1, 0)).toEqual([]);
  answer('tagTypeId=3', custom);
  expect(names(1, 0)).toEqual(['apple', 'Élan']);
  expect(names(1, 1)).toEqual(['Zebra']);
  expect(names(1, -1)).toEqual(['apple', 'Zebra', 'Élan']);
  // The custom labels are there, but the result stays empty until the system labels have arrived
  // too.
  expect(names(1, -1, true)).toEqual([]);
  answer('SystemTags', system);
  expect(names(1, -1, true)).toEqual(['apple', 'Zebra', 'Zebra', 'Élan']);
  // System labels are placed before custom ones and the sort keeps the order of equal names, so
  // the first 'Zebra' is the system label.
  expect(selected(1, -1, true)[1]).toMatchObject({ tagId: 9 });
});

test('loads the labels once for all callers, again after a change, and clears them when the session ends', () => {
  const { service, login, asked, answer } = setUp();
  service.getCustomLabels();
  service.getCustomLabels();
  expect(asked('tagTypeId=3')).toHaveLength(1);
  answer('tagTypeId=3', custom);
  expect(service.customerLabelsSub.value).toEqual(custom);
  TestBed.inject(LabelChanges).next();
  service.getCustomLabels();
  expect(asked('tagTypeId=3')).toHaveLength(2);
  answer('tagTypeId=3', custom);
  // The list has just been filled again, so the empty result must come from the end of the
  // session.
  login.sessionEnded.next();
  expect(service.customerLabelsSub.value).toEqual([]);
});

test("the labels of a record view don't replace the shared list", () => {
  const { service, asked, answer } = setUp();
  service.getCustomLabels();
  answer('tagTypeId=3', custom);
  service.customLabelsOf(7).subscribe();
  expect(asked('customerrecordviewId=7')).toHaveLength(1);
  answer('customerrecordviewId=7', []);
  expect(service.custom.rows()).toEqual(custom);
});

test('reports an error while loading the system labels, and loads them again on retry', () => {
  const { service, asked, answer } = setUp();
  service.getSystemLabels();
  // An error finishes a Subject for good, so the rows expected below can only arrive through a new
  // request made by `retry`.
  for (const { reply } of asked('SystemTags')) reply.error('down');
  expect(service.system.failure()).toBe('down');
  service.system.retry();
  answer('SystemTags', system);
  expect([service.system.failure(), service.system.rows()]).toEqual(['', system]);
});
