import { Component, computed, DestroyRef, DOCUMENT, inject } from '@angular/core';

import { UploadProgress } from './upload-progress';

/**
 * Covers the console while something is being saved; quick answers come before it becomes visible.
 * It comes with the first page: the kit's spinner would add more to that than everything here.
 */
@Component({
  selector: 'app-submit-block',
  template: `
    <div class="box" role="status">
      <div class="ring" [class.turning]="!percent()" [style.--done]="(percent() || 25) + '%'"></div>
      <p>Please wait…</p>
      @if (percent()) {
        <small aria-hidden="true">{{ percent() }}% uploaded</small>
      }
    </div>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
      opacity: 0;
      animation: appear 0.15s 0.5s forwards;
    }
    .box {
      display: grid;
      justify-items: center;
      gap: 1rem;
      padding: 2rem 3rem;
      border-radius: 1rem;
      background: rgb(0 0 0 / 62%);
    }
    .ring {
      width: 100px;
      height: 100px;
      border-radius: 50%;
      background: conic-gradient(#fff var(--done), rgb(255 255 255 / 25%) 0);
      mask: radial-gradient(closest-side, transparent 84%, #000 86%);
    }
    .turning {
      animation: turn 1s linear infinite;
    }
    p,
    small {
      margin: 0;
      color: #fff;
    }
    p {
      font-size: 1.4rem;
      font-weight: 700;
    }
    @keyframes turn {
      to {
        rotate: 1turn;
      }
    }
    @keyframes appear {
      to {
        opacity: 1;
      }
    }
  `,
})
export class SubmitBlockComponent {
  readonly #uploaded = inject(UploadProgress);
  /** Nothing once all has left: then the server is at work. */
  readonly percent = computed(() => Math.floor((this.#uploaded() ?? 0) * 100) % 100);

  constructor() {
    const document = inject(DOCUMENT);
    const gone = new AbortController();
    inject(DestroyRef).onDestroy(() => gone.abort());
    // The backdrop keeps the mouse away; this keeps a second Enter from sending the same form again.
    const ignore = (event: Event) => {
      if (!event.isTrusted) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const name of ['click', 'submit'])
      document.addEventListener(name, ignore, { capture: true, signal: gone.signal });
  }
}
