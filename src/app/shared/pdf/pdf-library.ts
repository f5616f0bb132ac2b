// The only file that knows the PDF library. It is fetched when the first document is shown.
import { AnnotationMode, getDocument, PDFWorker } from 'pdfjs-dist/legacy/build/pdf.mjs';
import libraryStyles from 'pdfjs-dist/legacy/web/pdf_viewer.css' with { loader: 'text' };

/** The library's sheet would restyle the whole console, so it holds within a shadow root alone. */
const styles = new CSSStyleSheet();
styles.replaceSync(`${libraryStyles.replaceAll(':root', ':host').replaceAll(/url\(["']?(\.\/)?images[^)]*\)/g, 'none')}
  :host { color-scheme: inherit; }
  .pages { position: absolute; inset: 0; overflow: auto; outline-offset: -2px; }`);

let worker: PDFWorker | undefined;

export interface ShownPdf {
  pageCount: number;
  /** Steps larger or smaller; 0 fits the pages to the width again. */
  zoom(steps: number): void;
}

/** Draws a document into `place` until `ended`; `turned` hears the number of the page in view. */
export async function showPdf(
  place: HTMLElement,
  bytes: Blob,
  ended: AbortSignal,
  turned: (page: number) => void,
): Promise<ShownPdf> {
  // The viewer looks for the library while it loads, so it comes second.
  const { EventBus, LinkTarget, PDFLinkService, PDFViewer } = await import('pdfjs-dist/legacy/web/pdf_viewer.mjs');
  const data = await bytes.arrayBuffer();
  ended.throwIfAborted();
  worker ??= PDFWorker.create({ port: new Worker(new URL('./pdf.worker', import.meta.url), { type: 'module' }) });
  // The content policy allows no WebAssembly; scans are read by the scripts that stand in for it.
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
