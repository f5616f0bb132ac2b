/*
 * Checks how the open record is loaded, kept up to date and saved, with the server replaced by
 * mocks. `setUp` builds the service around a fake socket: `receive` plays an event from the
 * server, and `emitSocket` records what the service asks for. Most expectations compare the list
 * of requested parts, so they prove both that a reload happens and that none happens twice. A stay
 * and a contact share the number 42, which exposes any place that compares ids without their kind.
 * Time is faked, because reloads are delayed.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NEVER, of, Subject, throwError } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { AudioService } from '../shared/sound/audio.service';
import { EventSocket } from '../core/requests/event-socket';
import { LoginService } from '../core/session/login.service';
import { ChangedMeanwhile } from '../core/requests/version.model';
import { TranslationService } from '../core/translation.service';
import { LostAnswers } from '../core/requests/lost-answers';
import { NoAnswer } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { GuestChatService } from './guest-chat.service';
import { GuestStatusService } from './guest-status.service';
import { type GuestChatMessage, RecordDataType, recordKey } from './open-record.model';
import { OpenRecordService } from './open-record.service';
import { RecordsService } from './records.service';
import { SaveResultsService } from './save-results.service';

/**
 * The ids are given as text, as they appear in an address, and `recordKey` turns them into the
 * number 42.
 */
const stay = recordKey('stay', '42');
const contact = recordKey('contact', '42');
const general = (firstName: string) => ({ generalinfotab: { guestdata: { firstName }, addfields: [] } });
/**
 * The default sender is a guest without a user name. `more` comes last, so it can add fields or
 * replace the defaults.
 */
const message = (communicationId: number, customerguestinstanceId = 42, more = {}) =>
  ({ communicationId, customerguestinstanceId, firstname: 'Ann', message: 'Hi', ...more }) as GuestChatMessage;

// With fake timers a test can jump over the delay of a reload, and an unexpected late reload shows
// up at once.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp() {
  const listeners = new Map<string, ((payload?: unknown) => void)[]>();
  // Listeners run synchronously, so the effects of an event can be checked on the next line. An
  // event without listeners does nothing.
  const receive = (event: string, payload?: unknown) => listeners.get(event)?.forEach((listen) => listen(payload));
  const on = (event: string, listen: () => void) => listeners.set(event, [...(listeners.get(event) ?? []), listen]);
  // A request is recorded with three arguments: the event, the question and the function that
  // acknowledges it. Tests call the third one to refuse a request.
  const emitSocket = vi.fn();
  // Emits false when the connection is interrupted and true when it is back.
  const listening = new Subject<boolean>();
  // The same mock also stands behind `update`, so a test sees a save here whichever of the two
  // methods the service uses.
  const post = vi.fn().mockReturnValue(of({ result: 'Saved' }));
  const notices = { show: vi.fn(), failed: vi.fn(), quiet: vi.fn() };
  const playAudio = vi.fn();
  const getRecords = vi.fn();
  const results = { showNotifications: vi.fn(), offerChargeUpdates: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: EventSocket, useValue: { on, off: () => undefined } },
      {
        provide: AppServerService,
        useValue: {
          emitSocket,
          post,
          update: post,
          accepted: of(undefined),
          listening,
          currentRoute: '/main/records/5/list',
        },
      },
      { provide: AudioService, useValue: { playAudio } },
      { provide: LoginService, useValue: { user: { customerId: 1 }, sessionEnded: new Subject<void>() } },
      { provide: TranslationService, useValue: { guestWord: 'Resident' } },
      { provide: GuestStatusService, useValue: { getContactStatuses: vi.fn() } },
      { provide: NoticeService, useValue: notices },
      { provide: RecordsService, useValue: { getRecords, activeRecordViewId: 5 } },
      { provide: SaveResultsService, useValue: results },
    ],
  });
  const service = TestBed.inject(OpenRecordService);
  /** The parts that were requested, after the time within which several changes cause one reload. */
  const asked = () => {
    // Calling `asked` has a side effect: a reload that is still waiting is sent now. The result
    // covers all requests since `setUp`, not only those since the last call.
    vi.advanceTimersByTime(1000);
    return emitSocket.mock.calls.filter(([event]) => event === 'getGuestDetails').map(([, { datatype }]) => datatype);
  };
  const marksRead = () => emitSocket.mock.calls.filter(([event]) => event === 'setlastreadguestcommunicationId');
  return { service, receive, listening, emitSocket, asked, marksRead, post, notices, results, playAudio, getRecords };
}

