/** The statuses of stays, by their `statusflag`. The customer's own names for them come from the server. */
export const StayStatus = {
  lead: 6,
  reserved: 2,
  checkedIn: 3,
  checkedOut: 4,
  cancelled: 5,
  waitlist: 1,
} as const;

/** Stays with these statuses no longer occupy a room. */
export const endedStatuses: readonly number[] = [StayStatus.checkedOut, StayStatus.cancelled];

/** A stay with such a status doesn't occupy a room until it is booked. */
export const waitingStatuses: readonly number[] = [StayStatus.lead, StayStatus.waitlist];

/** With these statuses, the guest has not arrived yet. */
export const yetToCome: readonly number[] = [...waitingStatuses, StayStatus.reserved];
