/*
 * Asks for one day and sends it as the post date of the records that the opener has passed in. The
 * form supplies the day, and the `Editor` connects it to the request and to the closing of the
 * dialog. The page that opened it reloads its list only if the result is true.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { utcMidnight } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import type { PostDateRecord } from './post-date.model';
import { PostDatesService } from './post-dates.service';

/** Sets the same post date for several records. Closes with true after saving. */
@Component({
  selector: 'app-post-date-update',
  imports: [formParts],
  template: `
    <app-dialog size="small" heading="Update Post Dates" [subheading]="dialog.data.length + ' selected'">
      <form [formGroup]="form" [appForm]="editor">
        <div>
          Please Note: Using the 'Sselect All' option will select items from previous and following pages (if there are
          any), not just the currently displayed list
        </div>
        <app-date-field past label="Post Date" [control]="form.controls.postDate" />
      </form>
      <app-save-bar label="Update" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class PostDateDialogComponent {
  readonly #service = inject(PostDatesService);
  /**
   * `data` holds rows, not distinct records: a credit memo with three rows counts as 3 in the
   * subheading.
   */
  readonly dialog = injectDialog<PostDateRecord[], true>();

  readonly form = new FormGroup({ postDate: required<DateTime>() });
  /**
   * Must stay below `form`, because fields are initialized in order and this one reads
   * `this.form`.
   */
  readonly editor = new Editor({
    form: this.form,
    save: ({ postDate }) =>
      this.#service.updatePostDateRecords({ records: this.dialog.data, postDate: utcMidnight(postDate!) }),
    saved: () => this.dialog.close(true),
  });
}
