import type { jsPDF } from 'jspdf';
import type { Cell, CellHookData } from 'jspdf-autotable';

/**
 * A placeholder for characters that are missing in the font. It is one em wide, so it reserves enough space in the table's
 * layout.
 */
const standIn = '\u2015';
/** Characters that are written from right to left, or that the PDF library can't encode. */
const unwritable = /[\u0590-\u08ff\u2015\u{10000}-\u{10ffff}]/u;
/** The resolution of the pictures: pixels for each point of the page. */
const pixels = 4;

/**
 * Hooks for the tables of the PDF library, which cuts off a text at the first character that its font lacks. The browser draws
 * cells with such characters, and they are inserted as pictures.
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
      // The lines are stored, because a heading is drawn on every page.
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
