/*
 * Edits the settings of a pivot report and closes with them, leaving it to the caller to store
 * them. The starting values come from the report passed in, and its data objects are only
 * displayed. If the signed-in user created the report, the users it is shared with are loaded as
 * well, and their arrival unlocks the sharing switch. On saving, the entered values, the report's
 * unchanged ids and the sharing are merged into one object.
 */
import { Component, inject } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { of, tap } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { notBlank, preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { ReportSharingComponent } from '../adding/report-sharing.component';
import { sharingForm, sharingOf } from '../adding/sharing';
import type { PivotReportSettings, UserReport } from '../report.model';
import { ReportsService } from '../reports.service';

/** Edits the title, description and group of a pivot report. Its creator can also change with whom it is shared. */
@Component({
  selector: 'app-setting-flexmonster-report',
  imports: [formParts, ReportSharingComponent],
  template: `
    <app-dialog heading="Report Settings">
      <form autocomplete="off" [formGroup]="form" [appForm]="editor">
        <div class="field-row">
          <app-text-field
            class="wide"
            label="Title"
            hint="Title field value used to show the report title"
            [control]="form.controls.reportName"
          />
          <app-text-field class="wide" label="Description" [control]="form.controls.description" />
          <app-select-field
            class="wide"
            label="Group Name"
            optionValue="reportgroupId"
            optionText="reportgroupname"
            [control]="form.controls.reportgroupId"
            [options]="service.reportGroups()"
          />
          @for (level of levels; track $index) {
            <app-select-field
              class="wide"
              [label]="$first ? 'Data Object' : 'Sub Data Object'"
              [control]="level"
              [options]="[level.value]"
            />
          }
        </div>
        @if (isCreator) {
          <app-load-failure what="users that it is shared with" [lists]="[sharedWith]" />
          <app-report-sharing notifies [form]="form.controls.sharing" />
        }
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class PivotReportSettingsDialog {
  readonly dialog = injectDialog<UserReport, PivotReportSettings>();
  /**
   * Fields are initialized in order, so this has to stay below `dialog` and above `form`, which
   * reads it.
   */
  readonly #report = this.dialog.data;
  protected readonly service = inject(ReportsService);

  readonly form = new FormGroup({
    reportName: preset(this.#report.reportname || (this.#report.title ?? ''), Validators.required, notBlank),
    description: preset(this.#report.reportdescription ?? '', Validators.required, notBlank),
    reportgroupId: preset(this.#report.reportgroupId ?? 0, Validators.required),
    sharing: sharingForm(),
  });
  readonly editor = new Editor({
    form: this.form,
    save: () => of(this.#settings()),
    saved: (settings) => this.dialog.close(settings),
  });

  protected readonly isCreator = this.#report.createduserId === inject(LoginService).user.userId;
  /**
   * Only levels that the report uses get a field: with one data object and no subobjects, there is
   * one. The controls aren't part of `form`, so `#settings` takes these values from the report
   * instead.
   */
  protected readonly levels = [this.#report.dataobjectId1, this.#report.dataobjectId2, this.#report.dataobjectId3]
    .filter(Boolean)
    .map((value) => new FormControl({ value, disabled: true }));
  /**
   * If loading fails, `#showShares` isn't called and the switch stays disabled, so the present
   * users can't be overwritten.
   */
  protected readonly sharedWith = new LoadedList(() =>
    this.service.getShareUsersListByReportId(this.#report.reportId).pipe(tap((users) => this.#showShares(users))),
  );

  constructor() {
    const { sharing } = this.form.controls;
    // Preselects the present kind of sharing for when the switch is turned on. Setting a value
    // also works while the control is disabled.
    sharing.controls.sharestatusId.setValue(this.#report.sharestatusId ?? null);
    // For other users the list isn't loaded and stays empty, so `#settings` passes on the present
    // `sharestatusId`.
    if (!this.isCreator) return;
    // Disabled until the present users are loaded. Otherwise a new choice would remove them unnoticed.
    sharing.controls.shareWithUsers.disable();
    this.sharedWith.load();
  }

  #showShares(users: { userId: number }[]): void {
    const { sharing } = this.form.controls;
    sharing.controls.shareWithUsers.enable();
    // Both are needed to turn the switch on: with users 4 and 9 and a status, it is on and both
    // are selected. Without a status it stays off, even if there are users. Turning it on also
    // enables the fields for the users and the kind.
    if (users.length && this.#report.sharestatusId)
      sharing.patchValue({ shareWithUsers: true, sharedusers: users.map(({ userId }) => userId) });
  }

  #settings(): PivotReportSettings {
    // The raw sharing group is taken out, because `sharingOf` adds it below in the form that a
    // request needs.
    const { sharing: _sharing, ...entered } = this.form.getRawValue();
    const { reportId, lnkreportuserId, sharestatusId, dataobjectId1, dataobjectId2, dataobjectId3 } = this.#report;
    // The order of the last two spreads matters. If the report was shared, the first one clears
    // the users and the status, and the second one overrides this while the switch is on. So a
    // report shared with two users is sent with an empty list and null after switching off, but
    // with [7] if only user 7 is selected. If no users were loaded, the present status is kept
    // unless sharing is switched on.
    return {
      ...entered,
      reportId,
      reportuserId: lnkreportuserId,
      dataobject: dataobjectId1,
      subdataobject: dataobjectId2,
      subsubdataobject: dataobjectId3,
      ...(this.sharedWith.rows().length ? { sharedusers: [], sharestatusId: null } : { sharestatusId }),
      ...sharingOf(this.form.controls.sharing),
    };
  }
}
