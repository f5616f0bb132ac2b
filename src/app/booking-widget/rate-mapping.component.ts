/*
 * Edits the rate types in one form whose controls are created from the loaded rows. Each row has
 * two controls, named with a prefix and the row's id. Loading adds them, `allFields` supplies
 * their values, the template finds them by the same names, and saving reads them back into the
 * stored rows. The request also carries a version taken from those rows.
 */
import { Component, inject } from '@angular/core';
import { type FormControl, FormRecord } from '@angular/forms';
import { tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { versionOf } from '../core/requests/version.model';
import { InvoicesService } from '../invoices/invoices.service';
import { optional } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { BookingConfigService } from './booking-config.service';
import type { RateTypeDescription } from './booking-widget.model';

/**
 * The rate type 4 gives the keys `description 4` and `template 4`. The template and the save
 * callback build these names themselves, so a changed prefix must be changed there too.
 */
const fieldsOf = ({ ratetypeId, description, invoiceitemtemplateId }: RateTypeDescription) => ({
  [`description ${ratetypeId}`]: description,
  [`template ${ratetypeId}`]: invoiceitemtemplateId,
});

const allFields = (rows: RateTypeDescription[]) =>
  Object.fromEntries(rows.flatMap((row) => Object.entries(fieldsOf(row))));

/** Defines how the widget names each rate type, and which template creates its charges. */
@Component({
  selector: 'app-rate-mapping',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <section>
        @for (row of editor.stored(); track row.ratetypeId) {
          <div class="field-row">
            <app-text-field
              class="long"
              [label]="row.ratetypename"
              [control]="form.controls['description ' + row.ratetypeId]!"
            />
            <app-select-field
              label="Template"
              none="None"
              optionValue="invoiceitemtemplateId"
              optionText="invoiceitemtemplatename"
              [control]="form.controls['template ' + row.ratetypeId]!"
              [options]="templates"
            />
          </div>
        }
      </section>
      <app-save-bar label="SUBMIT" [editor]="editor" />
    </form>
  `,
  styles: `
    /* On a narrow screen, the two fields of a rate type are below each other. A line separates the rate types. */
    @media (width <= 35.625em) {
      .field-row + .field-row {
        padding-top: 0.875rem;
        border-top: 1px solid var(--mat-sys-outline-variant);
      }
    }
  `,
})
export class RateMappingComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BookingConfigService);

  protected readonly templates = inject(InvoicesService).invoiceItemTemplates;
  protected readonly form = new FormRecord<FormControl<string | number | null>>({});
  protected readonly editor = new Editor({
    form: this.form,
    // `tap` adds the controls before the rows are passed on, so they exist when the values are set
    // and when the template looks them up.
    load: () => this.#service.getRateTypeDescriptions().pipe(tap((rows) => this.#addControls(rows))),
    values: allFields,
    // Each stored row is copied and only its two edited fields are replaced, so its other
    // properties go back unchanged.
    save: (held, rows = []) =>
      this.#service.saveRateTypeDescriptions(
        rows.map((row) => ({
          ...row,
          description: held[`description ${row.ratetypeId}`] as string | null,
          invoiceitemtemplateId: held[`template ${row.ratetypeId}`] as number | null,
        })),
        versionOf(rows),
      ),
    saved: () => this.#notices.show('Rate Type Descriptions Saved'),
  });

  #addControls(rows: RateTypeDescription[]): void {
    for (const name of Object.keys(allFields(rows))) {
      // Loading again adds controls only for new rows. The control of a row that is gone stays in
      // the form, but saving goes by the rows and doesn't read it.
      if (!this.form.contains(name)) this.form.addControl(name, optional<string | number>());
    }
  }
}
