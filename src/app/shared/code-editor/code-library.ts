/*
 * Wraps CodeMirror in the small `CodeView` interface, so that users of the editor need not know
 * its transactions. `createCodeView` loads the language, builds the editor and reports the user's
 * edits through `typed`. Calls in the other direction become transactions: `show` replaces the
 * text, `mark` sends a new set of decorations to `marksField`, and `describe` exchanges the
 * settings in a compartment.
 */
import { defaultKeymap, history, historyKeymap } from '@codemirror/commands';
import { bracketMatching, defaultHighlightStyle, syntaxHighlighting } from '@codemirror/language';
import {
  Compartment,
  countColumn,
  EditorState,
  type Extension,
  type Range,
  StateEffect,
  StateField,
  Transaction,
} from '@codemirror/state';
import { Decoration, type DecorationSet, EditorView, keymap, lineNumbers } from '@codemirror/view';

export type CodeLanguage = 'sql' | 'html';

/** A highlighted part of the text, from one character position to another. */
export interface CodeMark {
  /**
   * Positions count from 0, and `to` is the position after the last marked character: in "select
   * x", 7 to 8 marks the "x".
   */
  from: number;
  to: number;
  title?: string;
}

export interface CodeView {
  show(text: string): void;
  mark(marks: readonly CodeMark[]): void;
  describe(label: string, readonly: boolean): void;
  focus(): void;
  destroy(): void;
}

/**
 * Functions, so that only the package of the chosen language is loaded. HTML closing tags aren't
 * inserted while typing.
 */
const languages: Record<CodeLanguage, () => Promise<Extension>> = {
  sql: () => import('@codemirror/lang-sql').then(({ sql, MySQL }) => sql({ dialect: MySQL })),
  html: () => import('@codemirror/lang-html').then(({ html }) => html({ autoCloseTags: false })),
};

const setMarks = StateEffect.define<DecorationSet>();
const marksField = StateField.define<DecorationSet>({
  create: () => Decoration.none,
  // A new set replaces the old one completely. In other transactions the existing marks move with
  // the edit, so they stay on their text.
  update: (marks, { effects, changes }) =>
    effects.findLast((effect) => effect.is(setMarks))?.value ?? marks.map(changes),
  provide: (field) => EditorView.decorations.from(field),
});

/** Indents the wrapped parts of a long line one level more than its beginning. */
const hangingLines = EditorView.decorations.compute(['doc'], ({ doc, tabSize }) => {
  const lines: Range<Decoration>[] = [];
  for (let number = 1; number <= doc.lines; number++) {
    const { from, text } = doc.line(number);
    // Width of the leading white space with tabs expanded, at most 16, so that deeply indented
    // lines keep room for text.
    const columns = Math.min(countColumn(/^\s*/.exec(text)![0], tabSize), 16);
    // With 4 columns, `--hang` is 6ch: the line itself starts at the normal edge, and its wrapped
    // parts start 2ch to the right of its first word. Lines without indentation use the 2ch
    // default in `look`.
    if (columns) lines.push(Decoration.line({ attributes: { style: `--hang: ${columns + 2}ch` } }).range(from));
  }
  // Needs ranges in ascending order, which the loop over the lines provides.
  return Decoration.set(lines);
});

const look = EditorView.theme({
  '&': { flex: '1', minWidth: '0', maxHeight: 'inherit' },
  '&.cm-focused': { outline: 'none' },
  '.cm-scroller': { overflow: 'auto', fontSize: '0.8125rem', lineHeight: '1.5' },
  '.cm-content': { maxWidth: '120ch', paddingBlock: '0.5rem' },
  '.cm-line': { paddingLeft: 'calc(6px + var(--hang, 2ch))', textIndent: 'calc(-1 * var(--hang, 2ch))' },
  '.cm-gutters': { border: '0', color: 'var(--mat-sys-on-surface-variant)', background: 'none' },
  '.cm-lineNumbers .cm-gutterElement': { minWidth: '2rem' },
  '.myInlineDecoration': {
    borderRadius: '2px',
    background: 'var(--warning-container)',
    outline: '1px solid var(--warning)',
  },
});

/** Creates the editor. The Tab key keeps its normal function, so that keyboard users can leave the field. */
export async function createCodeView(
  parent: HTMLElement,
  language: CodeLanguage,
  typed: (text: string) => void,
): Promise<CodeView> {
  // Holds the settings that change later, so that `describe` can replace them while text,
  // selection and undo history remain.
  const state = new Compartment();
  // Runs only after the awaited language has loaded. If that import fails, the promise is rejected
  // and `parent` stays empty.
  const view = new EditorView({
    parent,
    extensions: [
      await languages[language](),
      [history(), keymap.of([...defaultKeymap, ...historyKeymap])],
      [lineNumbers(), bracketMatching(), syntaxHighlighting(defaultHighlightStyle), EditorView.lineWrapping, look],
      [hangingLines, marksField, state.of([])],
      EditorView.updateListener.of(({ transactions, state: { doc } }) => {
        // Text set by `show` is annotated as remote and isn't reported, otherwise filling the
        // field would count as typing.
        if (transactions.some((transaction) => transaction.docChanged && !transaction.annotation(Transaction.remote)))
          typed(doc.toString());
      }),
    ],
  });
  return {
    show(text) {
      // Compares after splitting into lines, so "a\r\nb" equals "a\nb". Without this check, each
      // typed character would come back as a replacement of the whole text.
      if (view.state.doc.eq(view.state.toText(text))) return;
      view.dispatch({
        changes: { from: 0, to: view.state.doc.length, insert: text },
        annotations: [Transaction.remote.of(true), Transaction.addToHistory.of(false)],
      });
    },
    mark(marks) {
      // CodeMirror throws on empty mark ranges. In a text of 10 characters, 8 to 10 is kept, while
      // 5 to 5 and 8 to 12 are dropped.
      const ranges = marks
        .filter(({ from, to }) => from >= 0 && from < to && to <= view.state.doc.length)
        .map(({ from, to, title }) =>
          Decoration.mark({ class: 'myInlineDecoration', attributes: title ? { title } : {} }).range(from, to),
        );
      // `true` sorts the ranges, so `marks` may come in any order. An empty list removes all
      // marks.
      view.dispatch({ effects: setMarks.of(Decoration.set(ranges, true)) });
    },
    describe(label, readonly) {
      const attributes = EditorView.contentAttributes.of({ 'aria-label': label });
      // Replaces both settings together. Read-only stops the user's edits, but `show` can still
      // fill the editor.
      view.dispatch({ effects: state.reconfigure([attributes, EditorState.readOnly.of(readonly)]) });
    },
    focus: () => view.focus(),
    destroy: () => view.destroy(),
  };
}
