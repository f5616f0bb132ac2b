/** "MM/DD/YYYY" of a stored day. */
export const shownDay = (day: string): string => `${day.slice(5, 7)}/${day.slice(8, 10)}/${day.slice(0, 4)}`;

/** At noon, a day is the same day nearly everywhere. */
export const atNoon = (day: string | null): string | null => day && `${day}T12:00:00.000Z`;
