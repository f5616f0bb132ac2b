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
 * Covers the page while something takes long. Nothing that can't be seen takes a click or a key: so it comes late.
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

/** What it gives covers everything, dialogs too, from half a second on until what that gives is called. */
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
    // Dialogs lie above the page where the browser has such a place.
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
