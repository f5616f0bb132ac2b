/*
 * Plays a whole stay, from the reminder a week ahead to the cleaning after departure, by moving
 * the clock and running the server's jobs by hand. The global Date is replaced by one that runs
 * ahead by a variable number of milliseconds, which the server shares because it runs in this
 * process. After each jump the test compares the letters to one guest with those expected so far.
 * The steps must stay in the order of the calendar, since each comparison skips the letters of the
 * earlier ones.
 */
import { schedules as invoiceSchedules } from '../server/areas/invoice-schedules/schedules.ts';
import { schedules } from '../server/areas/invoices/schedules/schedules.service.ts';
import { itemTemplates } from '../server/areas/invoices/setup/setup.service.ts';
import { addLink } from '../server/areas/invoices/stay-schedules/linking.service.ts';
import { contacts, stays } from '../server/areas/records/records.service.ts';
import { tasks } from '../server/areas/tasks/tasks.service.ts';
import { dayPlus, todayOf } from '../server/platform/days.ts';
import { PaymentFrequency } from '../src/app/invoice-schedules/invoice-schedule.model.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { expect, test } from './console.ts';
import { button, choose } from './controls.ts';

/**
 * Kept under its own name, because the global Date is exchanged during a test and has to be put
 * back.
 */
const RealDate = Date;
let ahead = 0;
/** The clock of this process, and so also that of the server. */
class PassingDate extends RealDate {
  /**
   * Without an argument the date is the shifted present. A given number is taken as it is, so
   * stored times don't move.
   */
  constructor(...given: [] | [number]) {
    if (given.length) super(...given);
    else super(PassingDate.now());
  }
  static override now = () => RealDate.now() + ahead;
}
test.beforeEach(() => void (globalThis.Date = PassingDate as DateConstructor));
// Later tests in the same process must find the real clock again, with no shift left over.
test.afterEach(() => {
  globalThis.Date = RealDate;
  ahead = 0;
});

const jobs = ['automation rules', 'scheduled messages', 'scheduled charges', 'scheduled invoices'];

// Sets up a guest and a stay of its own, then goes through reminder, arrival, invoice and
// departure.
test('while staff press only check-in and check-out, a guest gets each letter once, and the room is cleaned', async ({
  page,
  server,
  signedInAs,
}) => {
  const { store } = server.local;
  const today = todayOf(store, 1);
  // The first day of the following month: 2031-03-31 becomes 2031-03-01 and then 2031-04-01.
  const nextMonth = (day: string) => dayPlus(`${day.slice(0, 8)}01`, { months: 1 });
  // Late enough for a reminder that is sent a week before the arrival.
  const first = nextMonth(dayPlus(today, { days: 11 }));
  // The stay spans the first of a month, when the monthly invoice is due. If today is 2031-03-20,
  // first is 2031-04-01, the stay lasts from 03-30 to 04-02, and the reminder is due on 03-23,
  // which is still ahead.
  const [arrival, departure] = [dayPlus(first, { days: -2 }), dayPlus(first, { days: 1 })];

  const { id: _stay, ...stay } = stays(store).find(
    ({ guestinstancetypeId, roomId }) => guestinstancetypeId === 1 && roomId !== null,
  )!;
  // Frees the room, so that no other stay occupies it when the new guest arrives.
  for (const { id } of stays(store).by('roomId', stay.roomId)) stays(store).update(id, { roomId: null });
  const { id: _contact, ...contact } = contacts(store).get(stay.contactId)!;
  const email = 'ida.lind@example.com';
  const { id: contactId } = contacts(store).insert({
    ...contact,
    firstName: 'Ida',
    lastName: 'Lind',
    email,
    MobilePhone: null,
  });
  // The stay is a copy, and marks taken over from its model could suppress a letter. They are
  // spread after the model's values and so replace them.
  const marks = { welcomeMessage: 0, readyroomMessage: 0, oversatMessage: 0, thankyouMessage: 0 } as const;
  const booked = { contactId, payeeId: null, arrival, departure, statusFlag: StayStatus.reserved, endedOn: null };
  const { id } = stays(store).insert({ ...stay, ...marks, ...booked });
  addLink(store, {
    customerId: 1,
    stayId: id,
    contactId: null,
    assignedguestinstanceId: id,
    linkedOn: today,
    invoiceitemtemplateId: itemTemplates(store).by('invoiceitemtemplatename', 'Parking')[0]!.id,
    invoiceitemscheduleId: schedules(store).by('invoiceitemschedulename', 'Once at arrival')[0]!.id,
  });
  // Makes the guests' invoices due on the first of each month, which falls within the stay.
  const guests = invoiceSchedules(store).by('guestschedule', 1)[0]!;
  invoiceSchedules(store).update(guests.id, { paymentfrequencytypeId: PaymentFrequency.monthly, dayofinterval: 1 });

  const runJobs = async () => {
    for (const name of jobs) await server.local.jobs.run(name);
  };
  const waitUntil = async (day: string) => {
    // Sets the shift so that it is now 16:00 UTC on the given day. The browser has a clock of its
    // own and is set to the same moment.
    ahead = RealDate.parse(`${day}T16:00:00Z`) - RealDate.now();
    await page.clock.setFixedTime(new Date());
    // Every job runs several times a day, but must do its work only once.
    await runJobs();
    await runJobs();
  };
  // Subjects of the letters to this guest, oldest first.
  const letters = () =>
    server.local.outbox
      .newestFirst(Infinity)
      .filter(({ to }) => to === email)
      .map(({ subject }) => subject)
      .reverse();
  const setStatus = async (status: string) => {
    await page.goto(`/main/records/guest/${id}`);
    await choose(page, 'Guest Status', status);
    await button(page, 'Save status').click();
    await expect(page.getByText('Guest status updated')).toBeVisible();
    await runJobs();
  };

  // Both letters come from the same run of the jobs, so they are compared in sorted order.
  const expected = ['The deposit for your stay', 'Your stay at Harbour Residences'];
  await waitUntil(dayPlus(arrival, { days: -7 }));
  expect(letters().sort()).toEqual(expected);

  await signedInAs('frontdesk@demo.test');
  await waitUntil(arrival);
  await setStatus('Checked In');
  expect(letters().slice(2)).toEqual(['Welcome to Harbour Residences']);

  // The server is off for two days, also at the time when the invoice is due.
  await server.stop();
  // Two days in milliseconds. Time passes while the server is stopped, so it starts again on the
  // day of the invoice.
  ahead += 2 * 86_400_000;
  await server.start();
  await waitUntil(first);
  expect(letters().slice(3)).toEqual(['Your invoice from Harbour Residences']);

  await waitUntil(departure);
  await setStatus('Checked Out');
  expect(letters().slice(4)).toEqual(['Thank you for staying with us']);
  // The store is taken from server.local again, because the server has been restarted in the
  // meantime.
  const ofRoom = tasks(server.local.store).filter(({ issueDesc, stayId }) => stayId === id && /clean/i.test(issueDesc));
  expect(ofRoom).toHaveLength(1);
});
