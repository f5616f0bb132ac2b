/*
 * Edits one e-mail template, or a blank one when the address has no id. The id from the address
 * decides what is loaded: the template and the metadata for its fields arrive together and are
 * turned into values that fit the form's controls. The editor connects the form with loading and
 * saving. After a save, the user gets a notice and returns to the list.
 */
import { Component, computed, inject, input, numberAttribute } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { Router } from '@angular/router';
import { forkJoin, map, of } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { notBlank, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { RowList } from '../../shared/forms/row-list';
import { EmailTesterComponent } from './email-tester.component';
import type { ImportEmailParsingField, ImportEmailTemplate } from './import-email.model';
import { ImportEmailService } from './import-email.service';
import { ParsingFieldComponent, parsingFieldForm } from './parsing-field.component';

/**
 * Id 0 marks a template as new, for the heading as well as for the save request.
 */
const blank: ImportEmailTemplate = { templateId: 0, templateName: '', domains: [], fields: [] };

/** The form for a template that reads imported e-mails. If the address names no template, it creates one. */
@Component({
  selector: 'app-import-email-template-form',
  imports: [EmailTesterComponent, formParts, MatExpansionModule, ParsingFieldComponent],
  templateUrl: './import-email-template-form.page.html',
  styles: `
    header {
      display: flex;
      align-items: center;
      gap: 0.5rem;
      margin-block: 0.75rem;

      h2 {
        margin: 0;
      }
    }
    app-parsing-field > button {
      flex: none;
    }
    @media (width <= 48.125em) {
      app-parsing-field + app-parsing-field {
        padding-top: 1rem;
        border-top: 1px solid var(--mat-sys-outline-variant);
      }
    }
  `,
})
export class ImportEmailTemplateFormComponent {
  readonly #service = inject(ImportEmailService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  /**
   * The address gives the id as text, so "12" becomes 12. Without an id, as in template/new, or
   * with text that isn't a number, it is 0.
   */
  readonly templateId = input(0, { transform: (id: unknown) => numberAttribute(id, 0) });

  readonly listAddress = '/main/administration/import-email/list';
  readonly form = new FormGroup({
    templateName: preset('', Validators.required, notBlank),
    domains: preset<string[]>([], Validators.required),
    fields: new RowList(parsingFieldForm),
  });
  readonly editor = new Editor({
    form: this.form,
    captions: () => ({ fields: 'Parsing Fields' }),
    load: () => this.#load(this.templateId()),
    // The form has no control for the id, so it is taken from the stored template. Without it, an
    // existing template would be sent with no id.
    save: (values, stored) =>
      this.#service.saveTemplateForm({ templateForm: basedOn(stored, { ...values, templateId: stored!.templateId }) }),
    saved: () => {
      void this.#notices.show('Saved');
      void this.#router.navigateByUrl(this.listAddress);
    },
  });
  /**
   * Until a template is stored in the editor, the id from the address decides, so template/12 says
   * "Update" from the start.
   */
  readonly heading = computed(
    () =>
      `${(this.editor.stored() ?? { templateId: this.templateId() }).templateId ? 'Update' : 'Create'} Email Import Template`,
  );
  readonly patterns = computed(() => this.editor.values().fields);

  #load(id: number) {
    // forkJoin waits for both answers, so the form never has rows without the fields they can be
    // mapped to. A new template needs no list, but still requests the metadata, with id 0.
    return forkJoin([id ? this.#service.getTemplates() : of([]), this.#service.getImportEmailMetaData(id)]).pipe(
      map(([templates, meta]) => {
        // Ids are compared as numbers, so one that arrives as the text "12" is found too. If no
        // template has the id, the result is undefined.
        const template = id ? templates.find(({ templateId }) => Number(templateId) === id) : blank;
        // A template without fields gets one empty row to start with, because asRow({}) fills in
        // four empty texts.
        return template && { ...template, meta, fields: (template.fields.length ? template.fields : [{}]).map(asRow) };
      }),
    );
  }
}

/**
 * The options of the select fields have text values, so an id such as 31 must become "31" to match
 * one. Missing values become empty texts, and other properties are dropped.
 */
const asRow = ({ parserName, parser, specialHandler, mappedField }: Partial<ImportEmailParsingField>) => ({
  parserName: parserName ?? '',
  parser: String(parser ?? ''),
  specialHandler: specialHandler ?? '',
  mappedField: String(mappedField ?? ''),
});
