/*
 * Checks, by moving the system date, how long the stored mark for seen prices lasts.
 */
import { areUpgradesSeen, markUpgradesSeen } from './upgrade-reminder';

afterEach(() => {
  vi.useRealTimers();
  localStorage.clear();
});

it.each(['08:00', '15:00', '23:30'])(
  "upgrade prices that were seen at %s are due again at 9:00 on the next day, in the user's time zone",
  async (time) => {
    // New York is at -05:00 in January, so the mark set here expires on 2030-01-16 at 14:00 UTC.
    const at = (moment: string) => vi.setSystemTime(new Date(`${moment}:00-05:00`));
    expect(await areUpgradesSeen()).toBe(false);
    at(`2030-01-15T${time}`);
    await markUpgradesSeen('09:00', 'America/New_York');
    at('2030-01-16T08:59');
    expect(await areUpgradesSeen()).toBe(true);
    at('2030-01-16T09:01');
    expect(await areUpgradesSeen()).toBe(false);
  },
);
