/** The stay statuses by their `statusflag`. A customer's list, with its own words for them, comes from the server. */
export const StayStatus = {
  lead: 6,
  reserved: 2,
  checkedIn: 3,
  checkedOut: 4,
  cancelled: 5,
  waitlist: 1,
} as const;

/** Stays with these statuses hold no room any more. */
export const endedStatuses: readonly number[] = [StayStatus.checkedOut, StayStatus.cancelled];

/** Such a stay takes its room only once it is booked. */
export const waitingStatuses: readonly number[] = [StayStatus.lead, StayStatus.waitlist];

/** The guest of such a stay has not arrived. */
export const yetToCome: readonly number[] = [...waitingStatuses, StayStatus.reserved];
