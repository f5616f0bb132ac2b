import type { RecordTag, StayRecord } from '../../../records/record.model';
import { StayStatus } from '../../../records/stay-status.model';
import { chipText, stayMoment } from './stay-texts';

const stay = (SessionStartDate: string, SessionEndDate: string) => ({ SessionStartDate, SessionEndDate }) as StayRecord;

it.each([
  ['2026-03-10', '2026-03-12', 'In 2 days'],
  ['2026-03-09', '2026-03-12', 'Arrival tomorrow'],
  ['2026-03-08', '2026-03-08', 'Arrival today'],
  ['2026-03-07', '2026-03-10', 'Night 2 of 3'],
  ['2026-03-01', '2026-03-08', 'Departure today'],
  ['2026-03-01', '2026-03-07', undefined],
  ['', '2026-03-07', undefined],
])('describes the stage of a stay from %s to %s as "%s"', (arrival, departure, text) => {
  expect(stayMoment(stay(arrival, departure), '2026-03-08')?.text).toBe(text);
});

it.each([
  ['2026-03-07', '2026-03-08', { kind: 'arriving', text: 'Due yesterday' }],
  ['2026-03-03', '2026-03-08', { kind: 'arriving', text: 'Due 5 days ago' }],
  ['2026-03-06', '2026-03-07', { kind: 'absent', text: 'Never arrived' }],
  ['2025-03-06', '2025-03-07', { kind: 'absent', text: 'Never arrived' }],
])("reports that a guest hasn't arrived who was expected from %s to %s", (arrival, departure, moment) => {
  const due = { ...stay(arrival, departure), statusFlag: StayStatus.reserved };
  expect(stayMoment(due, '2026-03-08')).toEqual(moment);
  expect(stayMoment({ ...due, statusFlag: StayStatus.cancelled }, '2026-03-08')).toBeUndefined();
});

it.each([
  ['2026-03-07', 'Departure was yesterday'],
  ['2026-03-03', 'Departure was 5 days ago'],
])('reports a guest who is still checked in although their stay ended on %s', (departure, text) => {
  const late = { ...stay('2026-03-01', departure), statusFlag: StayStatus.checkedIn };
  expect(stayMoment(late, '2026-03-08')).toEqual({ kind: 'overstaying', text });
});

it('shows "Early arrival" for a guest who is checked in before the first day', () => {
  const early = { ...stay('2026-03-09', '2026-03-12'), statusFlag: StayStatus.checkedIn };
  expect(stayMoment(early, '2026-03-08')).toEqual({ kind: 'staying', text: 'Early arrival' });
});

it('counts days instead of nights if the customer does', () => {
  expect(stayMoment(stay('2026-03-07', '2026-03-10'), '2026-03-08', true)?.text).toBe('Day 2 of 4');
});

it('shows nothing for a stay that was cancelled or has ended', () => {
  const due = stay('2026-03-08', '2026-03-10');
  const texts = Object.entries(StayStatus).map(([name, statusFlag]) => [
    name,
    stayMoment({ ...due, statusFlag }, '2026-03-08')?.text,
  ]);
  expect(Object.fromEntries(texts)).toEqual({
    lead: 'Arrival today',
    waitlist: 'Arrival today',
    reserved: 'Arrival today',
    checkedIn: 'Night 1 of 2',
    checkedOut: undefined,
    cancelled: undefined,
  });
});

it.each([
  [{ valuebool: 1 }, 'Pool'],
  [{ valueint: 0 }, 'Pool: 0'],
  [{ valuestring: '', valuename: 'Cat' }, 'Pool: Cat'],
  [{ valuedate: '2024-01-05T00:00:00Z' }, 'Pool: Jan 5, 2024'],
  [{}, 'Pool'],
])('shows a label with the value %j as "%s"', (value, text) => {
  expect(chipText({ tagId: 1, tagName: 'Pool', ...value } as RecordTag)).toBe(text);
});
