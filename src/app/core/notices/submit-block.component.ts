import {
  ApplicationRef,
  Component,
  type ComponentRef,
  computed,
  createComponent,
  DestroyRef,
  DOCUMENT,
  inject,
} from '@angular/core';

import { UploadProgress } from './upload-progress';

/** In milliseconds. Quicker requests don't block the page. */
const patience = 500;

/**
 * Covers the page with "Please wait…", so that users can't click or type while a request is running. It belongs to the first
 * page, so it has its own spinner: that of Angular Material is larger than this whole file.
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
      position: fixed;
      inset: 0;
      width: 100%;
      height: 100%;
      border: 0;
      padding: 0;
      background: none;
      cursor: progress;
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
  `,
})
export class SubmitBlockComponent {
  readonly #uploaded = inject(UploadProgress);
  /** The progress of an upload. It is 0 without an upload, and when everything is sent and the server is working. */
  readonly percent = computed(() => Math.floor((this.#uploaded() ?? 0) * 100) % 100);

  constructor() {
    const document = inject(DOCUMENT);
    const gone = new AbortController();
    inject(DestroyRef).onDestroy(() => gone.abort());
    // The cover stops the mouse only. Without this, a second Enter would send the same form again.
    const ignore = (event: Event) => {
      if (!event.isTrusted) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const name of ['click', 'submit'])
      document.addEventListener(name, ignore, { capture: true, signal: gone.signal });
  }
}

/**
 * Returns a function that covers the whole page, dialogs included, half a second after its call. It returns the function that
 * removes the cover.
 */
export function injectSubmitBlock(): () => () => void {
  const app = inject(ApplicationRef);
  const { body } = inject(DOCUMENT);
  let shown: ComponentRef<SubmitBlockComponent> | undefined;
  let slow = 0;
  const show = () => {
    slow += 1;
    if (slow > 1 || app.destroyed) return;
    shown = createComponent(SubmitBlockComponent, { environmentInjector: app.injector });
    app.attachView(shown.hostView);
    const host = shown.location.nativeElement as HTMLElement;
    host.popover = 'manual';
    body.append(host);
    // Dialogs are in the browser's top layer, so the cover has to be there too.
    if ('showPopover' in host) host.showPopover();
  };
  return () => {
    let uncover = () => clearTimeout(late);
    const late = setTimeout(() => {
      show();
      uncover = () => {
        slow -= 1;
        if (!slow) shown?.destroy();
      };
    }, patience);
    return () => uncover();
  };
}
