/** The counts that the navigation shows. */
export interface BadgeCounts {
  /** The number of stays that need attention, in all record views of the user. */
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