describe('an answer with record data', () => {
  // Each case names the open record, the ids in the answer and whether the answer applies. An
  // answer with a `guestId` is about a stay, even if it names the contact too: `guestId` 7 with
  // `guestMasterId` 42 doesn't belong to the open contact 42.
  it.each([
    ['for the open stay is shown', stay, { guestId: 42 }, true],
    [
      'for the open stay is shown if the id is a text and the contact is named too',
      stay,
      { guestId: '42', guestMasterId: 7 },
      true,
    ],
    ['for another stay is ignored', stay, { guestId: 43 }, false],
    [
      'for the contact with the same number as the open stay is ignored',
      stay,
      { guestId: null, guestMasterId: 42 },
      false,
    ],
    ['for the open contact is shown', contact, { guestId: null, guestMasterId: 42 }, true],
    ['for the stay with the same number as the open contact is ignored', contact, { guestId: 42 }, false],
    ['for a stay of the open contact is ignored', contact, { guestId: 7, guestMasterId: 42 }, false],
    ['without an id is ignored', stay, {}, false],
  ])('%s', (_case, open, reference, applied) => {
    const { service, receive } = setUp();
    service.open(open);
    receive('sendGuestDetails', { ...reference, ...general('Ann') });
    expect(service.activeRecord.data).toEqual(applied ? { firstName: 'Ann' } : {});
    // The subject must hold the very same object as the record, not an equal copy.
    expect(service.activeRecordData.value).toBe(service.activeRecord.data);
  });

  it('for the former record is ignored, whether it comes over the socket or as a reply', () => {
    const { service, receive } = setUp();
    const late = new Subject<string>();
    const arrived = vi.fn();
    service.open(stay);
    // Three parts are filled first, because otherwise the check that opening another record
    // empties them would prove nothing.
    receive('sendGuestDetails', { guestId: 42, ...general('Ann'), guestjourneytab: [{}], tasktab: { tasks: [{}] } });
    // `whileOpen` ties a reply to the record that is open at this moment, here stay 42.
    late.pipe(service.whileOpen()).subscribe(arrived);

    service.open(contact);
    expect(service.activeRecord).toEqual({ data: {}, online: false });
    // The subjects fall back to empty values instead of undefined, while the parts of the record
    // itself are undefined again.
    expect([service.activeRecordData.value, service.journeySubject.value, service.activeRecordTasks.value]).toEqual([
      {},
      [],
      [],
    ]);
    // Both late answers carry the number 42, which is now the number of the open contact.
    receive('sendGuestDetails', { guestId: 42, ...general('Ann') });
    late.next('late');
    expect(service.activeRecord.data).toEqual({});
    expect(arrived).not.toHaveBeenCalled();

    // After closing, even an answer for the contact that was open last must not fill the record.
    service.close();
    receive('sendGuestDetails', { guestMasterId: 42, ...general('Bob') });
    expect(service.activeRecord.data).toEqual({});
  });

  it('shows its notifications, whichever record they are about', () => {
    const { service, receive, results } = setUp();
    service.open(stay);
    // Stay 7 isn't open, so its data would be ignored, but its notifications still reach the user.
    receive('sendGuestDetails', { guestId: 7, notifications: [{ notificationtypeId: 2, text: 'Room moved' }] });
    expect(results.showNotifications).toHaveBeenCalledOnce();
  });

  it('for a copy is used once, and an error is passed on', () => {
    const { service, receive, emitSocket } = setUp();
    const [copied, failed] = [vi.fn(), vi.fn()];
    service.getStay(42, 1).subscribe({ error: failed });
    // The question is read right after the request, because `lastCall` changes with the next one.
    const [, question, acknowledge] = emitSocket.mock.lastCall!;
    expect(question).toMatchObject({ guestId: 42, guestMasterId: null, iscopyreservation: 1 });
    acknowledge({ error: 'This stay is gone' });
    expect(failed).toHaveBeenCalledWith('This stay is gone');
    service.getStay(42, 1).subscribe(copied);
    // Two answers arrive, but the copy takes the first one and then stops listening. No record is
    // open, so the data must not appear there either.
    for (const name of ['Ann', 'Bob']) receive('sendGuestDetails', { guestId: 42, ...general(name) });
    expect(copied).toHaveBeenCalledOnce();
    expect(service.activeRecord.data).toEqual({});
  });

  it("holds a date of birth as noon of that day, and doesn't mark an unseen chat as read", () => {
    const { service, receive, marksRead } = setUp();
    service.open(stay);
    receive('sendGuestDetails', {
      guestId: 42,
      generalinfotab: { guestdata: { dateOfBirth: '1980-05-01' }, addfields: [] },
    });
    // At noon, a shift of a few hours between time zones doesn't change the day. The pattern
    // accepts any offset, so the test doesn't depend on the time zone of the machine.
    expect(service.activeRecord.data.dateOfBirth).toMatch(/^1980-05-01T12:00:00[+-]/);
    // Loading the chat isn't the same as seeing it, so no request may mark message 3 as read.
    receive('sendGuestDetails', { guestId: 42, chattab: { chatmessages: [message(1), message(3)] } });
    expect(marksRead()).toEqual([]);
  });
});

