import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import { of } from 'rxjs';

import { DataShareService } from '../../core/data-share.service';
import { TranslationService } from '../../core/translation.service';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { injectBulk } from './bulk-form';

/** Hands the stays to the page for a new task. */
@Component({
  selector: 'app-bulk-tasks',
  imports: [DialogComponent, formParts],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-dialog size="small" [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field label="Link Tasks to" [control]="form.controls.taskLinkType" [options]="linkTypes" />
      </form>
      <app-save-bar label="Submit" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkTasksComponent {
  readonly #router = inject(Router);
  readonly #share = inject(DataShareService);
  protected readonly bulk = injectBulk();

  protected readonly linkTypes = [
    { value: 'guest', text: `${this.bulk.word}s` },
    { value: 'room', text: `${inject(TranslationService).items['roomAlt'] || 'Room'}s` },
  ];
  readonly form = new FormGroup({ taskLinkType: required<'guest' | 'room'>() });
  readonly editor = new Editor({
    form: this.form,
    save: ({ taskLinkType }) => of(taskLinkType!),
    saved: (linkType) => this.addBulkTask(linkType),
  });

  addBulkTask(linkType: 'guest' | 'room'): void {
    const list = this.bulk.guests;
    this.#share.data.exLink = linkType === 'guest' ? { type: 'bulk-link-guest', list } : { type: 'bulk-link-room', list };
    this.bulk.done();
    void this.#router.navigateByUrl('/main/task/new');
  }
}
