/*
 * Runs `RecordsService` against a faked server whose answers are handed out by the tests, so a
 * test decides when and in which order they arrive. Requests for lists are gathered in one array,
 * and the tests compare their bodies with the rows, totals and selection that the service then
 * shows. Requests are sent asynchronously, so a test first waits for one and then answers through
 * its subject. Some tests take the latest request with `sent`. Others empty the array with their
 * own `answer` helper and count from zero again, so the two ways aren't mixed within a test.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';
import { noContactSearch, noSearch, storeContactQuickFilter, storeRecordQuickFilter } from './filters/stored-filters';
import type { StayRecord } from './record.model';
import { RecordsService } from './records.service';

/**
 * Fills in just the two fields that these tests need. Type 1 is the default, and the tests pass 2
 * for a stay that can be expanded.
 */
const stay = (customerguestinstanceId: number, guestinstancetypeId = 1) =>
  ({ customerguestinstanceId, guestinstancetypeId }) as StayRecord;

/** Collects the requests for lists in the order in which they are sent. Each test answers them itself. */
function setUp() {
  const requests: { path: string; body: Record<string, unknown>; answer: Subject<unknown> }[] = [];
  // Requests to other paths also get a subject, but it never emits and isn't recorded, so they
  // can't disturb the number of requests that a test waits for.
  const query = (path: string, body: Record<string, unknown>) => {
    const answer = new Subject<unknown>();
    if (path.includes('/getGuests') || path.includes('/getContacts')) requests.push({ path, body, answer });
    return answer;
  };
  const sessionEnded = new Subject<void>();
  const failed = vi.fn();
  // The constructor sets the service up at once because `customerId` isn't 0. `sessionStarted`
  // therefore never has to emit here.
  const user = { customerId: 1, userId: 2 };
  // The faked server has no `handshake`, so a loaded list of stays doesn't start a count of alerts
  // that would add requests.
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { query } },
      { provide: LoginService, useValue: { user, sessionStarted: new Subject(), sessionEnded } },
      { provide: NoticeService, useValue: { failed } },
      { provide: RecordViewService, useValue: { recordViews: [], getRecoredViews: new Subject() } },
    ],
  });
  // Comes before the service is created, so that no filter left in the storage by an earlier test
  // gets into the requests.
  localStorage.clear();
  const service = TestBed.inject(RecordsService);
  const shown = () => (service.records.value as StayRecord[]).map(({ customerguestinstanceId: id }) => id);
  let taken = 0;
  /** Waits for the next request. It is sent a little later, because the stored filters are read first. */
  const sent = async () => {
    await vi.waitFor(() => expect(requests.length).toBeGreaterThan(taken));
    // Skips to the end instead of counting up by one: if several requests were sent since the last
    // call, just the latest is returned and the others count as taken.
    taken = requests.length;
    return requests.at(-1)!;
  };
  return { service, requests, shown, sent, failed, sessionEnded };
}

const page = (ids: number[], currentPage: number, totalCount: number) => {
  // Builds new objects for each answer, so a row that is selected or expanded can be found again
  // by its id but not by identity.
  const guestInfo = ids.map((id) => stay(id));
  return { guestInfo, currentPage, totalCount };
};

it('adds further pages until the list is complete, and keeps the selection until the list is loaded again', async () => {
  const { service, shown, sent } = setUp();
  service.getRecords({ customerrecordviewId: 7 });
  const first = await sent();
  first.answer.next(page([1, 2], 0, 4));
  service.updateCheckedList(true, stay(2));
  expect([service.hasMore, service.isChecked(stay(2))]).toEqual([true, true]);
  // Another tab changes the stored order.
  await storeRecordQuickFilter({ ...noSearch, orderBy: 'arrival' });
  service.loadMore();
  const next = await sent();
  // The further page repeats the filters and order of page 0, although the stored order is now
  // another one. Under a new order, page 1 could repeat rows of page 0 or leave some out.
  expect(next.body).toEqual({ ...first.body, page: 1 });
  next.answer.next(page([3, 4], 1, 4));
  expect(shown()).toEqual([1, 2, 3, 4]);
  expect([service.hasMore, service.checkedListArray]).toEqual([false, [stay(2)]]);

  service.getRecords({ customerrecordviewId: 7 });
  expect(service.checkedListArray).toEqual([]);
  // The old rows can be selected until the answer arrives.
  for (const id of [1, 3]) service.updateCheckedList(true, stay(id));
  (await sent()).answer.next(page([1, 2], 0, 2));
  // Stays 1 and 3 were ticked in the old rows, but the new answer has just 1 and 2. Stay 3 is
  // dropped from the selection, since the user could no longer see or untick it.
  expect(service.checkedListArray).toEqual([stay(1)]);
});

