/** Where letters go; an embedded editor is a document of its own. */
export const fields =
  'input:not([type=checkbox], [type=radio], [type=file]), textarea, [contenteditable], [role=combobox], iframe';

/** Where the Tab key leads to in the form around this place. */
export const stopsOf = (place: Element): HTMLElement[] =>
  [
    ...(place.closest('cdk-dialog-container, form') ?? document).querySelectorAll<HTMLElement>(
      `${fields}, button, a, [tabindex]`,
    ),
  ].filter((stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.checkVisibility());
