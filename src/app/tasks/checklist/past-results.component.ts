/*
 * Renders the former submissions passed in through `results`, one article for each, and changes
 * nothing. For each answer the template asks `fileOf` for an address, and one that isn't empty
 * becomes a link, which holds an image if the name is that of a picture. The text of an answer can
 * itself be such an address. That is why `inWords` and `fileOf` share one test: the first blanks
 * the text, the second turns it into the link.
 */
import { Component, input } from '@angular/core';

import { environment } from '../../../environments/environment';
import { isPictureName, shownFileName } from '../../core/requests/upload.service';
import { ungrouped } from '../../posts/surveys/survey.model';
import { shownDate } from '../../shared/dates/shown-date.model';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import type { PastAnswer, PastEvaluation } from './checklist.model';

const files = environment.fileStorageUrl;
/**
 * Null, undefined and an empty answer yield `undefined` or a plain comparison here, and `Boolean`
 * makes that a strict true or false.
 */
const isAddress = (text: string | null | undefined) => Boolean(text?.startsWith(files));

/** The former answers, for each time that a checklist was submitted. */
@Component({
  selector: 'app-past-results',
  imports: [ShownDatePipe],
  template: `
    <section>
      <h2>Past Results</h2>
      @for (result of results(); track $index) {
        <article>
          <h3>{{ result.firstname }} {{ result.lastname }} ({{ result.createddate | shownDate: 'joinedMoment' }})</h3>
          @for (answer of result.responses; track $index) {
            <p>
              @if (answer.groupName && answer.groupName !== ungrouped) {
                <span class="aside">{{ answer.groupName }}: </span>
              }
              {{ answer.questionText }} - <b>{{ answer.responseDescription || inWords(answer.responseText) }}</b>
            </p>
            @if (answer.additionalText) {
              <p class="aside">Additional Info: {{ answer.additionalText }}</p>
            }
            @if (fileOf(answer); as file) {
              <a target="_blank" rel="noopener" [href]="file">
                @if (isPicture(file)) {
                  <img loading="lazy" alt="Attached file" [src]="file" />
                } @else {
                  {{ nameOf(file) }}
                }
              </a>
            }
          }
          @if (result.comment) {
            <blockquote>{{ result.comment }}</blockquote>
          }
        </article>
      }
    </section>
  `,
  styles: `
    article {
      display: grid;
      justify-items: start;
      gap: 0.25rem;
      overflow-wrap: anywhere;

      + article {
        margin-top: 0.75rem;
        padding-top: 0.75rem;
        border-top: 1px solid var(--mat-sys-outline-variant);
      }
      > * {
        margin: 0;
      }
    }
    h3 {
      font: var(--mat-sys-title-small);
    }
    b {
      font-weight: 600;
    }
    .aside {
      color: var(--mat-sys-on-surface-variant);
    }
    img {
      max-width: 100%;
      max-height: 16rem;
      border-radius: 0.5rem;
    }
    blockquote {
      font-style: italic;
      white-space: pre-line;
    }
  `,
})
export class PastResultsComponent {
  readonly results = input.required<PastEvaluation[]>();

  protected readonly ungrouped = ungrouped;

  protected readonly isPicture = isPictureName;
  /**
   * `split` returns at least one part, so `at(-1)` is never undefined.
   */
  protected readonly nameOf = (file: string) => shownFileName(file.split('/').at(-1)!);

  /**
   * The answer as the user reads it. Dates come as "DD-MM-YYYY". The address of a picture is left out, because the picture is
   * shown below.
   */
  protected inWords(text: string | null | undefined): string {
    if (isAddress(text)) return '';
    // For example, "28-02-2024" is reversed to "2024-02-28" before it is formatted. The pattern
    // checks only digits and dashes, so if `shownDate` returns an empty result, the text is shown
    // as it was entered. Null becomes an empty string.
    return (/^\d\d-\d\d-\d{4}$/.test(text ?? '') && shownDate(text!.split('-').reverse().join('-'))) || (text ?? '');
  }

  protected fileOf({ responseMedia, additionalFile, responseText }: PastAnswer): string {
    const name = responseMedia || additionalFile;
    // Media and additional files are names below the storage address and need the prefix, while a
    // response text that passes `isAddress` already has it. An empty result makes the template
    // leave out the link.
    return name ? files + name : isAddress(responseText) ? responseText! : '';
  }
}
