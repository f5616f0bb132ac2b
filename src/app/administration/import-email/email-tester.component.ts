import { Component, computed, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import {
  catchError,
  combineLatest,
  debounceTime,
  map,
  type Observable,
  of,
  startWith,
  switchMap,
  tap,
  TimeoutError,
} from 'rxjs';

import { CodeEditorComponent } from '../../shared/code-editor/code-editor.component';
import type { CodeMark } from '../../shared/code-editor/code-library';
import { askWorker } from '../../shared/files/ask-worker';
import { preset } from '../../shared/forms/controls';
import { type ImportEmailParsingField, patternOf } from './import-email.model';

type Row = Pick<ImportEmailParsingField, 'parserName' | 'parser'>;

interface Outcome {
  name: string;
  marks: CodeMark[];
  trouble?: string;
  pending?: boolean;
}

interface Searched {
  text: string;
  /** The matches of each pattern. When the user edits one pattern, only that one is searched again. */
  known: Map<string, CodeMark[]>;
}

// A regular expression can run endlessly. In a worker, it can be stopped without blocking the page.
const startSearch = () => new Worker(new URL('./matches.worker', import.meta.url), { type: 'module' });

/** Highlights the matches of the patterns in an e-mail that the user has pasted. The e-mail isn't sent to the server. */
@Component({
  selector: 'app-email-tester',
  imports: [CodeEditorComponent],
  template: `
    <app-code-editor
      label="Paste an e-mail, its text or its HTML source"
      language="html"
      [control]="email"
      [marks]="marks()"
    />
    <p role="status">
      @for (outcome of outcomes(); track $index) {
        <span class="badge" [class.good]="outcome.marks.length" [class.bad]="outcome.trouble"
          >{{ outcome.name }}:
          {{ outcome.pending ? 'searching…' : (outcome.trouble ?? outcome.marks.length + ' found') }}</span
        >
      }
    </p>
  `,
  styles: `
    app-code-editor {
      --code-height: min(30rem, 50dvh);
    }
    p {
      display: flex;
      flex-wrap: wrap;
      gap: 0.375rem;
      margin: 0.5rem 0 0;
    }
  `,
})
export class EmailTesterComponent {
  readonly rows = input.required<Row[]>();

  readonly email = preset('');
  readonly #searched = this.email.valueChanges.pipe(
    startWith(''),
    map((text): Searched => ({ text, known: new Map() })),
  );
  protected readonly outcomes = toSignal(
    combineLatest([this.#searched, toObservable(this.rows)]).pipe(
      debounceTime(60),
      switchMap(([email, rows]) => {
        const searches = rows.filter(({ parser }) => email.text && parser).map((row) => search(email, row));
        // Quick results are shown together (debounced). A slow pattern doesn't delay the others.
        return searches.length ? combineLatest(searches).pipe(debounceTime(250)) : of([]);
      }),
    ),
    { initialValue: [] },
  );
  protected readonly marks = computed(() => this.outcomes().flatMap(({ marks }) => marks));
}

function search({ text, known }: Searched, { parserName, parser }: Row): Observable<Outcome> {
  const name = parserName || 'Unnamed field';
  if (!patternOf(parser)) return of({ name, marks: [], trouble: 'not a valid pattern' });
  const found = known.has(parser) ? of(known.get(parser)!) : askWorker<CodeMark[]>(startSearch, { text, parser }, 3000);
  return found.pipe(
    tap((marks) => known.set(parser, marks)),
    map((marks) => ({ name, marks: marks.map((mark) => ({ ...mark, title: name })) })),
    catchError((failure: unknown) =>
      of({ name, marks: [], trouble: failure instanceof TimeoutError ? 'takes too long' : "couldn't be tried" }),
    ),
    startWith({ name, marks: [], pending: true }),
  );
}
