/** "MM/DD/YYYY" of a stored day. */
export const shownDay = (day: string): string => `${day.slice(5, 7)}/${day.slice(8, 10)}/${day.slice(0, 4)}`;
