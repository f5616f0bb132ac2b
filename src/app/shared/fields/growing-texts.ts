import { afterEveryRender, type Injector } from '@angular/core';

/** A polyfill for the CSS property `field-sizing`: text areas with `--field-sizing` grow with their text. */
export function growTexts(injector: Injector): void {
  const fitted = new WeakMap<HTMLTextAreaElement, string>();
  const fit = () => {
    for (const field of document.querySelectorAll('textarea')) {
      const [text, { style }] = [`${field.clientWidth} ${field.value}`, field];
      if (fitted.get(field) === text || !getComputedStyle(field).getPropertyValue('--field-sizing')) continue;
      fitted.set(field, text);
      // The margin keeps the height of the page during the measurement, so that it doesn't scroll.
      style.marginBottom = `${field.offsetHeight}px`;
      style.height = '0';
      style.height = `${field.scrollHeight}px`;
      style.marginBottom = '';
    }
  };
  afterEveryRender({ mixedReadWrite: fit }, { injector });
}
