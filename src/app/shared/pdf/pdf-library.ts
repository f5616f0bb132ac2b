// The only file that uses the PDF library. It is loaded when the first document is shown.
import { AnnotationMode, getDocument, PDFWorker } from 'pdfjs-dist/legacy/build/pdf.mjs';
import libraryStyles from 'pdfjs-dist/legacy/web/pdf_viewer.css' with { loader: 'text' };

/** The library's style sheet would change the whole console, so it is used only inside a shadow root. */
const styles = new CSSStyleSheet();
styles.replaceSync(`${libraryStyles.replaceAll(':root', ':host').replaceAll(/url\(["']?(\.\/)?images[^)]*\)/g, 'none')}
  :host { color-scheme: inherit; }
  .pages { position: absolute; inset: 0; overflow: auto; outline-offset: -2px; }`);

let worker: PDFWorker | undefined;

export interface ShownPdf {
  pageCount: number;
  /** Enlarges (positive) or reduces (negative) the pages. With 0, they fit the width again. */
  zoom(steps: number): void;
}

/** Shows a document in `place` until `ended` is aborted. `turned` is called with the number of the visible page. */
export async function showPdf(
  place: HTMLElement,
  bytes: Blob,
  ended: AbortSignal,
  turned: (page: number) => void,
): Promise<ShownPdf> {
  // The viewer needs the library while it is loading, so it is imported after it.
  const { EventBus, LinkTarget, PDFLinkService, PDFViewer } = await import('pdfjs-dist/legacy/web/pdf_viewer.mjs');
  const data = await bytes.arrayBuffer();
  ended.throwIfAborted();
  worker ??= PDFWorker.create({ port: new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' }) });
  // The content security policy forbids WebAssembly. Scanned pages are decoded with JavaScript from `wasmUrl` instead.
  const loading = getDocument({ data, worker, useWasm: false, wasmUrl: new URL('assets/pdf/', document.baseURI).href });
  ended.addEventListener('abort', () => void loading.destroy());
  const pdf = await loading.promise;
  ended.throwIfAborted();

  const root = place.shadowRoot ?? place.attachShadow({ mode: 'open' });
  root.adoptedStyleSheets = [styles];
  root.innerHTML =
    '<div class="pages" role="document" aria-label="Document" tabindex="0"><div class="pdfViewer"></div></div>';
  const eventBus = new EventBus();
  const linkService = new PDFLinkService({ eventBus, externalLinkTarget: LinkTarget.BLANK });
  const container = root.firstElementChild as HTMLDivElement;
  const options = { container, eventBus, linkService, annotationMode: AnnotationMode.ENABLE, abortSignal: ended };
  const viewer = new PDFViewer(options);
  linkService.setViewer(viewer);

  const fit = () => (viewer.currentScaleValue = 'auto');
  const resizes = new ResizeObserver(() => viewer.currentScaleValue === 'auto' && fit());
  resizes.observe(place);
  eventBus.on('pagesinit', fit);
  eventBus.on('pagechanging', ({ pageNumber }: { pageNumber: number }) => turned(pageNumber));
  viewer.setDocument(pdf);
  linkService.setDocument(pdf);
  ended.addEventListener('abort', () => {
    resizes.disconnect();
    viewer.setDocument(null as never);
    root.replaceChildren();
  });
  return { pageCount: pdf.numPages, zoom: (steps) => (steps ? viewer.updateScale({ steps }) : fit()) };
}
