import { Component, inject, input, untracked } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';

import { NoticeService } from '../../core/notices/notice.service';
import { FileSelectUploadComponent } from '../../shared/files/file-select-upload.component';
import { optional } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { selectParts } from '../../shared/forms/select-parts';
import { changes } from '../../shared/forms/sent-values';
import { RichTextComponent } from '../../shared/rich-text/rich-text.component';
import { AccountingButtonComponent } from './accounting-button.component';
import { AdminConfigService } from './admin-config.service';
import type { ConfigOption } from './configuration.model';

/** One option, saved as soon as a change of it is finished. */
@Component({
  selector: 'config-option',
  imports: [
    AccountingButtonComponent,
    FileSelectUploadComponent,
    formParts,
    MatInputModule,
    RichTextComponent,
    selectParts,
  ],
  host: { '[class]': 'option().dataType' },
  templateUrl: './config-option.component.html',
  styleUrl: './config-option.component.scss',
})
export class ConfigOptionComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);

  /** What it held when it was left last. */
  #left: Parameters<typeof this.form.reset>[0];

  /** As it is stored. */
  readonly option = input.required<ConfigOption>();
  readonly form = new FormGroup({ value: optional<unknown>(), iconLabel: optional(), iconPath: optional() });
  readonly editor = new Editor({
    form: this.form,
    shown: this.option,
    load: () => untracked(() => this.#config.newestOption(this.option())),
    captions: () => ({ value: this.option().title, iconLabel: this.option().title, iconPath: this.option().title }),
    save: (values, stored) => this.#config.saveConfigOption({ ...stored!, ...changes(values, stored!) }),
    saved: () => this.#notices.show('Config Option Saved'),
  });

  /** In place of the change event, which a time field sends with every digit. */
  protected commit(box: HTMLInputElement): void {
    if (!box.validity.badInput) {
      this.#left = this.form.getRawValue();
      return void this.editor.leave();
    }
    // Half a time or a mistyped number reads as nothing, and would wipe the option.
    const { title, dataType } = this.option();
    void this.#notices.show(`"${title}" must be ${dataType === 'int' ? 'a whole number' : 'a time of day'}`);
    this.form.reset(this.editor.saving() ? this.#left : this.editor.stored());
  }

  /** A formatted text is too much work to throw away when it can't be saved. */
  protected saveText(): void {
    if (this.editor.changed() && !this.editor.waits()) void this.editor.save();
  }

  /** A removed icon is saved with the option's next change. */
  protected setSelectedFile(reply: { fileName: string } | string | null): void {
    if (!reply || typeof reply === 'string') return;
    this.form.controls.iconPath.setValue(reply.fileName);
    void this.editor.leave();
  }
}
