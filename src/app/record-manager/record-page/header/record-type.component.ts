/*
 * Lets the user change the type of the open stay and add child stays to it. The editor compares
 * the form with the data of the open record, sends the chosen type, and has the record refreshed
 * after a save. The form is locked by an effect that follows the same record data. Adding a child
 * takes another path, through the dialog for new records, but ends with the same refresh, so that
 * the counts and the type shown here come from newly loaded data.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';

import { ConfigService } from '../../../core/config.service';
import { NoticeService } from '../../../core/notices/notice.service';
import { LoginService } from '../../../core/session/login.service';
import { OpenRecordService } from '../../../records/open-record.service';
import { RecordOperationsService } from '../../../records/record-operations.service';
import type { GuestInstanceType } from '../../../records/record.model';
import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { selectParts } from '../../../shared/fields/select-parts';
import { ClashComponent } from '../../../shared/forms/clash.component';
import { required } from '../../../shared/forms/controls';
import { Editor } from '../../../shared/forms/editor';
import { OwnSaveComponent } from '../../../shared/forms/own-save.component';
import { buttonParts } from '../../../shared/page/button-parts';

const newRecordDialog = lazyDialog(() => import('../../../records/new-record/new-record.component'));

/** Shows and changes the type of the open stay: single, master with child stays, or child. */
@Component({
  selector: 'app-record-type',
  imports: [buttonParts, ClashComponent, OwnSaveComponent, ReactiveFormsModule, selectParts],
  template: `
    <mat-form-field hideRequiredMarker>
      <mat-label>Record Type</mat-label>
      <mat-select [formControl]="form.controls.guestinstancetypeId">
        <mat-option [value]="1">Single</mat-option>
        <mat-option [value]="2">Parent</mat-option>
        <mat-option [value]="3" disabled>Child</mat-option>
      </mat-select>
      @if (mayChange) {
        <app-own-save matSuffix label="Save record type" [editor]="editor" />
      }
      @if (editor.changed()) {
        <mat-hint><span class="unsaved">Type not saved yet</span></mat-hint>
      }
    </mat-form-field>
    <app-clash [editor]="editor" />
    @if (canHaveSubTenants()) {
      <button type="button" matButton="tonal" (click)="addChildRecord()">
        <mat-icon svgIcon="person_add" />
        Add sub tenant
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.5rem;
    }
    button {
      justify-self: end;
    }
  `,
})
export class RecordTypeComponent {
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #operations = inject(RecordOperationsService);
  /**
   * Read once, on creation. Saving and adding a child both use this id, even though the data below
   * follows the active record.
   */
  readonly #stayId = this.#openRecord.record()?.stayId;
  readonly #data = computed(() => this.#openRecord.activeRecord.data);

  /**
   * Decides two things: whether the save button is drawn, and whether the field can be enabled at
   * all.
   */
  readonly mayChange = inject(LoginService).may('updateRecord');
  readonly form = new FormGroup({ guestinstancetypeId: required<GuestInstanceType>() });
  /**
   * Ties the one-field form to the open record: "shown" is the source of the stored value, and the
   * callbacks below run when the user saves.
   */
  readonly editor = new Editor({
    form: this.form,
    captions: () => ({ guestinstancetypeId: 'Record Type' }),
    shown: this.#openRecord.data,
    // Sends only the id and the type, so other unsaved input on the page is not part of this
    // request.
    save: ({ guestinstancetypeId }) =>
      this.#operations.saveGuestInstanceType({
        customerGuestInstanceId: this.#stayId!,
        guestinstancetypeId: guestinstancetypeId!,
      }),
    // The refresh loads the record again, because the rest of the page also depends on its type.
    saved: () => {
      void this.#notices.show('Record Type saved');
      this.#openRecord.refresh();
    },
  });
  /**
   * A stay that has a master can't get children of its own, so there are only two levels. The
   * button also needs the setting to be on.
   */
  readonly canHaveSubTenants = computed(
    () => this.#config.isOn('SETTINGS_SHOWHIDE_ADDSUBTENANT') && !this.#data().masterguestinstanceId,
  );

  constructor() {
    // Runs again whenever the record data changes. A stay with, say, a childCount of 2 is locked,
    // because another type would contradict its links. Once both counts are 0 or missing, a user
    // with the permission can edit the field again.
    effect(() => {
      const { parentCount, childCount } = this.#data();
      if (parentCount || childCount || !this.mayChange) this.form.disable();
      else this.form.enable();
    });
  }

  /**
   * Opens the form for a new record with the open stay as its parent. The whole data of the parent
   * goes along, besides its id and name. The default for the name covers only undefined, not null.
   */
  async addChildRecord(): Promise<void> {
    const { firstName = '' } = this.#data();
    const data = {
      isDialog: true,
      isChild: true,
      parentId: this.#stayId ?? undefined,
      parentName: firstName,
      parent: this.#data(),
    };
    // A dialog that closes without a truthy result has added nothing, so there is neither a notice
    // nor a refresh.
    if (!(await this.#dialogs.open(newRecordDialog, data))) return;
    void this.#notices.show('Sub tenant added');
    // A stay becomes a master when it gets its first child stay.
    this.#openRecord.refresh();
  }
}
