/*
 * Edits the chosen import source and its credentials in one form. `credentialFields` determines
 * for each source which inputs appear, their captions, and whether the user name is secret. The
 * editor fills the form from three combined requests and saves it, after which `#saved` gives it
 * the new state without the secrets. `#source` remembers the previous choice, so that a change of
 * source can be judged by both the old and the new one.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, FormGroupDirective } from '@angular/forms';
import { forkJoin, map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { askedWhile } from '../../shared/forms/asked-while';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { credentialFields, type GuestImportCredentials } from './guest-import.model';
import { GuestImportService } from './guest-import.service';

/** Chooses the system from which guests are imported, and the credentials for it. */
@Component({
  selector: 'app-import-source',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <section>
        <h2>Import Source</h2>
        <p class="field-hint">{{ 'importSource' | fieldHint }}</p>
        <div class="field-row">
          <app-select-field
            label="Import Sources"
            optionValue="importSourceId"
            optionText="importSourceName"
            [control]="form.controls.sourceId"
            [options]="editor.stored()?.sources"
            (chosen)="sourceChosen()"
          />
          @for (field of fields(); track field.name + field.label) {
            <app-text-field
              [label]="field.label"
              [type]="field.isSecret ? 'password' : 'text'"
              [autocomplete]="field.isSecret ? 'new-password' : 'off'"
              [hint]="field.isSecret ? 'The console never shows this value. Type it each time you save.' : ''"
              [control]="form.controls[field.name]"
            />
          }
        </div>
        <div class="end">
          <button matButton="filled" disabledInteractive [disabled]="editor.invalid() || editor.saving()">
            Save Credentials
          </button>
        </div>
      </section>
    </form>
  `,
  styles: '.end { text-align: end; }',
})
export class ImportSourceComponent {
  readonly #service = inject(GuestImportService);
  readonly #notices = inject(NoticeService);
  protected readonly shownForm = viewChild(FormGroupDirective);
  /** The source to which the present user name belongs. */
  #source: string | null | undefined;

  /**
   * All controls are declared as required, although no source uses all of them. The constructor
   * tells `askedWhile` which ones the present source asks for.
   */
  readonly form = new FormGroup({
    sourceId: required(),
    propertyId: required(),
    fromEmail: required(),
    username: required(),
    password: required(),
  });
  readonly editor = new Editor({
    form: this.form,
    load: () => this.#load(),
    // Controls that the source doesn't use may be null and are sent as empty strings. The source
    // itself must be set by then, as the `!` assumes.
    save: ({ sourceId, propertyId, fromEmail, username, password }, stored) => {
      const credentials = {
        username: username ?? '',
        imprtpss: password ?? '',
        propertyId: propertyId ?? '',
        sourceId: sourceId!,
        fromEmail: fromEmail ?? '',
      };
      // The server's answer is replaced by the credentials sent, because `saved` needs them to
      // update the form.
      return this.#service.saveImportCreds(basedOn(stored, credentials)).pipe(map(() => credentials));
    },
    saved: (credentials) => this.#saved(credentials),
  });

  /**
   * Undefined until the control first changes. `credentialFields` then returns no captions, so no
   * inputs are shown.
   */
  readonly #sourceId = toSignal(this.form.controls.sourceId.valueChanges);
  /**
   * Keeps the names that have a caption, in this fixed order. Source 2 gives only the email
   * address, while source 4 gives "HotelId" and then "API Key", which is masked although it is the
   * user name.
   */
  readonly fields = computed(() => {
    const asked = credentialFields(this.#sourceId());
    return (['propertyId', 'fromEmail', 'username', 'password'] as const)
      .filter((name) => asked[name])
      .map((name) => ({
        name,
        label: asked[name]!,
        isSecret: name === 'password' || (name === 'username' && asked.usernameIsKey),
      }));
  });

  constructor() {
    // The captions serve as conditions here: a name without one isn't asked for. `usernameIsKey`
    // is left out because it doesn't belong to a control.
    askedWhile(this.form, ({ sourceId }) => {
      const { propertyId, fromEmail, username, password } = credentialFields(sourceId);
      return { propertyId, fromEmail, username, password };
    });
  }

  /** Clears the user name after a change of source, because it may be another source's API key, which must stay hidden. */
  sourceChosen(): void {
    const { sourceId, username } = this.form.controls;
    // Until the first choice, the user name belongs to the stored source. Changing from 4 to 3
    // clears it because of the old source, and from 3 to 4 because of the new one. From 3 to 5 it
    // stays.
    const sources = [this.#source ?? this.editor.stored()?.sourceId, sourceId.value];
    if (sources.some((id) => credentialFields(id).usernameIsKey)) username.reset();
    // Recorded even if the name was kept, since the next change must be compared with this source.
    this.#source = sourceId.value;
  }

  /** Clears the secrets after saving. They must be typed again for each save. */
  #saved({ sourceId, propertyId, fromEmail, username }: GuestImportCredentials): void {
    void this.#notices.show('Import Credentials Saved');
    const isKey = credentialFields(sourceId).usernameIsKey;
    // The password is left out, and a user name that is a key is replaced by an empty one, so
    // neither becomes part of the stored state.
    this.editor.learn({ sourceId, propertyId, fromEmail, username: isKey ? '' : username });
    // Also clears the submitted state, so that the emptied required fields don't show errors at
    // once. The present values are passed because a reset without them would empty the whole form.
    this.shownForm()?.resetForm(this.form.getRawValue());
  }

  #load() {
    const service = this.#service;
    // Emits once all three requests have completed, and fails if one of them fails. The source id
    // is set after the details are spread, so it overrides theirs: 3 becomes "3", like the ids of
    // the options, and 0 or a missing id becomes null.
    return forkJoin([service.getImportSources(), service.getImportDetails(), service.getImportUsername()]).pipe(
      map(([sources, details, username]) => ({
        ...details,
        sources,
        username,
        password: '',
        sourceId: Number(details.sourceId) ? String(details.sourceId) : null,
      })),
    );
  }
}