describe('a preloaded record', () => {
  const parts = [RecordDataType.general, RecordDataType.journey];

  it('is shown only when it is opened, and no part is requested twice', () => {
    const { service, receive, asked } = setUp();
    service.open(contact);
    // Asks for parts 1 and 2 of the stay while the contact stays open.
    service.askAhead(stay, parts);
    receive('sendGuestDetails', { guestId: 42, ...general('Ann') });
    expect(service.activeRecord.data).toEqual({});
    service.open(stay);
    // The answer for the journey is still on its way here. The service must wait for it instead of
    // asking again.
    service.getRecordData(RecordDataType.journey);
    receive('sendGuestDetails', { guestId: 42, guestjourneytab: [{}] });
    expect(service.activeRecord).toMatchObject({ data: { firstName: 'Ann' }, journey: [{}] });
    // The first 1 belongs to the contact, and 1 and 2 come from `askAhead`. Opening the stay adds
    // nothing.
    expect(asked()).toEqual([1, 1, 2]);
  });

  it("doesn't hold back the results of a save, and shows them once", () => {
    const { service, receive, results } = setUp();
    service.askAhead(stay, parts);
    receive('sendGuestDetails', { guestId: 42, notifications: [{ notificationtypeId: 2, text: 'Known guest' }] });
    // The notifications are shown on arrival, before the stay is opened. Opening it then uses the
    // kept data without showing them again.
    expect(results.showNotifications).toHaveBeenCalledOnce();
    service.open(stay);
    expect(results.showNotifications).toHaveBeenCalledOnce();
  });

  it.each(['record changed', 'request refused', 'other record opened'])(
    'is requested again when a record is opened after this: %s',
    (what) => {
      const { service, receive, asked, emitSocket } = setUp();
      service.askAhead(stay, parts);
      receive('sendGuestDetails', { guestId: 42, ...general('Ann') });
      if (what === 'record changed') receive('sendUpdatedGuestIds', [{ guestId: 42 }]);
      // This refuses the last request, the one for part 2. The general part has already arrived,
      // but it is dropped as well.
      if (what === 'request refused') emitSocket.mock.lastCall![2]({ error: 'No access' });
      service.open(what === 'other record opened' ? contact : stay);
      expect(service.activeRecord.data).toEqual({});
      // 1 and 2 were asked ahead, and the last 1 comes from opening the record. It proves that the
      // preloaded data wasn't used.
      expect(asked()).toEqual([1, 2, 1]);
    },
  );
});

test('the error of a refused request is shown until the next attempt, and never on another record', () => {
  const { service, emitSocket } = setUp();
  service.open(stay);
  // Kept from the first request, so that it can be called again after another record was opened.
  const refuse = emitSocket.mock.lastCall![2];
  refuse({ error: 'No access' });
  expect(service.failure()).toBe('No access');
  service.refresh();
  expect(service.failure()).toBeUndefined();
  service.open(contact);
  // The late refusal belongs to the stay and must not appear as an error of the contact.
  refuse({ error: 'No access' });
  expect(service.failure()).toBeUndefined();
});