it('gives a preloaded list to its page once, but not if the record views have changed', async () => {
  const { service, sent } = setUp();
  service.prepare(7);
  await sent();
  // The first call uses up the preloaded list. A later visit to the page must load the list
  // afresh.
  expect([service.takePrepared(7), service.takePrepared(7)]).toEqual([true, false]);
  service.prepare(7);
  // View 7 is still among the record views, but the array is a new one. `takePrepared` compares
  // the arrays by identity, so that is enough to reject the preloaded list.
  Object.assign(TestBed.inject(RecordViewService), {
    recordViews: [{ customerrecordviewId: 7 }],
    startView: { customerrecordviewId: 7 },
  });
  expect(service.takePrepared(7)).toBe(false);
});

it('loads all pages again when the user returns to the same list, but only one page of another list', async () => {
  const { service, shown, requests } = setUp();
  const answer = async (count: number, total: number) => {
    await vi.waitFor(() => expect(requests).toHaveLength(count));
    requests.splice(0).forEach(({ answer, body }) => {
      // The ids follow from the page number: page 0 gives 1 and 2, page 1 gives 3 and 4. A body
      // without `page` counts as page 0.
      const number = Number(body['page'] ?? 0);
      answer.next(page([number * 2 + 1, number * 2 + 2], number, total));
      answer.complete();
    });
  };
  service.getRecords({ customerrecordviewId: 7 });
  await answer(1, 6);
  service.loadMore();
  await answer(1, 6);
  service.leftAt = 800;
  service.comeBack({ customerrecordviewId: 7 });
  // Two pages were loaded before, so two requests are expected. With page 0 alone, the list could
  // be too short for the scroll position of 800.
  await answer(2, 6);
  expect([shown(), service.startAt, service.currentPage, service.hasMore]).toEqual([[1, 2, 3, 4], 800, 1, true]);
  // Another view must not take over the position or the number of pages, so one request is sent
  // and the list starts at the top.
  service.comeBack({ customerrecordviewId: 8 });
  await answer(1, 2);
  expect([shown(), service.startAt, service.currentPage]).toEqual([[1, 2], 0, 0]);
});

it('shows the cached first page when a list is opened again, and keeps rows that are expanded meanwhile', async () => {
  const { service, shown, requests } = setUp();
  const master = stay(1, 2);
  const answer = async (...pages: StayRecord[][]) => {
    await vi.waitFor(() => expect(requests).toHaveLength(pages.length));
    // Answers are matched to requests by their place in the array, while the page number comes
    // from the body.
    requests.splice(0).forEach(({ answer, body }, place) => {
      answer.next({ guestInfo: pages[place], currentPage: Number(body['page'] ?? 0), totalCount: 4 });
      answer.complete();
    });
  };
  service.getRecords({ customerrecordviewId: 7 });
  await answer([master, stay(2)]);
  service.loadMore();
  await answer([stay(3), stay(4)]);
  service.renew();
  await answer([master, stay(2)], [stay(3), stay(4)]);
  service.getRecords({ customerrecordviewId: 8 });
  await answer([stay(9)]);

  service.getRecords({ customerrecordviewId: 7 });
  // Four rows of view 7 were loaded and renewed, but the cache brings back just the first page.
  await vi.waitFor(() => expect(shown()).toEqual([1, 2]));
  // Takes the open request for the list out of the array, so that the next `answer` finds just the
  // request for the child stays.
  const [list] = requests.splice(0);
  service.loadChildren(master);
  await answer([stay(5)]);
  // The fresh list arrives after the row was expanded. Replacing the cached rows must not collapse
  // it.
  list!.answer.next({ guestInfo: [master, stay(2)], currentPage: 0, totalCount: 4 });
  expect(service.childStays(master)?.shown).toBe(true);
});

it('reloads all loaded pages in the background, keeps the selection, and loads a requested further page first', async () => {
  const { service, shown, requests } = setUp();
  const answer = async (...pages: number[][]) => {
    await vi.waitFor(() => expect(requests).toHaveLength(pages.length));
    requests.splice(0).forEach(({ answer, body }, place) => {
      answer.next(page(pages[place]!, Number(body['page'] ?? 0), 6));
      answer.complete();
    });
  };
  service.getRecords({ customerrecordviewId: 7 });
  await answer([1, 2]);
  const [first] = service.records.value;
  service.updateCheckedList(true, stay(1));
  service.updateCheckedList(true, stay(2));
  service.renew();
  await vi.waitFor(() => expect(requests).toHaveLength(1));
  // A renewal in the background must not look like loading to the user.
  expect(service.loading).toBe(false);
  // Removes the first request of the renewal without answering it. The next request in the array
  // is then the further page from `loadMore`, which goes first.
  requests.pop();
  service.loadMore();
  await answer([3, 4]);
  // The renewal starts over after the further page and now covers both pages. Stay 9 has taken the
  // place of stay 2.
  await answer([1, 9], [3, 4]);
  expect([shown(), service.currentPage, service.hasMore]).toEqual([[1, 9, 3, 4], 1, true]);
  // Row 1 is still the same object, although the answer brought a new one. Stay 2 has left the
  // list, so it has left the selection too.
  expect([service.records.value[0] === first, service.checkedListArray]).toEqual([true, [first]]);
});

