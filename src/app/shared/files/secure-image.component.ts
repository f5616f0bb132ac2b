/*
 * Waits until the element is visible, then fetches the file and shows it through an object URL.
 * The observer sets a signal, the effect reacts to it and to `fileName`, and the template follows
 * `address` and `failed`.
 */
import { Component, DestroyRef, effect, ElementRef, inject, input, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { UploadService } from '../../core/requests/upload.service';

/** A picture that needs a sign-in. It is loaded with the user's credential when it scrolls into view. */
@Component({
  selector: 'app-secure-image',
  imports: [MatIcon],
  template: `
    @if (address()) {
      <img [src]="address()" [alt]="alt()" (error)="failed.set(true)" />
    } @else if (failed()) {
      <mat-icon svgIcon="broken_image" aria-hidden="false" aria-label="The picture can't be shown" />
    }
  `,
  styles: `
    :host {
      display: grid;
      min-height: 1px;
      place-items: center;
    }
    img {
      max-width: 100%;
      max-height: var(--secure-image-height, none);
    }
  `,
})
export class SecureImageComponent {
  readonly fileName = input.required<string>();
  readonly alt = input('');
  readonly address = signal('');
  readonly failed = signal(false);

  constructor() {
    const upload = inject(UploadService);
    const inSight = signal(false);
    const sight = new IntersectionObserver((entries) => {
      // It is never set back to false, so scrolling away and back doesn't load the picture again.
      if (entries.some(({ isIntersecting }) => isIntersecting)) inSight.set(true);
    });
    sight.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => sight.disconnect());

    effect((onCleanup) => {
      if (!inSight()) return;
      // Clears the failure of an earlier file, so its icon doesn't stay while the next one loads.
      this.failed.set(false);
      const loading = upload.getSecureFile(this.fileName()).subscribe({
        next: (bytes) => this.address.set(URL.createObjectURL(bytes)),
        error: () => this.failed.set(true),
      });
      // Runs before the effect repeats for a new name, and on destruction. Unsubscribing comes
      // first, so a late reply can't set an address that nobody revokes.
      onCleanup(() => {
        loading.unsubscribe();
        URL.revokeObjectURL(this.address());
        this.address.set('');
      });
    });
  }
}
