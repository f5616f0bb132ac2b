import { afterEveryRender, type Injector } from '@angular/core';

/** Lets text fields grow with their text in a browser without `field-sizing`; the styles name those that do. */
export function growTexts(injector: Injector): void {
  const fitted = new WeakMap<HTMLTextAreaElement, string>();
  const fit = () => {
    for (const field of document.querySelectorAll('textarea')) {
      const [text, { style }] = [`${field.clientWidth} ${field.value}`, field];
      if (fitted.get(field) === text || !getComputedStyle(field).getPropertyValue('--field-sizing')) continue;
      fitted.set(field, text);
      // The page keeps its height, and so its place, while the text is measured.
      style.marginBottom = `${field.offsetHeight}px`;
      style.height = '0';
      style.height = `${field.scrollHeight}px`;
      style.marginBottom = '';
    }
  };
  afterEveryRender({ mixedReadWrite: fit }, { injector });
}
