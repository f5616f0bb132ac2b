import type { jsPDF } from 'jspdf';
import type { Cell, CellHookData } from 'jspdf-autotable';

/** One em wide. It stands for a letter that the font can't write while the table is laid out. */
const standIn = '\u2015';
/** Written from the right, or beyond what the PDF writer encodes. */
const unwritable = /[\u0590-\u08ff\u2015\u{10000}-\u{10ffff}]/u;
/** Of a picture, for each point of the page. */
const pixels = 4;

/**
 * The PDF writer ends a text at the first letter that its font lacks. With these hooks of a table, a cell that holds one is
 * written by the browser, which knows them all, and put in as a picture.
 */
export function picturedCells(pdf: jsPDF) {
  const font = pdf.getFont().metadata as { characterToGlyph(code: number): number };
  const isLacking = (letter: string) => unwritable.test(letter) || !font.characterToGlyph(letter.charCodeAt(0));
  const pictured = new Map<Cell, { letters: string[]; lines?: string[] }>();

  return {
    parsed({ cell }: CellHookData): void {
      const letters: string[] = [];
      cell.text = cell.text.map((line) =>
        line.replace(/[^ -~]/gu, (letter) => (isLacking(letter) ? (letters.push(letter), standIn) : letter)),
      );
      if (letters.length) pictured.set(cell, { letters });
    },

    willDraw({ cell }: CellHookData): void {
      const held = pictured.get(cell);
      if (!held) return;
      // A head is drawn on every page.
      held.lines ??= cell.text.map((line) => line.replaceAll(standIn, () => held.letters.shift()!));
      cell.text = [];
    },

    didDraw({ cell }: CellHookData): void {
      const lines = pictured.get(cell)?.lines;
      if (lines) pdf.addImage(pictureOf(cell, lines, pdf), 'PNG', cell.x, cell.y, cell.width, cell.height);
    },
  };
}

function pictureOf(cell: Cell, lines: string[], pdf: jsPDF): string {
  const { fontSize, halign, textColor } = cell.styles;
  const scale = pixels * pdf.internal.scaleFactor;
  const canvas = Object.assign(document.createElement('canvas'), {
    width: cell.width * scale,
    height: cell.height * scale,
  });
  const pen = canvas.getContext('2d')!;
  pen.font = `${fontSize * pixels}px "DejaVu Sans", Verdana, sans-serif`;
  pen.fillStyle = `rgb(${Array(3).fill(textColor).join()})`;
  pen.textAlign = halign === 'right' ? 'right' : 'left';
  const [left, right] = [cell.padding('left') * scale, canvas.width - cell.padding('right') * scale];
  lines.forEach((line, place) => {
    const base = cell.padding('top') * scale + (0.85 + place * pdf.getLineHeightFactor()) * fontSize * pixels;
    pen.fillText(line, halign === 'right' ? right : left, base, right - left);
  });
  return canvas.toDataURL();
}