it('has no further pages after an empty page, even if the total is higher', async () => {
  const { service, sent } = setUp();
  service.getRecords();
  (await sent()).answer.next(page([1], 0, 5));
  service.loadMore();
  // Just one of five rows is loaded, so going by the total alone, the list would ask for empty
  // pages again and again.
  (await sent()).answer.next(page([], 1, 5));
  expect(service.hasMore).toBe(false);
});

it('ignores answers to former requests', async () => {
  const { service, shown, sent, requests } = setUp();
  service.getRecords({ nameSearch: 'a' });
  const first = await sent();
  service.getRecords({ nameSearch: 'an' });
  service.getRecords({ nameSearch: 'ann' });
  const last = await sent();
  // The search for "an" was replaced before its request went out, so it never reaches the server.
  expect(requests.map(({ body }) => body['nameSearch'])).toEqual(['a', 'ann']);
  last.answer.next(page([3], 0, 1));
  // The older answer arrives last and must not overwrite the rows of the newer search.
  first.answer.next(page([1], 0, 1));
  expect(shown()).toEqual([3]);
});

it('never shows the rows of the former list in a new list', async () => {
  const { service, shown, sent } = setUp();
  service.getRecords({ customerrecordviewId: 7 });
  (await sent()).answer.next(page([1], 0, 1));
  // A new search in the same view keeps the old rows until its answer arrives, but another view
  // empties the list at once.
  service.getRecords({ customerrecordviewId: 7, nameSearch: 'x' });
  expect(shown()).toEqual([1]);
  service.getRecords({ customerrecordviewId: 8 });
  expect([shown(), service.totalCount]).toEqual([[], 0]);
  await sent();
  service.getRecords({ customerrecordviewId: 7 });
  await sent();
  // The cached answer is shown until the new one arrives.
  expect([shown(), service.loading]).toEqual([[1], true]);
});

it('shows the error of a failed request and repeats the same request on retry', async () => {
  const { service, shown, sent } = setUp();
  service.getRecords({ customerrecordviewId: 7 });
  (await sent()).answer.next(page([1], 0, 2));
  service.loadMore();
  (await sent()).answer.error('The server is busy');
  // One of two rows is loaded, yet `hasMore` is false, so that scrolling doesn't repeat the
  // failing request. The loaded row stays.
  expect([service.loading, service.failure, service.hasMore, shown()]).toEqual([
    false,
    'The server is busy',
    false,
    [1],
  ]);
  service.retry();
  expect([service.loading, service.failure]).toEqual([true, '']);
  const again = await sent();
  // The retry asks for page 1, not for the whole list, so its row is added after the first one.
  expect(again.body).toMatchObject({ customerrecordviewId: 7, page: 1 });
  again.answer.next(page([2], 1, 2));
  expect(shown()).toEqual([1, 2]);
});

it('counts the alerts of all contacts, also during a search', async () => {
  const { service, sent } = setUp();
  const contacts = [{ guestMasterId: 1, alert: 1 }];
  service.contacts = true;
  service.getRecords();
  (await sent()).answer.next(contacts);
  await storeContactQuickFilter({ ...noContactSearch, contactName: 'x' });
  service.getRecords();
  (await sent()).answer.next([]);
  // The search finds nobody, but the alerts still come from the earlier list without a search.
  expect([service.records.value, service.contactAlert.value]).toEqual([[], contacts]);
  service.getRecords({ contactAlerts: true });
  const { path, body } = await sent();
  expect(path).toBe('/contacts/getContacts/');
  // The name is still stored as a filter at this point, but a count of alerts must leave it out.
  expect(body).not.toHaveProperty('contactName');
});

it('loads the child stays of a master stay each time they are expanded', async () => {
  const { service, sent, requests, failed } = setUp();
  const master = stay(5, 2);
  service.loadChildren(stay(6));
  service.loadChildren(master);
  // A second click while the child stays are loading neither sends another request nor hides them.
  service.loadChildren(master);
  const request = await sent();
  expect(request.body).toMatchObject({ masterguestinstanceId: [5], orderType: 'ASC' });
  request.answer.next(page([8, 9], 0, 2));
  expect(service.childStays(master)).toMatchObject({ shown: true, stays: [stay(8), stay(9)] });
  service.loadChildren(master);
  expect(service.childStays(master)!.shown).toBe(false);
  service.loadChildren(master);
  (await sent()).answer.error('No');
  // Two requests in all: the first expansion and the one after hiding. The stay of type 1, the
  // second click and the hiding sent none.
  expect([requests.length, service.childStays(master)!.loading]).toEqual([2, false]);
  expect(failed).toHaveBeenCalledWith('No');
});

it('is emptied when the session ends', async () => {
  const { service, shown, sent, sessionEnded } = setUp();
  service.getRecords({ customerrecordviewId: 7 });
  (await sent()).answer.next(page([1], 0, 2));
  // Leaves a request open, so that the end of the session also has to end the loading.
  service.loadMore();
  sessionEnded.next();
  expect([shown(), service.loading, service.activeRecordViewId]).toEqual([[], false, null]);
});
