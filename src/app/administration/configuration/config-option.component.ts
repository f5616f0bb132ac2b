import { Component, inject, input, untracked } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';

import { NoticeService } from '../../core/notices/notice.service';
import { selectParts } from '../../shared/fields/select-parts';
import { optional } from '../../shared/forms/controls';
import { FieldEditor } from '../../shared/forms/field-editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { AccountingButtonComponent } from './accounting-button.component';
import { AdminConfigService } from './admin-config.service';
import type { ConfigOption } from './configuration.model';

/** The form for one configuration option. A change is saved as soon as the user leaves the field. */
@Component({
  selector: 'config-option',
  imports: [AccountingButtonComponent, formParts, MatInputModule, selectParts],
  host: { '[class]': 'option().dataType' },
  templateUrl: './config-option.component.html',
  styleUrl: './config-option.component.scss',
})
export class ConfigOptionComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);

  /** The option as it is stored. */
  readonly option = input.required<ConfigOption>();
  readonly form = new FormGroup({ value: optional<unknown>(), iconLabel: optional(), iconPath: optional() });
  readonly editor = new FieldEditor({
    form: this.form,
    shown: this.option,
    load: () => untracked(() => this.#config.newestOption(this.option())),
    captions: () => ({ value: this.option().title, iconLabel: this.option().title, iconPath: this.option().title }),
    save: (values, stored) => this.#config.saveConfigOption({ ...stored!, ...changes(values, stored!) }),
    saved: () => this.#notices.show('Config Option Saved'),
  });

  /** Uses `save`, not `leave`: after a failed request, `leave` would discard a text that may have taken long to write. */
  protected saveText(): void {
    if (this.editor.changed() && !this.editor.waits()) void this.editor.save();
  }

  /** The removal of an icon is saved together with the option's next change. */
  protected setSelectedFile(reply: { fileName: string } | string | null): void {
    if (!reply || typeof reply === 'string') return;
    this.form.controls.iconPath.setValue(reply.fileName);
    void this.editor.leave();
  }
}