test('a request that is lost with the connection fails, without the warning that a lost save needs', () => {
  const { service, receive } = setUp();
  const [askUser, failed] = [vi.fn(), vi.fn()];
  // The real `LostAnswers` is in use here, and only its question to the user is replaced.
  TestBed.inject(LostAnswers).askUser = askUser;
  service.open(stay);
  // The second round proves that a request made after an interruption also fails at the next one,
  // and that the first isn't reported again.
  for (const times of [1, 2]) {
    service.getNewest(stay, 'data').subscribe({ error: failed });
    receive('disconnect');
    expect(failed).toHaveBeenCalledTimes(times);
  }
  // The request from `open` was lost too, and its error is the one that is shown.
  expect(service.failure()).toBeInstanceOf(NoAnswer);
  expect(askUser).not.toHaveBeenCalled();
});

test("reloads all shown parts after a colleague's change and after an interruption, but only for the open record", () => {
  const { service, receive, listening, emitSocket, asked } = setUp();
  service.open(contact);
  service.getRecordData(RecordDataType.journey);
  // A request for a contact still names both ids of a stay, as null.
  expect(emitSocket.mock.lastCall![1]).toMatchObject({
    guestId: null,
    customerguestinstanceId: null,
    guestMasterId: 42,
    datatype: 2,
  });
  // This is stay 42, not the open contact 42, so nothing is loaded again.
  receive('sendUpdatedGuestIds', [{ guestId: 42, alertstatus: 1 }]);
  expect(asked()).toEqual([1, 2]);
  receive('sendUpdatedGuestIds', [{ guestId: 9 }, { guestMasterId: 42 }]);
  // One matching entry in the list is enough, and it reloads both shown parts.
  expect(asked()).toEqual([1, 2, 1, 2]);
  listening.next(false);
  // While the connection is down nothing is requested. Its return asks for the two parts again,
  // which makes six.
  expect(asked()).toHaveLength(4);
  listening.next(true);
  expect(asked()).toHaveLength(6);
});

test('several changes within a short time cause one reload, and none after another record was opened', async () => {
  const { service, receive, asked } = setUp();
  service.open(stay);
  receive('sendUpdatedGuestIds', [{ guestId: 42, alertstatus: 1 }]);
  vi.advanceTimersByTime(100);
  receive('sendUpdatedGuestIds', [{ guestId: 42, alertstatus: 0 }]);
  expect(await service.sendUpdatedRecord({ guestId: 42, guestMasterId: null, datatype: 1 })).toBe(true);
  // Two events and a save fall into the same delay: the first 1 is from opening, the second is the
  // single shared reload.
  expect(asked()).toEqual([1, 1]);
  receive('sendUpdatedGuestIds', [{ guestId: 42 }]);
  service.open(contact);
  // The third 1 is the contact's own request. A reload that was still waiting for the stay would
  // have made a fourth.
  expect(asked()).toEqual([1, 1, 1]);
});

test('an alert about another record plays a sound and offers to reload the list or to open the record', async () => {
  const { service, receive, asked, notices, playAudio, getRecords } = setUp();
  // The notice behaves as if the user pressed its button at once.
  notices.show.mockResolvedValue({ onAction: () => of(undefined) });
  service.open(stay);
  receive('sendUpdatedGuestIds', [{ guestId: 42, alertstatus: 1 }]);
  // Neither entry has an alert status, and the second is contact 42, not the open stay. So there
  // is no sound and no further reload.
  receive('sendUpdatedGuestIds', [{ guestId: 7 }, { guestMasterId: 42 }]);
  expect(playAudio).not.toHaveBeenCalled();
  expect(asked()).toHaveLength(2);
  receive('sendUpdatedGuestIds', [{ guestId: 7 }, { guestId: 8, alertstatus: 1 }]);
  expect(playAudio).toHaveBeenCalledOnce();
  // The current address is a list of records, so the button reloads that list with its active
  // view.
  await vi.waitFor(() => expect(getRecords).toHaveBeenCalledWith({ customerrecordviewId: 5 }));

  const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  // Away from the list, the same button opens the record instead.
  Object.assign(TestBed.inject(AppServerService), { currentRoute: '/main/dashboard/rooms' });
  receive('sendUpdatedGuestIds', [{ guestId: 8, alertstatus: 1 }]);
  await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith(['/main/records', 'guest', 8]));
  // Still one call, from the first alert: the second one didn't reload the list.
  expect(getRecords).toHaveBeenCalledOnce();
});

