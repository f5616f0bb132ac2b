/*
 * Tests the badge counts against fakes of all their sources. The tests push events into subjects
 * and then read the counts, the calls of the mocks or the page title. setUp() creates the service,
 * which subscribes in its constructor, so events that a test sends afterwards reach it. The last
 * tests call the counting rules directly, without the service.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of, Subject } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { EventSocket } from '../../core/requests/event-socket';
import { LoginService } from '../../core/session/login.service';
import { InternalChatService } from '../../internal-chat/internal-chat.service';
import { PostsService } from '../../posts/posts.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { RecordsService } from '../../records/records.service';
import { FilteredRoomsService } from '../../rooms/filtered-rooms.service';
import { TaskService } from '../../tasks/task.service';
import { BadgeCountService } from './badge-count.service';
import { noCounts } from './badge-counts.model';
import { countedTitle, totalOf } from './badge-rules';

/**
 * Comments by this user are marked as read instead of counted.
 */
const me = 7;

/**
 * By default, view 4 is at index 0 and view 5 at index 1. A test passes more ids when it needs
 * views beyond the 15 that are shown at once.
 */
function setUp(viewIds = [4, 5]) {
  const chat = {
    topicsReceived: new BehaviorSubject<object[]>([]),
    // With no answer and no failure yet, initialBadges() asks for the topics.
    answered: () => false,
    failure: () => '',
    getTopics: vi.fn(),
  };
  const tasks = { tasksAttention: new BehaviorSubject(0), get: vi.fn() };
  // The service receives this empty object as soon as it subscribes, and ignores it because it has
  // no view id.
  const alertCount = new BehaviorSubject<object>({});
  const records = { alertCount, contactAlert: new BehaviorSubject<object[]>([]), getRecords: vi.fn() };
  const posts = {
    comments: new Subject<object>(),
    commentRead: new Subject<number>(),
    markCommented: vi.fn(() => true),
    markPostCommentsAsRead: vi.fn(),
    // Answers synchronously, so the count is 2 as soon as initialBadges() returns.
    getUnreadComments: () => of({ newcomments: 2 }),
  };
  const views = viewIds.map((customerrecordviewId) => ({ customerrecordviewId }));
  // The service only listens to the socket with fromEvent(), so a plain event target is enough.
  const socket = new EventTarget();
  const login = {
    user: { userId: me },
    // The rights for contacts and rooms are missing, so initialBadges() doesn't ask for those.
    may: (right: string) => ['recordManager', 'chat', 'taskManager', 'posts'].includes(right),
    sessionEnded: new Subject<void>(),
  };
  const setAlertCount = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { handshake: true, listening: new Subject() } },
      { provide: InternalChatService, useValue: chat },
      { provide: TaskService, useValue: tasks },
      { provide: RecordsService, useValue: records },
      { provide: PostsService, useValue: posts },
      { provide: FilteredRoomsService, useValue: { customerRooms: new BehaviorSubject([]), getFilterRooms: vi.fn() } },
      { provide: RecordViewService, useValue: { recordViews: views, getRecoredViews: new Subject(), setAlertCount } },
      { provide: LoginService, useValue: login },
      { provide: EventSocket, useValue: socket },
    ],
  });
  return { service: TestBed.inject(BadgeCountService), chat, login, posts, records, setAlertCount, socket };
}

it('counts each event once, also after the user has signed in several times', () => {
  const { service, chat, login, posts } = setUp();
  service.initialBadges();
  login.sessionEnded.next();
  expect(service.badgeCounts).toEqual(noCounts);
  service.initialBadges();
  chat.topicsReceived.next([{ unreadCount: 2 }, {}]);
  posts.comments.next({ userId: 8, postItemId: 1 });
  // The topic without unreadCount adds 0, so chat is 2. The comments start at 2 again and one is
  // added. If each sign-in subscribed anew, the comment would count twice and give 4.
  expect(service.badgeCounts).toMatchObject({ chat: 2, comments: 3 });
});

it('counts a post with new comments once, until they are read', () => {
  const { service, posts } = setUp();
  posts.comments.next({ userId: 8, postItemId: 1 });
  // From now on the post counts as already marked, so its next comment adds nothing.
  posts.markCommented.mockReturnValue(false);
  posts.comments.next({ userId: 8, postItemId: 1 });
  expect(service.badgeCounts.comments).toBe(1);
  posts.comments.next({ userId: me, postItemId: 1 });
  expect(posts.markPostCommentsAsRead).toHaveBeenCalledWith(1);
  // The mock that marks comments as read sends no event, so the test sends it: 1 - 1 = 0.
  posts.commentRead.next(1);
  expect(service.badgeCounts.comments).toBe(0);
});

