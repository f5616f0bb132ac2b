/*
 * Shows a checkbox for each news source and saves which ones are ticked. Controls are named by
 * position, news0, news1 and so on, and the template, the loading and the saving each rebuild
 * these names from the index. They therefore depend on the sources keeping the order in which they
 * were loaded.
 */
import { Component, inject } from '@angular/core';
import { type FormControl, FormRecord } from '@angular/forms';
import { tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { AdminConfigService } from './admin-config.service';
import type { NewsOption } from './configuration.model';

/** Chooses the news that the guest app shows. */
@Component({
  selector: 'app-config-news',
  imports: [formParts],
  template: `
    <form [formGroup]="form" [appForm]="editor">
      <div class="sources">
        @for (source of editor.stored(); track $index) {
          <mat-checkbox [name]="'news' + $index" [formControl]="form.controls['news' + $index]!">{{
            source.label
          }}</mat-checkbox>
        }
      </div>
      <app-save-bar label="Submit" [editor]="editor" />
    </form>
  `,
  styles: '.sources { display: grid; grid-template-columns: repeat(auto-fill, minmax(8rem, 1fr)); }',
})
export class ConfigNewsComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);

  readonly form = new FormRecord<FormControl<boolean>>({});
  readonly editor = new Editor({
    form: this.form,
    // The controls are added before the sources reach the editor, because the template looks them
    // up by name. On a later load, addControl leaves a control that already has the name in place.
    load: () =>
      this.#config
        .getNewsOptions()
        .pipe(
          tap((sources) => sources.forEach((_source, place) => this.form.addControl(`news${place}`, preset(false)))),
        ),
    // Number() accepts 1, "1" and true as ticked, while 0, null or a missing value leave the box
    // empty.
    values: (sources: NewsOption[]) =>
      Object.fromEntries(sources.map(({ active }, place) => [`news${place}`, Number(active) === 1])),
    // Goes through the loaded sources, so unticked ones are sent too: with three sources and the
    // second ticked, active is 0, 1, 0.
    save: (ticks, sources = []) =>
      this.#config.saveNewsOptions(
        basedOn(sources, {
          configData: sources.map(({ newsSourceMasterID, newsSourceId }, place) => ({
            active: Number(ticks[`news${place}`]),
            newsSourceMasterId: newsSourceMasterID ?? 0,
            newsSourceId,
          })),
        }),
      ),
    saved: () => this.#notices.show('News Options Saved'),
  });
}
