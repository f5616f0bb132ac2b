/*
 * Edits one voice answer in a form of its own. The editor is given the entry from the parent's
 * input and a way to reach the newest rows of the shared list. On submit, the form's values are
 * laid over the stored entry and go to the service, which puts the result into that list.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../core/notices/notice.service';
import { preset } from '../shared/forms/controls';
import { shownRow } from '../shared/forms/edited-row';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import type { VoiceIntentResponse } from './voice-response.model';
import { VoiceResponseService } from './voice-response.service';

/** The answer to one kind of question (intent). Each answer is saved separately. */
@Component({
  selector: 'app-voice-response',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor" [attr.aria-label]="entry().voicecommandname">
      <section>
        <h2>{{ entry().voicecommandname }}</h2>
        <app-text-field label="Response" lines="12" [control]="form.controls.voiceresponse" />
        <footer>
          <div role="status">
            @if (editor.clashes()) {
              <app-clash [editor]="editor" />
            } @else if (editor.changed()) {
              <span class="unsaved">Unsaved changes</span>
            }
          </div>
          <button [matButton]="editor.changed() ? 'filled' : 'tonal'">Submit</button>
        </footer>
      </section>
    </form>
  `,
  styles: `
    /* Cards in the same row have the same height. */
    form,
    section {
      height: 100%;
      box-sizing: border-box;
    }
    section {
      display: grid;
      grid-template-rows: auto 1fr;
    }
    footer {
      display: flex;
      align-items: center;
      justify-content: end;
      gap: 1rem;
      margin-top: 0.75rem;
    }
  `,
})
export class VoiceResponseComponent {
  readonly #service = inject(VoiceResponseService);
  readonly #notices = inject(NoticeService);

  readonly entry = input.required<VoiceIntentResponse>();

  /**
   * The control is named like the entry's property, because save spreads the form's values over
   * the entry: under another name, the old answer would be sent again.
   */
  readonly form = new FormGroup({ voiceresponse: preset('') });
  /**
   * A required input has no value yet while the fields are initialised, and reading it then
   * throws. So the signal itself is handed over, not its value.
   */
  readonly editor = new Editor({
    form: this.form,
    ...shownRow<VoiceIntentResponse>(this.entry, 'voicecommandname', () => this.#service.responses.newest()),
    // The form's values come last and win: a stored entry with id 7 and the answer 'Hi', and a
    // form with 'Hello', give id 7 with 'Hello'. Fields without a control go back as they were
    // stored.
    save: (values, stored) => this.#service.save({ ...stored!, ...values }),
    saved: () => this.#notices.show('Response Saved'),
  });
}