describe('a save', () => {
  it('reloads the shown parts and shows the result', async () => {
    const { service, asked, notices, results } = setUp();
    service.open(stay);
    expect(await service.sendUpdatedRecord({ guestId: 42, guestMasterId: null, datatype: 1 })).toBe(true);
    expect(asked()).toEqual([1, 1]);
    expect(notices.show).toHaveBeenCalledWith('Saved');
    // The offer is made even though this reply contains no charge updates, so deciding what to do
    // with none is left to `SaveResultsService`.
    expect(results.offerChargeUpdates).toHaveBeenCalledOnce();
  });

  it.each([
    ['succeeds', (reply: Subject<object>) => reply.next({ result: 'Saved' })],
    ['fails', (reply: Subject<object>) => reply.error('No')],
  ])('that %s after the event about its change causes only one reload', async (_case, answer) => {
    const { service, receive, asked, post } = setUp();
    // The reply stays open until the test answers it, so the event can arrive while the save is
    // still running.
    const reply = new Subject<object>();
    post.mockReturnValue(reply);
    service.open(stay);
    const saved = service.sendUpdatedRecord({ guestId: 42, guestMasterId: null, datatype: 1 });
    receive('sendUpdatedGuestIds', [{ guestId: 42 }]);
    answer(reply);
    // In the failing case this also proves that an ordinary error doesn't reject the promise of
    // `sendUpdatedRecord`.
    await saved;
    expect(asked()).toEqual([1, 1]);
  });

  it('that is answered with an empty list has succeeded, unless the session has expired', async () => {
    const { service, post } = setUp();
    const status = { statusflag: 3, successorId: 5, statusFlagDesc: 'Checked In' };
    post.mockReturnValue(of([]));
    service.open(stay);
    expect(await service.updateRecordStatus(status)).toBe('Resident status updated');
    // The same empty list now means that the user was sent to the login, so it must not be
    // reported as a success.
    Object.assign(TestBed.inject(AppServerService), { redirected: true });
    expect(await service.updateRecordStatus(status)).toBe(false);
  });

  it('that is based on a stale version throws, so that the form can repeat it', async () => {
    const { service, post, notices } = setUp();
    post.mockReturnValue(throwError(() => new ChangedMeanwhile()));
    service.open(stay);
    const saved = service.sendUpdatedRecord({ guestId: 42, guestMasterId: null, datatype: 1 });
    // Unlike an ordinary error, this one reaches the caller and shows no notice, because the form
    // handles it.
    await expect(saved).rejects.toThrow(ChangedMeanwhile);
    expect(notices.failed).not.toHaveBeenCalled();
  });

  it('of a form returns the text or throws the error, and shows no notice itself', async () => {
    const { service, post, notices } = setUp();
    service.open(stay);
    expect(await service.save({ guestId: 42, guestMasterId: null, datatype: 1 })).toBe('Saved');
    post.mockReturnValue(throwError(() => 'No'));
    await expect(service.save({ guestId: 42, guestMasterId: null, datatype: 1 })).rejects.toBe('No');
    // Collects the calls of both mocks, so one empty list proves that neither kind of notice was
    // shown.
    expect([notices.show, notices.failed].flatMap(({ mock }) => mock.calls)).toEqual([]);
  });

  it('gets the newest version of its own record and is sent, also after another record was opened', async () => {
    const { service, receive, post, asked } = setUp();
    const newest = vi.fn();
    service.open(stay);
    service.getNewest(stay, 'data').subscribe(newest);
    service.open(contact);
    receive('sendGuestDetails', { guestMasterId: 42, ...general('Bob') });
    // The stay is no longer open, but `getNewest` still waits for its answer. Ann goes to that
    // caller, and Bob to the open contact.
    receive('sendGuestDetails', { guestId: 42, ...general('Ann') });
    expect(newest.mock.calls).toMatchObject([[{ data: { firstName: 'Ann' } }]]);
    expect(service.activeRecord.data).toEqual({ firstName: 'Bob' });

    expect(await service.sendUpdatedRecord({ guestId: 42, guestMasterId: null, datatype: 1 })).toBe(true);
    expect(post).toHaveBeenCalledOnce();
    // The open record hasn't changed, so it isn't loaded again.
    expect(asked()).toEqual([1, 1, 1]);
  });

  // The address for a stay carries the status 3, while the one for a contact carries the successor
  // 5 and the customer 1.
  it.each([
    ['stay', stay, '/guest/updateGuestStatusFlag?customerGuestInstanceId=42&statusFlagId=3', 'Resident status updated'],
    [
      'contact',
      contact,
      '/guest/updateContactStatusFlag?gmId=42&successorId=5&custId=1',
      'Resident Contact Status Updated',
    ],
  ])('of a status uses the address for a %s', async (_kind, open, address, notice) => {
    const { service, post } = setUp();
    service.open(open);
    const status = { statusflag: 3, successorId: 5, statusFlagDesc: 'Checked In' };
    expect(await service.updateRecordStatus(status)).toBe(notice);
    expect(post).toHaveBeenCalledWith(address, {}, undefined);

    post.mockReturnValue(throwError(() => 'No'));
    // Here an ordinary error does reach the caller, in contrast to `sendUpdatedRecord`.
    await expect(service.updateRecordStatus(status)).rejects.toBe('No');
  });
});

