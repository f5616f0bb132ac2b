/*
 * Lets the user select system labels and give them colors, and sends the selected ones in one
 * request. Loading first adds a form row for each label, `values` then translates the labels to
 * the shape of the form, and `save` translates the rows back to a list of tags. The id of a label
 * ties these steps together: it is the key of the row in the form, in the values and in the
 * template.
 */
import { Component, inject } from '@angular/core';
import { FormGroup, FormRecord } from '@angular/forms';
import { type Observable, tap } from 'rxjs';

import { refusalText } from '../core/notices/failure-text';
import { failsWith } from '../core/requests/newest';
import { basedOn } from '../core/requests/version.model';
import { LabelAdminService } from '../labels/label-admin.service';
import { chosenColor, type SystemLabel } from '../labels/label.model';
import { optional, preset } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';

const choice = () => new FormGroup({ selected: preset(false), color: optional() });

/** Chooses which system labels the customer uses, and their colors. */
@Component({
  selector: 'label-system-form',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <section>
        @for (label of editor.stored(); track label.tagId) {
          @let row = form.controls[label.tagId]!.controls;
          <div>
            <mat-checkbox [formControl]="row.selected">
              <strong>{{ label.tagName }}</strong>
              <span>{{ label.description }}</span>
            </mat-checkbox>
            <!-- Only selected labels are stored with a color. -->
            @if (entered()[label.tagId]?.selected) {
              <app-color-field [name]="'Color of ' + label.tagName" [control]="row.color" />
            }
          </div>
        }
      </section>
      <app-save-bar label="Submit" cancel="/main/administration/labels" [editor]="editor" />
    </form>
  `,
  styles: `
    div {
      max-width: 38.25rem;
      display: flex;
      justify-content: space-between;
      gap: 1rem;
      padding-block: 0.5rem;
    }
    span {
      display: block;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class LabelSystemFormComponent {
  readonly #service = inject(LabelAdminService);

  /** The form has a control for each label, by its id. */
  readonly form = new FormRecord<ReturnType<typeof choice>>({});
  readonly editor = new Editor({
    form: this.form,
    // The rows are added in `tap`, so they exist before the labels are passed on. The template
    // reads the row of each label without a check, and a missing row would make it fail.
    load: () => this.#service.getSystemLabels().pipe(tap((labels) => this.#addRows(labels))),
    values: (labels: SystemLabel[]) =>
      Object.fromEntries(labels.map(({ tagId, selected, color }) => [tagId, { selected, color: chosenColor(color) }])),
    save: (values, labels = []): Observable<unknown> => {
      // Goes through the labels and not through the form's keys, because the keys are strings and
      // the request needs the numeric `tagId`. If label 3 is selected and label 7 isn't, only 3 is
      // sent, and a color entered for 7 is dropped.
      const tags = labels
        .filter(({ tagId }) => values[tagId]!.selected)
        .map(({ tagId }) => ({ tagId, color: chosenColor(values[tagId]!.color) }));
      return this.#service
        .editSystemLabels(basedOn(labels, { tags }))
        .pipe(failsWith((failure) => refusalText('ERROR EDITING:', failure)));
    },
  });
  protected readonly entered = this.editor.values;

  #addRows(labels: SystemLabel[]): void {
    // Keeps the row of a label that already has one, so loading again doesn't replace its
    // controls. The keys of a `FormRecord` are strings, therefore the id is converted.
    for (const { tagId } of labels) if (!this.form.contains(`${tagId}`)) this.form.addControl(`${tagId}`, choice());
  }
}
