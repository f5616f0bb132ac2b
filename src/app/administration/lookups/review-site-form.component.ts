/*
 * Adds, edits or removes one review site, depending on whether the `site` input has a value. The
 * editor connects the form with the stored row and calls `save`, which sends the values through
 * `ReviewSitesService`. Removing doesn't use the editor: it asks for confirmation and then sends
 * its own request. The notice service gets the outcome of a removal.
 */
import { Component, inject, input } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { required } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { panelEditor } from '../../shared/forms/panel-editor';
import { editedRow } from '../../shared/forms/edited-row';
import { filledIn } from '../../shared/forms/sent-values';
import type { ReviewSiteRecord } from './lookup.model';
import { ReviewSitesService } from './review-sites.service';

@Component({
  selector: 'external-review-site-form',
  imports: [formParts],
  template: `
    <form autocomplete="off" [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-text-field label="Review Site Name" [control]="form.controls.externalReviewSiteName" />
        <app-text-field class="long" label="Review Site URL" [control]="form.controls.externalReviewSiteURL" />
        <app-text-field type="number" label="Review Site Order" [control]="form.controls.externalReviewSiteOrder" />
      </div>
      <app-save-bar label="Submit" [editor]="editor">
        @if (site(); as stored) {
          <button matButton class="warn" type="button" (click)="remove(stored)">Remove</button>
        }
      </app-save-bar>
    </form>
  `,
})
export class ExternalReviewSiteFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #service = inject(ReviewSitesService);

  /** Undefined for a new review site. */
  readonly site = input<ReviewSiteRecord>();

  /**
   * The form has no control for the id. It must be declared before `editor`, because fields are
   * initialized in order and the editor takes the form.
   */
  readonly form = new FormGroup({
    externalReviewSiteName: required(),
    externalReviewSiteURL: required(),
    externalReviewSiteOrder: required<number>(),
  });
  /**
   * `site` is passed as a signal and not as a value, because an input has no bound value yet while
   * the fields are initialized.
   */
  readonly editor = panelEditor({
    form: this.form,
    ...editedRow<ReviewSiteRecord>(this.site, 'externalReviewSiteId', () => this.#service.sites.newest()),
    name: this.form.controls.externalReviewSiteName,
    // The form's values come last, so they replace the stored ones, while the id and other fields
    // without a control are kept from `stored`. Without a stored row, the values alone make a new
    // site.
    save: (values, stored) =>
      stored
        ? this.#service.editReviewSite({ ...stored, ...filledIn(values) })
        : this.#service.addReviewSite(filledIn(values)),
  });

  /**
   * Only the id goes to the server. The name is needed for the question.
   */
  protected async remove({ externalReviewSiteId, externalReviewSiteName }: ReviewSiteRecord): Promise<void> {
    // The removal waits for the answer, and any answer that isn't truthy ends it without a
    // request.
    if (!(await this.#dialogs.confirm({ message: `Remove "${externalReviewSiteName}"?` }))) return;
    this.#service.removeReviewSite({ externalReviewSiteId }).subscribe(this.#notices.outcome());
  }
}
