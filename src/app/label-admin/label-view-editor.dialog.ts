/*
 * Edits all label views in one dialog, with a form row for each view. An effect builds the rows
 * from the loaded views, and new rows are added at the end. Saving merges the edited rows into the
 * stored list and sends the whole list with its version. After that, the saved views are published
 * to the rest of the application and the dialog closes. Two facts about a row control this:
 * whether it is dirty, and whether it has a `labelviewId`.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { FormArray, FormGroup } from '@angular/forms';

import { NoticeService } from '../core/notices/notice.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LabelAdminService } from '../labels/label-admin.service';
import type { LabelView } from '../labels/label.model';
import { LabelsService } from '../labels/labels.service';
import { injectDialog } from '../shared/dialogs/dialog';
import { optional, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { filledIn } from '../shared/forms/sent-values';
import { ProgressComponent } from '../shared/page/progress.component';

function viewRow(view?: LabelView) {
  const row = new FormGroup({
    labelviewId: optional<number>(),
    labelviewname: required(),
    moduleIds: required<number[]>(),
  });
  // `reset` fills the row and leaves it pristine. This matters because saving takes only dirty
  // rows as the user's own changes. Without a view, all controls become empty, and the missing
  // `labelviewId` marks the row as new.
  row.reset(view);
  return row;
}

/** Edits the list of label views. All views are saved together. */
@Component({
  selector: 'app-label-view-editor',
  imports: [formParts, ProgressComponent],
  template: `
    <app-dialog heading="Manage Label Views">
      <form [formGroup]="form" [appForm]="editor">
        <app-load-failure what="views and modules" [lists]="[views, service.metaList]" />
        @if (views.loading()) {
          <app-progress aria-label="Loading the views" />
        }
        @for (row of rows.controls; track row) {
          <div class="field-row">
            <app-text-field label="Name" [control]="row.controls.labelviewname">
              @if (!row.value.labelviewId) {
                <span fieldEnd class="badge">New</span>
              }
            </app-text-field>
            <app-select-field
              multiple
              label="Modules"
              [control]="row.controls.moduleIds"
              [options]="service.meta.modules"
              optionValue="moduleId"
              optionText="moduleName"
            />
          </div>
        }
        <div>
          @if (isComplete()) {
            <button matButton="tonal" type="button" [disabled]="!known()" (click)="add()">
              <mat-icon svgIcon="add" />Add
            </button>
          } @else {
            <button matButton type="button" (click)="rows.removeAt(-1)"><mat-icon svgIcon="undo" />Cancel</button>
          }
        </div>
      </form>
      <app-save-bar [editor]="editor" />
    </app-dialog>
  `,
})
export class LabelViewEditorComponent {
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly service = inject(LabelAdminService);
  readonly dialog = injectDialog();

  /**
   * The views. They are always loaded again here, because replacing a cached list later would discard text that the user has
   * already typed.
   */
  readonly views = new LoadedList(() => this.service.viewList.newest());
  /** Whether the views are loaded. Saving replaces the whole list, so saving earlier would delete all views. */
  readonly known = computed(() => !this.views.loading() && !this.views.failure());
  readonly rows = new FormArray<ReturnType<typeof viewRow>>([]);
  readonly form = new FormGroup({ views: this.rows });
  readonly editor = new Editor({
    form: this.form,
    maySave: this.known,
    newest: () => this.service.viewList.newest(),
    save: (_values, stored) => this.#save(stored!),
    saved: (views) => {
      this.#labels.labelViews.next(views);
      void this.#notices.show('Label Views Saved');
      this.dialog.close();
    },
  });
  /**
   * Decides between the buttons "Add" and "Cancel". With no rows, the list is complete. After
   * "Add", the last row is new and its required fields are empty, so "Cancel" is offered until
   * both are filled in. A last row with a `labelviewId` counts as complete even if its name was
   * emptied, so "Cancel" can't remove a stored view.
   */
  readonly isComplete = computed(() => {
    // The controls and their validity are not signals. Reading the events here makes the value be
    // computed again when the form changes.
    this.editor.events();
    const last = this.rows.controls.at(-1);
    return !last || last.valid || Boolean(last.value.labelviewId);
  });

  constructor() {
    this.service.getLabelMeta();
    this.views.load();
    // Only `views.rows()` triggers the effect. The rows are rebuilt untracked, so that signals
    // read while the form changes don't start it again. Each run discards all rows, including new
    // ones.
    effect(() => {
      const views = this.views.rows();
      untracked(() => {
        this.rows.clear();
        for (const view of views) this.rows.push(viewRow(view));
      });
    });
  }

  add(): void {
    this.rows.push(viewRow());
  }

  /**
   * Saves the list. It also contains the views that colleagues have added or changed meanwhile, because the server deletes
   * views that are missing in the request.
   */
  #save(stored: LabelView[]) {
    // An untouched row is left out here, so that its old content can't overwrite what a colleague
    // has saved in the same view.
    const own = this.rows.controls.filter(({ dirty }) => dirty).map((row) => filledIn(row.getRawValue()));
    // The stored list sets the order, own rows replace the views with the same id, and new ones
    // follow at the end. Suppose 1, 2 and 3 are stored, 3 comes from a colleague, and the user has
    // edited 2 and added a view: the request has 1, the edited 2, 3 and the new view. The version
    // belongs to the same stored list that was merged.
    return this.#labels.saveLabelViews(
      [
        ...stored.map((view) => own.find(({ labelviewId }) => labelviewId === view.labelviewId) ?? view),
        ...own.filter(({ labelviewId }) => !labelviewId),
      ],
      versionOf(stored),
    );
  }
}
