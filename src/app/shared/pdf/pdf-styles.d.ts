/**
 * Types the style sheet as text, for imports with `loader: 'text'`.
 */
declare module 'pdfjs-dist/legacy/web/pdf_viewer.css' {
  const text: string;
  export default text;
}
