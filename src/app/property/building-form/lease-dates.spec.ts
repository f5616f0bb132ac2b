/*
 * Checks that leaseDates goes by field id, not position: here 515, the end, comes before 516, the
 * start.
 */
import { leaseDates } from './lease-dates';

it("finds the start and end of a lease at any position in the room's values", () => {
  const values = [1, 515, 516].map((refsystemfieldId, day) => ({ refsystemfieldId, valuedate: `2030-01-0${day + 1}` }));
  expect(leaseDates({ tagValues: JSON.stringify(values) })).toEqual({ start: '2030-01-03', end: '2030-01-02' });
});
