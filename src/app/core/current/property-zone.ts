let zone = (): string | undefined => undefined;

/** The time zone of the signed-in user's property. It is a plain function, for code outside of an injection context. */
export const propertyZone = (): string | undefined => zone();

export const readPropertyZone = (from: typeof zone): void => void (zone = from);

let latest = { minute: 0, timeZone: '' as string | undefined, day: '' };

/** Today at the property, "YYYY-MM-DD". If its time zone isn't known, the browser's is used. */
export function todayText(): string {
  const timeZone = zone();
  // The result is cached for a minute, because converting time zones is slow.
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
  // Much faster than the first use of `Intl`.
  const zone = timeZone ?? Temporal.Now.timeZoneId();
  return Temporal.Instant.fromEpochMilliseconds(Date.now()).toZonedDateTimeISO(zone).toPlainDate().toString();
}
