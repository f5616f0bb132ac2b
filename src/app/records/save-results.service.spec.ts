/*
 * Checks when `SaveResultsService` opens a dialog, what it shows there and what it sends after the
 * answer. The faked `show` plays the user: its promise resolves to the answer, with `undefined`
 * for a dialog closed without one, and the dialog counts as open while the promise is pending.
 * Server calls complete without a reply unless a test replaces them. One test renders the
 * "Results" dialog itself, because closing when empty is the dialog's own task.
 */
import { signal, type Signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { provideRouter, Router } from '@angular/router';
import { EMPTY, of } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { InvoicesService } from '../invoices/invoices.service';
import { DIALOG_PLACE } from '../shared/dialogs/dialog';
import { DialogStack } from '../shared/dialogs/dialog-stack.service';
import { NotificationListComponent } from './notification-list.dialog';
import { recordKey, type RecordNotification } from './open-record.model';
import { SaveResultsService } from './save-results.service';

const stay = recordKey('stay', 5);
function serviceWith(show: unknown): SaveResultsService {
  // Adds to what a test has configured before, so tests with further providers must call
  // `configureTestingModule` before this function. Once the service is injected, it is too late.
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { post: () => EMPTY, update: () => EMPTY } },
      { provide: DialogStack, useValue: { load: () => Promise.resolve(Object), show } },
      { provide: LoginService, useValue: { user: { customerId: 1 } } },
    ],
  });
  return TestBed.inject(SaveResultsService);
}

test('"Update Charges?" is asked again if it was closed without an answer, but not if it was answered', async () => {
  const show = vi.fn().mockResolvedValueOnce(undefined).mockResolvedValue(true);
  const service = serviceWith(show);
  // The first question is closed without an answer, so the second call asks again and gets a yes.
  // The third call has the same `transactionId` and is skipped. The faked `post` never emits, so
  // nothing clears the remembered id in between.
  for (const times of [1, 2, 2]) {
    await service.offerChargeUpdates(stay, { transactionId: 8, chargeUpdates: [{}] });
    expect(show).toHaveBeenCalledTimes(times);
  }
});

test('a user who keeps the charges is told if a colleague has updated them meanwhile', async () => {
  const retry = vi.fn();
  TestBed.configureTestingModule({
    providers: [{ provide: InvoicesService, useValue: { guestInvoiceItems: { retry } } }],
  });
  const service = serviceWith(() => Promise.resolve(false));
  // With `kept: false`, the server says that the charges were no longer there to be kept as they
  // were.
  vi.spyOn(TestBed.inject(AppServerService), 'update').mockReturnValue(of({ kept: false }));
  const show = vi.spyOn(TestBed.inject(NoticeService), 'show').mockResolvedValue(undefined);
  await service.offerChargeUpdates(stay, { transactionId: 8, chargeUpdates: [{}] });
  expect(show).toHaveBeenCalledWith(expect.stringContaining('already answered'));
  // The service imports the invoices code only at this point, so the reload comes a little after
  // the message.
  await vi.waitFor(() => expect(retry).toHaveBeenCalled());
});

test('notifications are added to the open "Results" dialog, and open it again after it was closed', async () => {
  let close = () => {};
  interface Opening {
    data: Signal<RecordNotification[]>;
  }
  // The dialog stays open until the test calls `close`, which belongs to the latest opening.
  const show = vi.fn((_list: unknown, _opening: Opening) => new Promise<void>((resolve) => (close = resolve)));
  const service = serviceWith(show);
  const say = (text: string) => service.showNotifications([{ notificationtypeId: 1, text }]);
  // All three calls run before the dialog is loaded. The first creates the list at once, the
  // second adds to it, and the third is dropped because its text is already there.
  const [first] = [say('First part'), say('Second part'), say('First part')];
  await vi.waitFor(() => expect(show).toHaveBeenCalled());
  close();
  // The list is given up only after the dialog's promise has resolved. Without this wait, "Later"
  // could be added to the list of the closed dialog.
  await first;
  void say('Later');
  await vi.waitFor(() => expect(show).toHaveBeenCalledTimes(2));
  // Reads the signals at the end, so texts that were added after the opening are included.
  const shown = show.mock.calls.map(([, { data }]) => data().map(({ text }) => text));
  expect(shown).toEqual([['First part', 'Second part'], ['Later']]);
});

