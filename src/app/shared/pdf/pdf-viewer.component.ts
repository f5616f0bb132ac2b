/*
 * Turns `src` into a drawn document. A new `src` makes the resource load the PDF module, which
 * draws into `place` and returns the page count and the zoom function for the toolbar. The
 * template chooses between progress bar, error and document by the resource's state. Each load has
 * its own abort controller, which ends the document at the next load or with the component.
 */
import {
  booleanAttribute,
  Component,
  DestroyRef,
  type ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  resource,
  viewChild,
} from '@angular/core';

import { UploadService } from '../../core/requests/upload.service';
import { buttonParts } from '../page/button-parts';
import { EmptyStateComponent } from '../page/empty-state.component';
import { ProgressComponent } from '../page/progress.component';

/** Shows a PDF. The parent sets its height. Without `toolbar`, there is no button to download the document. */
@Component({
  selector: 'app-pdf-viewer',
  imports: [buttonParts, EmptyStateComponent, ProgressComponent],
  host: { '(contextmenu)': '$event.preventDefault()' },
  template: `
    @let pdf = shown.hasValue() ? shown.value() : undefined;
    @if (toolbar()) {
      <div class="tools">
        <span>{{ pdf ? 'Page ' + page() + ' of ' + pdf.pageCount : '' }}</span>
        @for (tool of zoomTools; track tool.steps) {
          <button
            matIconButton
            type="button"
            [attr.aria-label]="tool.name"
            [matTooltip]="tool.name"
            [disabled]="!pdf"
            (click)="pdf?.zoom(tool.steps)"
          >
            <mat-icon [svgIcon]="tool.icon" />
          </button>
        }
        <button matIconButton type="button" aria-label="Download" matTooltip="Download" (click)="download()">
          <mat-icon svgIcon="download" />
        </button>
      </div>
    }
    @if (shown.error()) {
      <app-empty-state role="alert" icon="sync_problem" heading="This document can't be shown">
        <button matButton="tonal" type="button" (click)="shown.reload()">Try again</button>
      </app-empty-state>
    } @else if (!pdf) {
      <app-progress aria-label="Loading the document" />
    }
    <div #place class="place" [hidden]="shown.error()"></div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      min-height: 12rem;
      overflow: hidden;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.5rem;
      background: var(--mat-sys-surface-container-high);

      @media print {
        display: none;
      }
    }
    .tools {
      display: flex;
      align-items: center;
      padding-inline: 1rem 0.25rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);
      background: var(--mat-sys-surface-container-low);

      span {
        flex: 1;
      }
    }
    .place {
      position: relative;
      flex: 1;
    }
  `,
})
export class PdfViewerComponent {
  // Guests use this viewer too, without a sign-in. So `UploadService` is created only when it is needed.
  readonly #injector = inject(Injector);

  /** The document's bytes, or a base64 text. */
  readonly src = input.required<Blob | ArrayBuffer | string>();
  readonly toolbar = input(false, { transform: booleanAttribute });
  /** The name of the downloaded file. */
  readonly fileName = input('document.pdf');

  /**
   * Outside the template's conditions and merely hidden on an error, so a retry draws into the
   * same element.
   */
  private readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  /**
   * `steps` goes to `zoom` unchanged and is also the loop's key, so the values must differ.
   */
  protected readonly zoomTools = [
    { steps: -1, name: 'Zoom out', icon: 'zoom_out' },
    { steps: 1, name: 'Zoom in', icon: 'zoom_in' },
    { steps: 0, name: 'Fit to width', icon: 'fit_width' },
  ];
  /**
   * Written by the viewer as the user scrolls, and back at 1 for a new `src`.
   */
  protected readonly page = linkedSignal({ source: this.src, computation: () => 1 });
  /**
   * Kept after loading has finished, because a shown document holds listeners and an observer
   * until its signal is aborted.
   */
  #ending?: AbortController;
  protected readonly shown = resource({
    params: this.src,
    loader: async () => {
      // Must come before the new drawing: aborting empties the shadow root, which both documents
      // share.
      this.#ending?.abort();
      const { signal } = (this.#ending = new AbortController());
      const { showPdf } = await import('./pdf-library');
      return showPdf(this.place().nativeElement, this.#file(), signal, (page) => this.page.set(page));
    },
  });

  constructor() {
    // Also stops a document that is still loading, as `showPdf` checks the signal between its
    // steps.
    inject(DestroyRef).onDestroy(() => this.#ending?.abort());
  }

  protected download(): void {
    // Takes the bytes from `src`, so it works even if the document couldn't be drawn.
    this.#injector.get(UploadService).downloadFile(this.#file(), this.fileName());
  }

  #file(): Blob {
    const src = this.src();
    // `atob` returns one character per byte, so the character codes are the bytes: "JVBE" gives
    // 37, 80, 68. A `data:` prefix isn't accepted; `atob` throws at its colon.
    const bytes = typeof src === 'string' ? Uint8Array.from(atob(src), (letter) => letter.charCodeAt(0)) : src;
    return new Blob([bytes], { type: 'application/pdf' });
  }
}
