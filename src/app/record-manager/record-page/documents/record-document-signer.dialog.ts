/*
 * Lets the user pick where a signer comes from, then has the server look that person up before the
 * dialog closes. The choice in the `from` control decides which one of the other controls is
 * enabled, and `followSource` has to run whenever that choice changes. On saving, the editor hands
 * the filled-in values to `addSigner`, which turns the server's list of matches into either one
 * signer or false. The signer that comes out is what the dialog closes with, so the opener gets
 * the server's data and not the typed values.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { map } from 'rxjs';

import { NoticeService } from '../../../core/notices/notice.service';
import { LoadedList } from '../../../core/requests/loaded-list';
import { type DocumentSigner, type SignerChoice, SignerSource } from '../../../documents/document-instance.model';
import { RecordDocumentsService } from '../../../documents/record-documents.service';
import { LabelValueType, ModuleId } from '../../../labels/label.model';
import { LabelsService } from '../../../labels/labels.service';
import { ContactFieldComponent } from '../../../records/contact-field/contact-field.component';
import { injectDialog } from '../../../shared/dialogs/dialog';
import { required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { formParts } from '../../../shared/forms/form-parts';
import { filledIn } from '../../../shared/forms/sent-values';
import { UserSelectComponent } from '../../../shared/pickers/user-select.component';

/**
 * `field` is the name of the control that holds the detail for that source, and it must match a
 * key of `form`. The guest source has no `field` because the record's own id is enough to identify
 * the guest.
 */
const sources = [
  { value: SignerSource.manual, text: 'Manual', field: 'email' },
  { value: SignerSource.contact, text: 'Contact Record', field: 'guestmasterId' },
  { value: SignerSource.label, text: 'Label', field: 'tagId' },
  { value: SignerSource.user, text: 'User', field: 'userId' },
  { value: SignerSource.guest, text: 'Guest' },
];

/** Chooses a signer or a viewer from one of five sources. It returns the person as the server has identified them. */
@Component({
  selector: 'app-record-document-signer',
  imports: [ContactFieldComponent, formParts, UserSelectComponent],
  template: `
    @let role = dialog.data.type;
    @let fields = form.controls;
    <app-dialog size="small" [heading]="'Add Document ' + role">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          [label]="'Add ' + role + ' From'"
          [options]="sources"
          [control]="fields.from"
          (chosen)="followSource()"
        />
        @switch (fields.from.value) {
          @case (source.manual) {
            <app-text-field label="Email" type="email" [control]="fields.email" />
          }
          @case (source.contact) {
            <app-contact-field [formControl]="fields.guestmasterId" />
          }
          @case (source.label) {
            <app-select-field
              label="Contact Label"
              optionValue="tagId"
              optionText="tagName"
              [options]="contactLabels"
              [control]="fields.tagId"
            />
          }
          @case (source.user) {
            <app-user-select active [formControl]="fields.userId" />
          }
        }
      </form>
      <app-save-bar [label]="'Add ' + role" [editor]="editor" />
    </app-dialog>
  `,
})
export class RecordDocumentSignerDialog {
  readonly #documents = inject(RecordDocumentsService);
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly dialog = injectDialog<
    { customerGuestInstanceId: number; type: 'Signer' | 'Authorized Viewer' },
    DocumentSigner
  >();

  protected readonly source = SignerSource;
  protected readonly sources = sources;
  /**
   * Labels of stays and contacts are requested together, then cut down to those whose value is a
   * contact, since another kind of label can't point to a person.
   */
  readonly contactLabels = new LoadedList(() =>
    this.#labels
      .getCustomerLabelsDirect([ModuleId.stay, ModuleId.contact])
      .pipe(map((labels) => labels.filter(({ tagValueTypeId }) => tagValueTypeId === LabelValueType.contact))),
  );
  /**
   * Every control is required, so at most one of the four detail controls may be enabled at a
   * time. Angular leaves disabled controls out of a group's validity.
   */
  readonly form = new FormGroup({
    from: required<number>(),
    email: required(),
    guestmasterId: required<number>(),
    tagId: required<number>(),
    userId: required<number>(),
  });
  readonly editor = new Editor({
    form: this.form,
    save: (values) => this.addSigner(filledIn(values)),
    saved: (signer) => this.dialog.close(signer),
  });

  /**
   * Runs once up front because controls start enabled. While no source is chosen, no entry matches
   * and all four detail controls are disabled.
   */
  constructor() {
    this.followSource();
  }

  /** Enables only the field of the chosen source, so that the others aren't required. They keep their values. */
  protected followSource(): void {
    const from = this.form.controls.from.value;
    // With the label source chosen, `tagId` is enabled while `email`, `guestmasterId` and `userId`
    // are disabled. With the guest source, all four are disabled and `from` alone has to be valid.
    for (const { value, field } of sources) if (field) this.form.get(field)![value === from ? 'enable' : 'disable']();
    // The labels are needed for this one source, so they aren't requested until it is chosen.
    if (from === SignerSource.label) this.contactLabels.loadOnce();
  }

  addSigner(choice: SignerChoice) {
    const { customerGuestInstanceId } = this.dialog.data;
    // The guest source has no detail of its own, so the stay's id is added to the choice. The
    // other sources are passed on unchanged.
    const asked = choice.from === SignerSource.guest ? { ...choice, customerGuestInstanceId } : choice;
    return this.#documents.checkRecordDocumentSigner(asked, customerGuestInstanceId).pipe(
      map((found) => {
        // Exactly one match counts. An empty list leaves `signer` undefined, and two matches leave
        // one entry in `others`; both give false. A single match without an email also gives
        // false, but with a notice, because the person was found and can't be used.
        const [signer, ...others] = found;
        if (!signer || others.length) return false;
        if (signer.email) return signer;
        void this.#notices.show('This record is not valid');
        return false;
      }),
    );
  }
}
