let button = (): Element | undefined => undefined;

/** What was pressed for what runs now: `Presses` knows it, which the login page does without. */
export const pressedButton = (): Element | undefined => button();

export const readPressedButton = (from: typeof button): void => void (button = from);
