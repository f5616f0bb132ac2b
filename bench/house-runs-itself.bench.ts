/*
 * Measures the jobs that a server repeats all the time, in the usual case that nothing is due, and
 * then what the automation rules add to a save. Each of the first three parts fills the store,
 * runs its job once without timing it, and then times further runs. All parts share one store, so
 * the 20,000 stays of the first part also burden the later ones.
 */
import { workflowRules } from '../server/areas/automation/workflow-rule.service.ts';
import { storedMessages } from '../server/areas/guest-messages/stored-messages.service.ts';
import {
  scheduleLinks,
  schedules as financialSchedules,
} from '../server/areas/invoices/schedules/schedules.service.ts';
import { itemTemplates } from '../server/areas/invoices/setup/setup.service.ts';
import { addLink } from '../server/areas/invoices/stay-schedules/linking.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { startTestServer } from '../server/test-client.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { median, report, timeOf, timeServerSteps } from './bench.ts';

const { server, as, close } = await startTestServer();
const { store, jobs } = server;

/** One schedule of each kind. */
const schedules = [
  { refScheduledDayId: 1, startDateOffset: -7 },
  { refScheduledDayId: 1 },
  { refScheduledDayId: 2, startDateOffset: 1 },
  { refScheduledDayId: 4 },
  { refScheduledDayId: '-', eventTime: '2030-01-01' },
  { refScheduledDayId: 1, refIntervalId: 3 },
  { refScheduledDayId: 1, refIntervalId: 2, fixedEndDate: 1, refScheduledDayIdEnd: 2, endDateOffset: -1 },
];
store.transaction(() => {
  const past = stays(store).filter(({ statusFlag }) => statusFlag === StayStatus.checkedOut);
  // The size is checked only after a full round over the past stays, so there may be slightly more
  // than 20,000. With 15 past stays, 19,990 would grow to 20,005.
  while (stays(store).size < 20_000) for (const stay of past) stays(store).insert({ ...stay, id: undefined });
  const { id: _id, ...message } = storedMessages(store).by('Description', 'Thank you')[0]!;
  const scheduled = { ...message, isAutomaticMessage: 1, messageTimeStart: '12:00 AM', sentAfterManual: 0 } as const;
  // The messages take the seven schedules in turn, so the eighth message has the first schedule
  // again.
  for (let index = 0; index < 30; index++)
    storedMessages(store).insert({ ...scheduled, ...schedules[index % schedules.length] });
});

const minute = () => jobs.run('scheduled messages');
// This run deals with whatever is due already, so that the timed runs measure only the search for
// due messages.
await minute();
// Must come before the first report. Without measured steps, the limits would be compared in plain
// milliseconds and depend on the speed of the machine.
timeServerSteps();
report('a minute without due messages, with 20,000 stays and 30 schedules', await timeOf(minute), 'ms', 50);

const rules = () => jobs.run('automation rules');
store.transaction(() => {
  const sample = workflowRules(store).by('customerId', 1);
  // Fills up to 50 rules for this customer: with 8 samples, it adds 42 copies.
  for (let count = sample.length; count < 50; count++)
    workflowRules(store).insert({ ...sample[count % sample.length]!, id: undefined });
});
await rules();
report('a minute in which none of 50 rules is due, with 20,000 stays', await timeOf(rules), 'ms', 50);

const charges = () => jobs.run('scheduled charges');
store.transaction(() => {
  // Any existing link serves as the pattern. Its template, schedule and stay are replaced below.
  const { id: _id, ...link } = scheduleLinks(store).find(() => true)!;
  const rent = {
    invoiceitemtemplateId: itemTemplates(store).by('invoiceitemtemplatename', 'Monthly Rent')[0]!.id,
    invoiceitemscheduleId: financialSchedules(store).by('createinpast', false)[0]!.id,
  };
  for (const { id: stayId } of stays(store).by('statusFlag', StayStatus.checkedOut).slice(0, 2000))
    addLink(store, { ...link, ...rent, stayId, assignedguestinstanceId: stayId });
});
await charges();
report('a minute in which none of 2,000 linked schedules is due', await timeOf(charges), 'ms', 50);

const { call } = as('admin@demo.test');
const stay = stays(store).find(({ customerId, statusFlag }) => customerId === 1 && statusFlag === StayStatus.reserved)!;
const times: number[] = [];
for (let count = 0; count < 300; count++) {
  // The time changes with each save, from 10:00 to 19:00 and then from the start, so no save
  // repeats the value of the one before.
  const checkouttime = `${10 + (count % 10)}:00`;
  const { error } = await call('/guest/updateGuestDetails', { datatype: 1, guestId: stay.id, checkouttime });
  if (error) throw new Error(error);
  // The clock starts after the answer, so the save itself isn't part of the figure. The first 100
  // of the 300 rounds are left out as a warm-up.
  const answered = performance.now();
  await rules();
  times.push(performance.now() - answered);
}
// Automation rules run after the save was answered.
report('what 50 rules add to a save', median(times.slice(100)), 'ms', 1);
await close();
