let zone = (): string | undefined => undefined;

/** The time zone of the signed-in user's property: "today" is its day, also where nothing is injected. */
export const propertyZone = (): string | undefined => zone();

export const readPropertyZone = (from: typeof zone): void => void (zone = from);
