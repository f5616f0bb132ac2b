/*
 * Shows either a stored picture or a file that is still to be uploaded, through one `address` that
 * the template turns into an image or an empty box.
 */
import { Component, computed, input } from '@angular/core';

import { environment } from '../../../environments/environment';
import { previewOf } from './chosen-file';
import type { Picture } from './picture';

/** A picture in a box with the proportions of the guests' app. Grey borders show where the picture doesn't fill it. */
@Component({
  selector: 'app-picture-box',
  template: `
    @if (address()) {
      <img alt="Preview" [src]="address()" />
    }
  `,
  styles: `
    :host {
      display: block;
      width: min(var(--picture-width, 25rem), 100%);
      aspect-ratio: 16 / 9;
      overflow: hidden;
      border-radius: 0.375rem;
      background: #55585c;
    }
    :host(:empty) {
      background: var(--mat-sys-surface-container-high);
    }
    img {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: contain;
    }
  `,
})
export class PictureBoxComponent {
  readonly picture = input.required<Picture | null>();

  /**
   * A stored name or null gives `undefined` here, so there is a file to preview just for a pending
   * picture.
   */
  readonly #pending = previewOf(() => {
    const picture = this.picture();
    return typeof picture === 'string' ? undefined : picture?.file;
  });
  protected readonly address = computed(() => {
    const picture = this.picture();
    // A name such as `a.png` becomes the storage address plus `a.png`. An empty name or null stays
    // falsy, so no image is rendered.
    return typeof picture === 'string' ? picture && environment.fileStorageUrl + picture : picture && this.#pending();
  });
}
