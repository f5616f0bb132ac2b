import { Component, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { ConfigService } from '../../../core/config.service';
import { LoginService } from '../../../core/login.service';
import { NoticeService } from '../../../core/notices/notice.service';
import { OpenRecordService } from '../../../records/open-record.service';
import { RecordOperationsService } from '../../../records/record-operations.service';
import type { GuestInstanceType } from '../../../records/record.model';
import { injectDialogs } from '../../../shared/dialogs/dialogs';
import { OwnSaveComponent } from '../../../shared/forms/own-save.component';
import { selectParts } from '../../../shared/forms/select-parts';

/** How the open stay hangs together with others: alone, as a master with child stays, or as a child. */
@Component({
  selector: 'app-record-type',
  imports: [MatButton, MatIcon, OwnSaveComponent, ReactiveFormsModule, selectParts],
  template: `
    <mat-form-field hideRequiredMarker>
      <mat-label>Record Type</mat-label>
      <mat-select [formControl]="type">
        <mat-option [value]="1">Single</mat-option>
        <mat-option [value]="2">Parent</mat-option>
        <mat-option [value]="3" disabled>Child</mat-option>
      </mat-select>
      @if (mayChange) {
        <app-own-save matSuffix label="Save record type" [unsaved]="unsaved()" (save)="save()" />
      }
      @if (unsaved()) {
        <mat-hint><span class="unsaved">Type not saved yet</span></mat-hint>
      }
    </mat-form-field>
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
  readonly #stayId = this.#openRecord.record()?.stayId;
  readonly #data = computed(() => this.#openRecord.activeRecord.data);

  readonly mayChange = inject(LoginService).may('updateRecord');
  readonly type = new FormControl<GuestInstanceType | null>(null, Validators.required);
  readonly #events = toSignal(this.type.events);
  readonly unsaved = computed(
    () => (this.#events(), this.type.dirty && this.type.value !== this.#data().guestinstancetypeId),
  );
  readonly canHaveSubTenants = computed(
    () => this.#config.isOn('SETTINGS_SHOWHIDE_ADDSUBTENANT') && !this.#data().masterguestinstanceId,
  );

  constructor() {
    effect(() => {
      const { guestinstancetypeId, parentCount, childCount } = this.#data();
      if (this.type.pristine) this.type.setValue(guestinstancetypeId ?? null);
      if (parentCount || childCount || !this.mayChange) this.type.disable();
      else this.type.enable();
    });
    effect(() => {
      if (!this.unsaved() && this.type.dirty) this.type.markAsPristine();
    });
  }

  save(): void {
    if (!this.#stayId || !this.type.value) return;
    if (!this.unsaved()) return void this.#notices.show('Nothing has changed');
    const guestinstancetypeId = this.type.value;
    const stay = { customerGuestInstanceId: this.#stayId, guestinstancetypeId };
    // What was chosen meanwhile waits to be saved.
    const isStillChosen = () => this.type.value === guestinstancetypeId;
    this.#operations.saveGuestInstanceType(stay).subscribe({
      next: () => {
        void this.#notices.show('Record Type saved');
        if (isStillChosen()) this.type.markAsPristine();
        this.#openRecord.refresh();
      },
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        if (isStillChosen()) this.type.reset(this.#data().guestinstancetypeId);
        // Without an answer, nobody knows whether it was saved.
        this.#openRecord.refresh();
      },
    });
  }

  async addChildRecord(): Promise<void> {
    const { firstName = '' } = this.#data();
    const data = {
      isDialog: true,
      isChild: true,
      parentId: this.#stayId ?? undefined,
      parentName: firstName,
    };
    if (!(await this.#dialogs.open(import('../../../records/new-record/new-record.component'), data))) return;
    void this.#notices.show('Sub tenant added');
    // With its first sub tenant a stay becomes a parent.
    this.#openRecord.refresh();
  }
}
