import { Component, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import { videoPlayers } from './video-players.model';

/** The address in an embed code, if it belongs to a known video player. The code itself is never added to the page. */
export function playerAddress(code: string): string | undefined {
  if (!code.startsWith('<iframe')) return undefined;
  const frame = new DOMParser().parseFromString(code, 'text/html').querySelector('iframe');
  const address = URL.parse(frame?.getAttribute('src') ?? '')?.href;
  return videoPlayers.some((player) => address?.startsWith(player)) ? address : undefined;
}

/** Shows the video of an embed code in a sandboxed frame. */
@Component({
  selector: 'app-video-embed',
  template: `
    @if (source(); as address) {
      <iframe
        title="Video"
        loading="lazy"
        allowfullscreen
        referrerpolicy="strict-origin"
        sandbox="allow-scripts allow-same-origin allow-presentation"
        [src]="address"
      ></iframe>
    } @else if (code()) {
      <p>There is no preview, because this is not the embed code of a Youtube or Vimeo player.</p>
    }
  `,
  styles: `
    iframe {
      display: block;
      width: min(25rem, 100%);
      aspect-ratio: 16 / 9;
      border: 0;
      border-radius: 0.375rem;
      background: #444;
    }
    p {
      margin: 0;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class VideoEmbedComponent {
  readonly #sanitizer = inject(DomSanitizer);

  readonly code = input.required<string | null | undefined>();

  readonly #address = computed(() => playerAddress(this.code() ?? ''));
  protected readonly source = computed(() => {
    const address = this.#address();
    return address && this.#sanitizer.bypassSecurityTrustResourceUrl(address);
  });
}
