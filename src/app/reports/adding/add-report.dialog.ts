/*
 * Lets the user pick a catalogue report, adjust it and hand it back to the caller, which gets the
 * entry without anything being saved here. The selection drives the rest: a copy of the chosen
 * entry goes into a signal, and the pivot and template flags, the title's validators and the
 * form's defaults follow from it. On saving, the editor merges that copy with the entered values
 * and closes the dialog with the result. Deleting a catalogue report is a separate path, which
 * closes the dialog before it asks.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { of } from 'rxjs';

import { refusalText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { notBlank, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { byText } from '../../shared/lists/by-text';
import { type ChosenEntry, type ReportCatalogueEntry, ReportFramework, ReportShareStatus } from '../report.model';
import { ReportsService } from '../reports.service';
import { ReportParamsComponent } from '../settings/report-params.component';
import { ReportSharingComponent } from './report-sharing.component';
import { sharingForm, sharingOf } from './sharing';

/**
 * Chooses a report from the catalogue, with its parameters, and returns it. The caller names the group to which it is added.
 */
@Component({
  selector: 'app-add-report',
  imports: [formParts, ReportParamsComponent, ReportSharingComponent],
  templateUrl: './add-report.dialog.html',
})
export class AddReportDialog {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ReportsService);
  readonly dialog = injectDialog<number, ChosenEntry>();

  readonly form = new FormGroup({
    reportId: required<number>(),
    title: preset(''),
    description: preset(''),
    sharing: sharingForm(),
  });
  readonly editor = new Editor({
    form: this.form,
    // No request is sent: `of` emits the merged entry at once, and `saved` passes it to the
    // caller.
    save: () => of(this.#chosen()),
    saved: (entry) => this.dialog.close(entry),
  });

  /**
   * Entries without a name or description are left out. `filter` returns a new array, so sorting
   * doesn't reorder the service's own rows. The marker is added after sorting and has no effect on
   * the order.
   */
  protected readonly catalogue = withRows(
    this.#service.customerReports,
    computed(() =>
      this.#service.customerReports
        .rows()
        .filter(({ reportname, reportdescription }) => reportname && reportdescription)
        .sort(byText(({ reportname }) => reportname))
        .map((entry) => ({ value: entry.reportId, text: entry.reportname + marker(entry) })),
    ),
  );
  /** A copy of the catalogue's entry, because its parameters are edited in place. */
  protected readonly entry = signal<ReportCatalogueEntry | undefined>(undefined);
  protected reportgroupId = this.dialog.data;
  protected readonly isPivot = computed(() => this.entry()?.reportframeworkId === ReportFramework.pivot);
  protected readonly isTemplate = computed(() => this.entry()?.sharestatusId === ReportShareStatus.template);

  constructor() {
    this.#service.getCustomerReports();
  }

  onReportChange(): void {
    const { reportId, title, description, sharing } = this.form.controls;
    // Expects the id of a loaded row. Because of the clone, choosing the same report again starts
    // from its original parameters.
    const entry = structuredClone(
      this.#service.customerReports.rows().find((report) => report.reportId === reportId.value)!,
    );
    // Must come before the title is handled, because `isPivot` reads this signal and would
    // otherwise still describe the previous report.
    this.entry.set(entry);
    this.reportgroupId = this.dialog.data;
    // New validators don't check the present value by themselves. The reset on the next line does
    // that, so it has to follow.
    title.setValidators(this.isPivot() ? [Validators.required, notBlank] : []);
    // With a `copyCount` of 2, "Sales" becomes "Sales - Copy 3". Without a count it becomes "Sales
    // - Copy 1".
    title.reset(this.isPivot() ? `${entry.reportname} - Copy ${(entry.copyCount ?? 0) + 1}` : '');
    description.reset();
    // Drops the users and the message entered for the previous report, and takes over only the way
    // of sharing from the new one.
    sharing.reset({ sharestatusId: entry.sharestatusId });
  }

  async deleteReport(): Promise<void> {
    const entry = this.entry()!;
    // Closes without an entry, so the caller has nothing to add, whatever the answer to the
    // question is.
    this.dialog.close();
    const answer = await this.#dialogs.ask({
      title: 'Delete Shared Report',
      message: entry.sharestatusId
        ? 'This report is shared with other users, do you want to delete it?'
        : 'Do you want to delete it?',
      buttons: [
        { label: 'No', value: 'no' },
        { label: 'Yes', value: 'yes' },
      ],
      locked: true,
    });
    if (answer !== 'yes') return;
    this.#service.deleteReport(entry).subscribe({
      next: () => {
        this.#service.getCustomerReports();
        void this.#notices.show('Report deleted');
      },
      error: (failure: unknown) =>
        void this.#notices.showUntilSeen(refusalText('The report was not deleted.', failure)),
    });
  }

  /**
   * The order of the spreads matters: entered values replace those of the copy. An empty
   * description is left out, so the entry keeps its own, and sharing that is switched off adds no
   * members.
   */
  #chosen(): ChosenEntry {
    const entry = this.entry()!;
    const { title, description } = this.form.getRawValue();
    return {
      ...entry,
      choosereport: entry.reportname,
      reportgroupId: this.reportgroupId,
      title,
      ...(description && { description }),
      ...sharingOf(this.form.controls.sharing),
    };
  }
}

/**
 * The first match wins: a user's own pivot report that is also shared is marked only as "your
 * report". The texts begin with a space because they are appended to the name.
 */
function marker({
  ownReport,
  sharedReport,
  sharedTemplate,
  sharestatusId,
  reportframeworkId,
}: ReportCatalogueEntry): string {
  if (ownReport === 1 && reportframeworkId === ReportFramework.pivot) return ' (your report)';
  if (sharedReport === 1 && sharestatusId === ReportShareStatus.report) return ' (shared report)';
  return sharedTemplate === 1 && sharestatusId === ReportShareStatus.template ? ' (shared template)' : '';
}
