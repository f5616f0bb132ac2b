/*
 * Collects the details of a new or copied pivot report and closes with a request for the caller,
 * which has to send it. The data objects form a tree of up to three levels. The form holds only
 * their names, and a computed value looks these up in the loaded tree. Both the check before
 * saving and the request use the objects found there. For a copy, the layout and the levels are
 * filled in and locked at the start.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup, Validators } from '@angular/forms';
import { type Observable, of } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { PivotReportRequest, ReportDataObject } from '../report.model';
import { ReportsService } from '../reports.service';
import { ReportGroupsComponent } from '../settings/report-groups.component';
import { ReportSharingComponent } from './report-sharing.component';
import { sharingForm, sharingOf } from './sharing';

/**
 * The starting values of the dialog. All fields except the group are only used to copy a report, which keeps its layout and
 * data levels.
 */
export interface PivotReportStart {
  reportgroupId: number;
  /**
   * Passed on unchanged in the request.
   */
  copyReportId?: number;
  reportType?: string;
  dataobject?: string | null;
  subdataobject?: string | null;
  subsubdataobject?: string | null;
  /**
   * Only this flag makes the dialog fill in and lock the copied values. `copyReportId` alone
   * doesn't.
   */
  iscopy?: boolean;
}

/**
 * Undefined if the name is empty or unknown, or if the level above has no list.
 */
const named = (name: string | null | undefined, among: readonly ReportDataObject[] | undefined) =>
  among?.find(({ dataobjectname }) => dataobjectname === name);

/** Enters the details of a new pivot report and returns them. */
@Component({
  selector: 'app-add-flexmonster-report',
  imports: [formParts, ReportGroupsComponent, ReportSharingComponent],
  templateUrl: './pivot-report.dialog.html',
})
export class PivotReportDialog {
  readonly dialog = injectDialog<PivotReportStart, PivotReportRequest>();
  protected readonly service = inject(ReportsService);

  readonly form = new FormGroup({
    title: required(),
    description: required(),
    reportType: required(),
    reportgroupId: preset(this.dialog.data.reportgroupId, Validators.required),
    dataobject: required(),
    subdataobject: optional(),
    subsubdataobject: optional(),
    sharing: sharingForm(),
  });
  readonly editor = new Editor({
    form: this.form,
    problem: (): string => this.#problem(),
    save: (): Observable<PivotReportRequest> => of(this.#request()),
    saved: (request) => this.dialog.close(request),
  });

  protected readonly layouts = [
    { value: 'flat', text: 'Tabular' },
    { value: 'compact', text: 'Pivot' },
  ];
  protected readonly dataObjects = new LoadedList(() => this.service.getDataSources());
  /**
   * A level is searched only among the subobjects of the one above it. If the first name isn't
   * found, the two lower levels are therefore undefined too.
   */
  protected readonly chosen = computed(() => {
    const names = this.editor.values();
    const dataobject = named(names.dataobject, this.dataObjects.rows());
    const subdataobject = named(names.subdataobject, dataobject?.subobjects);
    return { dataobject, subdataobject, subsubdataobject: named(names.subsubdataobject, subdataobject?.subobjects) };
  });

  constructor() {
    const { iscopy, reportType, dataobject, subdataobject, subsubdataobject } = this.dialog.data;
    if (iscopy) {
      // The keys must match the names of the form's controls, because the loop below uses them to
      // disable these controls.
      const copied = { reportType, dataobject, subdataobject, subsubdataobject };
      this.form.patchValue(copied);
      for (const name of Object.keys(copied) as (keyof typeof copied)[]) this.form.controls[name].disable();
    }
    this.dataObjects.load();
  }

  onDataSourceSelection(): void {
    // The lower names were chosen under the previous data object and may not exist under the new
    // one.
    this.form.patchValue({ subdataobject: null, subsubdataobject: null });
  }

  onSubDataSourceSelection(): void {
    this.form.patchValue({ subsubdataobject: null });
  }

  /**
   * Returns an empty text if nothing is wrong. Loading is checked first, so that a list that is
   * still empty isn't reported as having no data. Only a copy gets a message while loading,
   * because its names can't be compared with the tree yet.
   */
  #problem(): string {
    const { dataobject, subdataobject, subsubdataobject } = this.chosen();
    const { data } = this.dialog;
    if (this.dataObjects.loading()) return this.dialog.data.iscopy ? 'The data objects are loading' : '';
    if (!this.dataObjects.rows().length) return 'There is no data for a report';
    // A lower level counts as gone only if the copied report had one. If it used a subobject that
    // its data object no longer lists, the copy is refused, although the data object itself still
    // exists.
    const isGone =
      data.iscopy &&
      (!dataobject || (data.subdataobject && !subdataobject) || (data.subsubdataobject && !subsubdataobject));
    return isGone ? 'The data object of the copied report is no longer offered' : '';
  }

  #request(): PivotReportRequest {
    // The raw value includes disabled controls. Without it, a copy would lose its locked
    // `reportType`.
    const { title, description, reportType, reportgroupId } = this.form.getRawValue();
    const { dataobject, subdataobject, subsubdataobject } = this.chosen();
    // The assertions rely on the required fields having been checked before. The index is that of
    // the deepest level chosen: with a data object and one subobject, it is the subobject's.
    return {
      title: title!,
      description: description!,
      reportType: reportType!,
      reportgroupId,
      dataobject: dataobject!,
      subdataobject,
      subsubdataobject,
      indexname: (subsubdataobject ?? subdataobject ?? dataobject!).indexname,
      copyReportId: this.dialog.data.copyReportId,
      ...sharingOf(this.form.controls.sharing),
    };
  }
}