it('counts the stays that need attention for each view, and each stay only once in the page title', () => {
  const { service, records, setAlertCount } = setUp();
  document.title = 'Tolvi';
  const changed = { customerguestinstanceId: 1, guestAlert: 1 };
  const chatting = { customerguestinstanceId: 2, chatAlert: 1 };
  const calm = { customerguestinstanceId: 3, chatAlert: 0 };
  records.alertCount.next({ guestInfo: [changed, chatting, calm], customerrecordviewId: 4, index: 0 });
  // The id is a string here and must still match view 5.
  records.alertCount.next({ guestInfo: [chatting], customerrecordviewId: '5', index: 1 });
  // Each call has the index of the view and its number of waiting stays. The calm stay is not
  // counted in view 4.
  expect(setAlertCount.mock.calls).toEqual([
    [0, 2],
    [1, 1],
  ]);
  // Stay 2 waits in both views. The ids 1, 2 and 2 make two different stays, not three.
  expect(document.title).toBe('(2) Tolvi');

  // Both answers are dropped: this one has no view id, and the next one names view 5 at index 0,
  // where view 4 is.
  records.alertCount.next({ guestInfo: [changed], index: 0 });
  records.alertCount.next({ guestInfo: [changed], customerrecordviewId: 5, index: 0 });
  expect(setAlertCount).toHaveBeenCalledTimes(2);
  expect(service.badgeCounts.guests).toBe(2);
});

it('counts changed stays again every second in visible views, and once a minute in the others', () => {
  vi.useFakeTimers();
  // Of these 60 views, 15 are visible and 45 are not.
  const { records, socket } = setUp(Array.from({ length: 60 }, (_, index) => index + 1));
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(false);
  // Sends one event per second and returns the number of requests made in that time only.
  const asked = (seconds: number) => {
    records.getRecords.mockClear();
    for (let second = 0; second < seconds; second++) {
      socket.dispatchEvent(new Event('sendUpdatedGuestIds'));
      vi.advanceTimersByTime(1000);
    }
    return records.getRecords.mock.calls.length;
  };
  // Completes a first minute, so that the next event starts a new one.
  asked(60);
  expect(asked(1)).toBe(15);
  // The new minute ends with this call, after 1 + 59 seconds, and adds the 45 other views to the
  // 15 of every second.
  expect(asked(59)).toBe(59 * 15 + 45);

  isHidden.mockReturnValue(true);
  expect(asked(10)).toBe(0);
  // This minute ends after 10 + 50 seconds. As the page is hidden, it covers all 60 views.
  expect(asked(50)).toBe(60);
  records.getRecords.mockClear();
  isHidden.mockReturnValue(false);
  // The counting held back meanwhile is done once, not once for each missed second.
  document.dispatchEvent(new Event('visibilitychange'));
  expect(records.getRecords).toHaveBeenCalledTimes(15);
  vi.useRealTimers();
});

it("an empty list of contacts doesn't change the count", () => {
  const { service, records } = setUp();
  records.contactAlert.next([{ alert: 1 }, { alert: 0 }, { alert: '1' }]);
  records.contactAlert.next([]);
  expect(service.badgeCounts.contacts).toBe(2);
});

it.each([
  ['Tolvi', 3, '(3) Tolvi'],
  ['(4) Tolvi', 5, '(5) Tolvi'],
  ['(4) Tolvi', 0, 'Tolvi'],
  ['Acme (US) · Tolvi', 2, '(2) Acme (US) · Tolvi'],
  ['Tolvi', 0, 'Tolvi'],
])('the title "%s" with %i waiting becomes "%s"', (title, guests, expected) => {
  expect(countedTitle(title, guests)).toBe(expected);
});

it('the number on the app icon excludes contacts and rooms', () => {
  // Each count is a different power of two, so the sum shows which ones were added: 1 + 2 + 4 + 8
  // = 15.
  expect(totalOf({ ...noCounts, guests: 1, chat: 2, tasks: 4, comments: 8, contacts: 16, rooms: 32 })).toBe(15);
});
