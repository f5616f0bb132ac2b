import { storedMessages } from '../server/areas/messages/stored-messages.service.ts';
import { stays } from '../server/areas/records/records.service.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { startTestServer } from '../server/test-client.ts';
import { report, timeOf, timeServerSteps } from './bench.ts';

const { server, close } = await startTestServer();
const { store, jobs } = server;

/** One of each kind. */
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
  while (stays(store).size < 20_000) for (const stay of past) stays(store).insert({ ...stay, id: undefined });
  const { id: _id, ...message } = storedMessages(store).by('Description', 'Thank you')[0]!;
  const scheduled = { ...message, isAutomaticMessage: 1, messageTimeStart: '12:00 AM', sentAfterManual: 0 } as const;
  for (let index = 0; index < 30; index++)
    storedMessages(store).insert({ ...scheduled, ...schedules[index % schedules.length] });
});

const minute = () => jobs.run('scheduled messages');
await minute();
timeServerSteps();
report('a minute without due messages, with 20,000 stays and 30 schedules', await timeOf(minute), 'ms', 50);
await close();
