import { effect, type Signal, signal } from '@angular/core';

import { isPicture } from './shown-picture';

/** The file that the user has chosen. The input is reset, so that the same file can be chosen again. */
export function takeFile(chooser: HTMLInputElement): File | undefined {
  const file = chooser.files?.[0];
  chooser.value = '';
  return file;
}

/** An address for a preview of the chosen picture. It is released when another file is chosen. Empty for other files. */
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
