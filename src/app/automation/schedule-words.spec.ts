/*
 * Checks the sentence that scheduleWords builds for complete schedules and the empty string that
 * it returns for incomplete ones. Small fragments of a schedule are spread together for each row,
 * and the test fills the other properties with null or undefined before it compares the result.
 */
import { type NamedSchedule, scheduleWords } from './schedule-words';

/**
 * Unit ids count from 1 in the list minute, hour, day, week, month, so 3 gives "day".
 */
const [hour, day, week] = [2, 3, 4];
const daily = { intervaltime: 1, intervalName: 'Days' };
/**
 * Only the start time is shown when a rule runs once a day.
 */
const at6 = { starttimestatic: '18:00', endtimestatic: '18:00' };
const arrival = (startdateoffset: number, startDateOffsetTypeId = day) => ({
  startName: 'Arrival',
  startdateoffset,
  startDateOffsetTypeId,
});
const untilDeparture = { endName: 'Departure', enddateoffset: -2, endDateOffsetTypeId: day };
/**
 * Seven names give "Every day", because only the length is compared.
 */
const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];
const january = { startdatestatic: '2027-01-01', enddatestatic: '2027-01-31' };
/**
 * Hours with two different times count as repeated runs, which gives "between 8:00 AM and 6:00
 * PM".
 */
const shift = { intervaltime: 2, intervalName: 'Hours', starttimestatic: '08:00', endtimestatic: '18:00' };

describe('the description of a schedule reads', () => {
  // The first value is both the expected text and the test's name. The three empty rows lack a
  // start, an interval and an offset unit.
  it.each<[string, Partial<NamedSchedule>]>([
    ['1 day before Arrival at 6:00 PM', { ...daily, ...at6, ...arrival(-1) }],
    ['2 weeks after Arrival at 12:00 PM', { ...daily, ...arrival(2, week) }],
    ['On Arrival at 6:00 PM', { ...daily, ...at6, ...arrival(0) }],
    ['On Arrival 2 hours before 6:00 PM', { ...daily, ...at6, ...arrival(-2, hour) }],
    ['1 day before Arrival every 2 hours between 8:00 AM and 6:00 PM', { ...shift, ...arrival(-1) }],
    [
      'Every day from Arrival until 2 days before Departure at 6:00 PM',
      { ...daily, ...at6, ...arrival(0), ...untilDeparture },
    ],
    ['Every 3 days from 01/01/2027 until 01/31/2027 at 6:00 PM', { ...daily, intervaltime: 3, ...at6, ...january }],
    ['Every 2 hours from 01/01/2027 until 01/31/2027 between 8:00 AM and 6:00 PM', { ...shift, ...january }],
    ['Every Monday, Tuesday, and Friday at 6:00 PM', { intervaldays: ['Monday', 'Tuesday', 'Friday'], ...at6 }],
    ['Every day at 6:00 PM', { intervaldays: weekdays, ...at6 }],
    ['Every Monday from Arrival at 6:00 PM', { intervaldays: ['Monday'], ...at6, ...arrival(0) }],
    ['', { ...daily, ...at6 }],
    ['', { ...at6, ...arrival(-1) }],
    ['', { ...daily, ...at6, ...arrival(-1), startDateOffsetTypeId: null }],
  ])('%s', (words, schedule) => {
    const nothing = { intervaltime: null, intervaldays: null, startdatestatic: null, enddatestatic: null };
    const blank = {
      ...nothing,
      starttimestatic: null,
      endtimestatic: null,
      startdateoffset: null,
      enddateoffset: null,
    };
    const units = { startDateOffsetTypeId: null, endDateOffsetTypeId: null };
    const names = { intervalName: undefined, startName: undefined, endName: undefined };
    // The row's schedule is spread last, so that its values replace the blanks.
    expect(scheduleWords({ ...blank, ...units, ...names, ...schedule })).toBe(words);
  });
});
