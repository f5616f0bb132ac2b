/** What waits for the signed-in user, as the drawer shows it. */
export interface BadgeCounts {
  /** Stays that need attention, in any of the user's record views. */
  guests: number;
  chat: number;
  tasks: number;
  comments: number;
  contacts: number;
  rooms: number;
  recordViewBadgeCounts: { alertCount: number }[];
}

export const noCounts: BadgeCounts = {
  guests: 0,
  chat: 0,
  tasks: 0,
  comments: 0,
  contacts: 0,
  rooms: 0,
  recordViewBadgeCounts: [],
};
