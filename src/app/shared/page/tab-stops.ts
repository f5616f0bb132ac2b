/** A selector for everything into which users type. An `iframe` contains an embedded editor. */
export const fields =
  'input:not([type=checkbox], [type=radio], [type=file]), textarea, [contenteditable], [role=combobox], iframe';

/** The elements at which the Tab key stops, in the dialog or form that contains `place`. */
export const stopsOf = (place: Element): HTMLElement[] =>
  [
    ...(place.closest('cdk-dialog-container, form') ?? document).querySelectorAll<HTMLElement>(
      `${fields}, button, a, [tabindex]`,
    ),
  ].filter((stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.checkVisibility());
