import { effect, type Signal, signal } from '@angular/core';

import { isPicture } from './shown-picture';

/** Takes the file out of a file input, which then takes the same one again. */
export function takeFile(chooser: HTMLInputElement): File | undefined {
  const file = chooser.files?.[0];
  chooser.value = '';
  return file;
}

/** An address that shows the file for as long as it is the chosen one; empty for what is no picture. */
export function previewOf(file: () => File | undefined): Signal<string> {
  const preview = signal('');
  effect((onCleanup) => {
    const chosen = file();
    const address = chosen && isPicture(chosen) ? URL.createObjectURL(chosen) : '';
    preview.set(address);
    if (address) onCleanup(() => URL.revokeObjectURL(address));
  });
  return preview;
}
