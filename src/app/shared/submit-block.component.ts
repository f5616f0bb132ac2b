import { ChangeDetectionStrategy, Component, computed, DestroyRef, DOCUMENT, inject } from '@angular/core';
import { MatProgressSpinner } from '@angular/material/progress-spinner';

import { UploadProgress } from './upload-progress';

/** Covers the console while something is being saved; quick answers come before it becomes visible. */
@Component({
  selector: 'app-submit-block',
  imports: [MatProgressSpinner],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="box" role="status">
      <mat-progress-spinner [diameter]="100" [mode]="percent() ? 'determinate' : 'indeterminate'" [value]="percent()" />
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
      --mat-progress-spinner-active-indicator-color: #fff;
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
    for (const name of ['click', 'submit']) document.addEventListener(name, ignore, { capture: true, signal: gone.signal });
  }
}