test('"Results" also opens for a user who has gone on to another page, but not after the sign-out', async () => {
  const show = vi.fn().mockResolvedValue(undefined);
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: 'next', children: [] }])] });
  const service = serviceWith(show);
  // Runs `meanwhile` after the notification was reported but before its dialog has opened, as the
  // service is still waiting for the code of the dialog.
  const say = async (meanwhile: () => unknown) => {
    const said = service.showNotifications([{ notificationtypeId: 1, text: '$270.80 is not paid yet' }]);
    await meanwhile();
    await said;
  };
  await say(() => TestBed.inject(Router).navigateByUrl('/next'));
  expect(show).toHaveBeenCalledOnce();
  // The user id changes from `undefined` to 2, so the texts of the former user aren't shown to the
  // next one. The count stays at one.
  await say(() => Object.assign(TestBed.inject(LoginService), { user: { userId: 2 } }));
  expect(show).toHaveBeenCalledOnce();
});

test('the question about an open price takes its sentences out of "Results", also those that come later', async () => {
  const lists: Signal<RecordNotification[]>[] = [];
  const answers: (() => void)[] = [];
  const service = serviceWith((_dialog: unknown, { data }: { data: unknown }) => {
    // A signal is a function, which tells the list of "Results" from the data of the question.
    if (typeof data === 'function') lists.push(data as Signal<RecordNotification[]>);
    return new Promise<void>((resolve) => answers.push(resolve));
  });
  const say = (...texts: string[]) =>
    void service.showNotifications(texts.map((text) => ({ notificationtypeId: 1, text })));
  const shown = () => lists.map((list) => list().map(({ text }) => text));
  say('Two nights too many', 'Room moved');
  await vi.waitFor(() => expect(lists).toHaveLength(1));
  const asked = service.tellOpenPrice(stay, 8, 'Two nights too many\nOther price');
  say('Other price');
  // "Two nights too many" was removed from the open list when the question came, and "Other price"
  // was never added, because both are lines of the question.
  expect(shown()).toEqual([['Room moved']]);

  // After the answer, the same sentence can be about another change.
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  // The first entry belongs to "Results", which stays open. The second one closes the question,
  // and its sentences may then be listed again.
  answers[1]!();
  await asked;
  say('Other price');
  expect(shown()).toEqual([['Room moved', 'Other price']]);
});

test('"Results" closes when nothing is left in it', async () => {
  const [data, close] = [
    signal<RecordNotification[]>([{ notificationtypeId: 1, text: 'Two nights too many' }]),
    vi.fn(),
  ];
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [{ provide: DIALOG_PLACE, useValue: { data, close } }],
  });
  const dialog = TestBed.createComponent(NotificationListComponent);
  await dialog.whenStable();
  // One text is left, so the dialog must not close merely because it was rendered.
  expect(close).not.toHaveBeenCalled();
  // The service empties the same signal when a question takes over the last sentence. An empty
  // dialog would be left in the user's way.
  data.set([]);
  await dialog.whenStable();
  expect(close).toHaveBeenCalledOnce();
});

test('a credit for lost days names the amount on its button, so the server gives no other one', async () => {
  const service = serviceWith(() => Promise.resolve('correct'));
  const post = vi.spyOn(TestBed.inject(AppServerService), 'post');
  // There is no `correctCharge` here, so the button sends the request to the server instead of
  // letting the user correct a charge.
  await service.tellOpenPrice(stay, 8, 'Two nights too many', { label: 'Credit $84.70', creditAmount: 84.7 });
  expect(post).toHaveBeenCalledWith(
    '/invoices/checkForChargeUpdates/',
    expect.objectContaining({ transactionId: 8, creditAmount: 84.7 }),
  );
});