test('a new stay is sent with its number of nights, and with room "0" if it has no room', () => {
  const { service, post } = setUp();
  // The request never gets a reply, so the test looks at nothing but what was sent.
  post.mockReturnValue(NEVER);
  service.addRecord({ SessionStartDate: '2026-03-07', SessionEndDate: '2026-03-09' });
  // From 7 to 9 March there are two nights. The end day itself isn't counted.
  expect(post.mock.lastCall).toMatchObject(['/guest/addNewGuest/', { lengthOfStay: 2, locationNumber: '0' }]);
});

describe('a chat message', () => {
  const arrive = (open = stay, journey: unknown[] = [{ type: 'order' }]) => {
    const all = setUp();
    // Angular creates a service when it is first injected, so this call makes it exist before the
    // first message arrives. Its result isn't needed.
    TestBed.inject(GuestChatService);
    all.service.open(open);
    // The empty list marks the chat as loaded. If the contact is open, this answer is ignored and
    // no part is filled.
    all.receive('sendGuestDetails', { guestId: 42, guestjourneytab: journey, chattab: { chatmessages: [] } });
    return all;
  };

  it('is added to the chat and the journey of the open stay, as unread', () => {
    const { service, receive, marksRead } = arrive();
    receive('message', [message(1)]);
    // An event may repeat messages that have already come. They are recognised by their
    // `communicationId`, so three events with five entries leave two messages.
    receive('message', [message(1), message(2, 42, { userName: 'frontdesk' })]);
    receive('message', [message(1), message(2, 42, { userName: 'frontdesk' })]);
    expect(service.activeRecord.chat!.map(({ communicationId }) => communicationId)).toEqual([1, 2]);
    // Both messages share one chat entry, which has the id of the first and stands before the
    // order. A user name marks staff and wins over the first name. The guest's name ends with a
    // space because the message has no last name.
    expect(service.journeySubject.value).toMatchObject([
      {
        type: 'chat',
        id: 1,
        group: [
          { sentBy: 'Ann ', senderType: 'guest' },
          { sentBy: 'frontdesk', senderType: 'user' },
        ],
      },
      { type: 'order' },
    ]);
    // The chat hasn't been seen, so the alert is set and nothing is marked as read.
    expect([marksRead(), service.activeRecord.data.chatAlert]).toEqual([[], 1]);
  });

  it('for another stay, or for the stay with the same number as the open contact, changes nothing', () => {
    for (const [open, from] of [
      [stay, 43],
      [contact, 42],
    ] as const) {
      const { service, receive, marksRead } = arrive(open);
      const before = service.activeRecord;
      receive('message', [message(1, from)]);
      // The record must stay the same object, so not even an equal copy may replace it.
      expect(service.activeRecord).toBe(before);
      expect(marksRead()).toEqual([]);
      // `setUp` runs twice in this test, and a testing module can't be configured again once
      // services have been created from it.
      TestBed.resetTestingModule();
    }
  });
});
