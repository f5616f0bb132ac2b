/*
 * Edits the additional texts of a single value in a dialog, with one text field for each
 * definition that the opener passes in. The newest version of the value and its existing answers
 * are loaded together and form the stored state of the editor. Saving combines the entered texts
 * with that state and sends the whole value, and then the dialog closes.
 */
import { Component, inject } from '@angular/core';
import { FormRecord } from '@angular/forms';
import { forkJoin, map, type Observable } from 'rxjs';

import { LabelAdminService } from '../../labels/label-admin.service';
import type { AdditionalInfoField, LabelListValue } from '../../labels/label.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';

interface Opened {
  value: LabelListValue & { tagId: number };
  answers: AdditionalInfoField[];
}

/**
 * The key that ties a field, its control and its answer together. It is text because the controls
 * and the entered texts are kept in records.
 */
const nameOf = ({ lnktagadditionalinfoId }: AdditionalInfoField) => `${lnktagadditionalinfoId}`;

/** Edits the additional texts of a value. */
@Component({
  selector: 'app-value-texts',
  imports: [formParts],
  template: `
    <app-dialog heading="Texts for Messages" [subheading]="dialog.data.value.valuename">
      <form [formGroup]="form" [appForm]="editor">
        @for (field of dialog.data.fields; track field) {
          <app-text-field lines="6" [label]="field.infolabel ?? ''" [control]="form.controls[nameOf(field)]!" />
        }
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class ValueTextsDialogComponent {
  readonly #service = inject(LabelAdminService);
  readonly dialog = injectDialog<{ value: Opened['value']; fields: AdditionalInfoField[] }>();
  protected readonly nameOf = nameOf;

  /**
   * The controls come from the passed fields and not from the loaded answers, so they exist before
   * loading ends, and a field without an answer has one too.
   */
  readonly form = new FormRecord(
    Object.fromEntries(this.dialog.data.fields.map((field) => [nameOf(field), optional()])),
  );
  readonly editor = new Editor({
    form: this.form,
    load: () => this.#load(),
    values: ({ answers }: Opened) => Object.fromEntries(answers.map((answer) => [nameOf(answer), answer.infovalue])),
    save: (texts, stored) => this.submitValue(texts, stored!),
    saved: () => this.dialog.close(),
  });

  /** Loads the newest version of the value, because the texts are saved together with the whole value. */
  #load(): Observable<Opened | undefined> {
    const { value } = this.dialog.data;
    const newest = this.#service
      .getNewestLabel(value.tagId)
      .pipe(map((label) => label?.values?.find(({ tagvalueId }) => tagvalueId === value.tagvalueId)));
    // Waits for both requests. The newest data is spread over the passed value, so it wins where
    // both have a field. The result is undefined if the newest label no longer contains the value.
    return forkJoin([newest, this.#service.getValueAdditionalInfo(value)]).pipe(
      map(([stored, answers]) => stored && { value: { ...value, ...stored }, answers }),
    );
  }

  /**
   * Sends an entry for every field, with an empty text where nothing was entered. The link id of
   * an existing answer is carried over. With fields 4 and 9 and an answer only for 4, both are
   * sent, but the entry for 9 has no `lnkadditionalinfotagvalueId`.
   */
  submitValue(texts: Record<string, string | null>, { value, answers }: Opened) {
    const additionalInfo = this.dialog.data.fields.map((field) => ({
      ...field,
      lnkadditionalinfotagvalueId: answers.find((answer) => nameOf(answer) === nameOf(field))
        ?.lnkadditionalinfotagvalueId,
      infovalue: texts[nameOf(field)] ?? '',
    }));
    return this.#service.submitEditValue({ ...value, addInfo: answers, additionalInfo });
  }
}
