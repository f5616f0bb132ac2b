/*
 * Edits a keyword, the message that answers it, and the text and HTML of its placeholders. The
 * form starts with two fixed controls, and loading a keyword adds two more for each placeholder,
 * named after the placeholder's id. The editor therefore works with a flat set of values, which
 * `placeholderValues` makes from a keyword and `edited` turns back into one for saving. After a
 * save, a notice appears and the router returns to the list.
 */
import { Component, inject, input } from '@angular/core';
import { type FormControl, FormRecord } from '@angular/forms';
import { Router } from '@angular/router';
import { tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { optional, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { CustomerMessageService } from '../customer-message.service';
import type { KeywordResponse } from './keyword.model';
import { KeywordService } from './keyword.service';

/** The form of a keyword. If the address has no id, it creates a new one. */
@Component({
  selector: 'app-keywords-form',
  imports: [formParts],
  template: `
    <app-page
      [heading]="editor.stored()?.keyword ?? (keywordId() ? 'Keyword' : 'New Keyword')"
      [loading]="editor.loading()"
    >
      <form autocomplete="off" [formGroup]="form" [appForm]="editor">
        <a loadFailed matButton [routerLink]="listAddress">All keywords</a>
        <section>
          @if (!keywordId()) {
            <p>A guest who writes this word gets an automatic answer. It doesn't start automation rules.</p>
          }
          <div class="field-row">
            <app-text-field
              class="long"
              label="Keyword"
              [hint]="'keyword' | fieldHint"
              [control]="form.controls['keyword']!"
            />
            <app-select-field
              class="long"
              label="Message"
              optionValue="CustomerMessageId"
              optionText="Description"
              [control]="form.controls['customerMessageId']!"
              [options]="messages"
            />
          </div>
        </section>
        @for (placeholder of editor.stored()?.placeholders; track placeholder.keywordPlaceholderId) {
          @let id = placeholder.keywordPlaceholderId;
          <section>
            <h2>{{ placeholder.placeholderName }} Placeholder</h2>
            <div class="field-row">
              <app-text-field
                class="wide"
                label="Text"
                lines="8"
                [hint]="'Replaces the placeholder &quot;' + placeholder.placeholderName + '&quot; in the message.'"
                [control]="form.controls['placeholderText' + id]!"
              />
            </div>
            <app-rich-text
              [label]="placeholder.placeholderName + ' as formatted text'"
              [formControl]="form.controls['placeholderHtml' + id]!"
            />
          </section>
        }
        <app-save-bar label="Submit" [cancel]="listAddress" [editor]="editor" />
      </form>
    </app-page>
  `,
})
export class KeywordsFormComponent {
  readonly #keywords = inject(KeywordService);
  readonly #messages = inject(CustomerMessageService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  readonly keywordId = input<string>();

  protected readonly listAddress = '/main/manage/messages/keywords';
  protected readonly messages = this.#messages.allMessages;
  /**
   * A `FormRecord` accepts controls that are added later, which is needed because the ids of the
   * placeholders are known only after loading.
   */
  readonly form = new FormRecord<FormControl<unknown>>({
    keyword: required<unknown>(),
    customerMessageId: required<unknown>(),
  });
  readonly editor = new Editor({
    form: this.form,
    // The fields are added while the keyword passes through, so the controls exist before the
    // editor receives it. Values for controls that don't exist yet would have nowhere to go.
    load: () =>
      this.#keywords
        .activeKeyword(this.keywordId())
        .pipe(tap<KeywordResponse | undefined>((keyword) => this.#addFields(keyword))),
    // Adds entries such as `placeholderText7` beside the keyword's own fields, so that the names
    // match those of the controls.
    values: (keyword: KeywordResponse) => ({ ...keyword, ...placeholderValues(keyword) }),
    // For a new keyword, `stored` is the object that `activeKeyword` emits without an id. It holds
    // only the initial placeholders.
    save: (values, stored) => this.#keywords.submitKeyword(edited(stored!, values)),
    saved: () => {
      void this.#notices.show('Keyword Saved');
      void this.#router.navigateByUrl(this.listAddress);
    },
  });

  constructor() {
    this.#messages.getMessages();
  }

  /**
   * A control that already exists is left alone, so another load keeps the instances to which the
   * fields are bound. For an unknown id there is no keyword, and nothing is added.
   */
  #addFields(keyword: KeywordResponse | undefined): void {
    const names = keyword ? Object.keys(placeholderValues(keyword)) : [];
    for (const name of names) if (!this.form.contains(name)) this.form.addControl(name, optional<unknown>());
  }
}

/**
 * A placeholder with the id 7 gives the keys `placeholderText7` and `placeholderHtml7`. The
 * template and `edited` build the same names, so a change has to be made in all three places.
 */
const placeholderValues = ({ placeholders }: KeywordResponse) =>
  Object.fromEntries(
    placeholders.flatMap(({ keywordPlaceholderId: id, placeholderText, placeholderHtml }) => [
      [`placeholderText${id}`, placeholderText],
      [`placeholderHtml${id}`, placeholderHtml],
    ]),
  ) as Record<string, unknown>;

/**
 * Makes the keyword to be sent from the stored one and the flat form values. It builds new
 * objects, so `stored` itself isn't changed, and whatever the form doesn't offer, such as the id
 * of the keyword, is carried over from it.
 */
function edited(stored: KeywordResponse, values: Record<string, unknown>): KeywordResponse {
  const placeholders = stored.placeholders.map((placeholder) => {
    const text = (name: string) => values[name + placeholder.keywordPlaceholderId] as string | null;
    const entered = { placeholderText: text('placeholderText'), placeholderHtml: text('placeholderHtml') };
    // Only what `changes` returns for the two entered texts replaces fields of the placeholder.
    // Its id and name stay as they were.
    return { ...placeholder, ...changes(entered, placeholder) };
  });
  const { keyword, customerMessageId } = values as Partial<KeywordResponse>;
  // The entered fields follow the spread so that they win over the stored ones. They are picked by
  // name, which keeps flat entries such as `placeholderText7` out of the request.
  return { ...stored, keyword, customerMessageId, placeholders };
}
