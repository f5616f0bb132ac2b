let zone = (): string | undefined => undefined;

/** The time zone of the signed-in user's property: "today" is its day, also where nothing is injected. */
export const propertyZone = (): string | undefined => zone();

export const readPropertyZone = (from: typeof zone): void => void (zone = from);

let latest = { minute: 0, timeZone: '' as string | undefined, day: '' };

/** "YYYY-MM-DD" of the present day at the property; on the user's own clock where its zone isn't known. */
export function todayText(): string {
  const timeZone = zone();
  // Days begin with a minute everywhere, and asking a time zone takes long.
  const minute = Math.floor(Date.now() / 60_000);
  if (latest.minute !== minute || latest.timeZone !== timeZone)
    latest = { minute, timeZone, day: presentDay(timeZone) };
  return latest.day;
}

function presentDay(timeZone: string | undefined): string {
  try {
    return dayIn(timeZone);
  } catch {
    return dayIn(undefined);
  }
}

function dayIn(timeZone: string | undefined): string {
  if (!('Temporal' in globalThis))
    return new Intl.DateTimeFormat('sv', { year: 'numeric', month: '2-digit', day: '2-digit', timeZone }).format(
      Date.now(),
    );
  // Ready at once, while the first use of `Intl` holds a page up for longer than drawing a list.
  const zone = timeZone ?? Temporal.Now.timeZoneId();
  return Temporal.Instant.fromEpochMilliseconds(Date.now()).toZonedDateTimeISO(zone).toPlainDate().toString();
}
