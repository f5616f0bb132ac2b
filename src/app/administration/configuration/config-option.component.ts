import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import { lastValueFrom } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { FileSelectUploadComponent } from '../../shared/files/file-select-upload.component';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { selectParts } from '../../shared/forms/select-parts';
import { checkSeen, SavedMeanwhile } from '../../shared/forms/saved-meanwhile';
import { changes } from '../../shared/forms/sent-values';
import { UnsavedEntryComponent } from '../../shared/forms/unsaved-entry.component';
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
    UnsavedEntryComponent,
  ],
  host: { '[class]': 'option().dataType' },
  templateUrl: './config-option.component.html',
  styleUrl: './config-option.component.scss',
})
export class ConfigOptionComponent implements OnInit {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);
  #saving = Promise.resolve();
  /** The stored option as the user has seen it. */
  #known!: ConfigOption;
  /** What the form held when its last entry was finished, stored or still on its way. */
  #finished: Parameters<typeof this.form.reset>[0];

  /** As it is stored. */
  readonly option = input.required<ConfigOption>();
  readonly form = new FormGroup({ value: optional<unknown>(), iconLabel: optional(), iconPath: optional() });
  /** The entry is still here though it wasn't saved. */
  readonly unsaved = signal(false);

  ngOnInit(): void {
    this.#known = this.option();
    this.#show(this.#known);
  }

  /** In place of the change event, which a time field sends with every digit. */
  commit(box: HTMLInputElement): void {
    // Half a time or a mistyped number reads as nothing, and would wipe the option.
    if (box.validity.badInput) {
      const { title, dataType } = this.option();
      void this.#notices.show(`"${title}" must be ${dataType === 'int' ? 'a whole number' : 'a time of day'}`);
      this.form.reset(this.#finished);
    } else if (this.form.dirty) this.updateConfig();
  }

  /** An entry that could not be saved waits for its button. */
  updateConfig(): void {
    if (!this.unsaved()) this.save();
  }

  /** One save after the other, so that the last change is the one that stays. */
  save(): void {
    const { value, iconLabel, iconPath } = (this.#finished = this.form.getRawValue());
    const icon = this.option().dataType === 'nav' && { iconLabel: iconLabel ?? '', iconPath };
    this.form.markAsPristine();
    this.#saving = this.#saving.then(() => this.#save({ value, ...icon }));
  }

  takeStored(): void {
    this.#show(this.#known);
    this.unsaved.set(false);
  }

  /** A removed icon is saved with the option's next change. */
  setSelectedFile(reply: { fileName: string } | string | null): void {
    if (!reply || typeof reply === 'string') return;
    this.form.controls.iconPath.setValue(reply.fileName);
    this.updateConfig();
  }

  async #save(entered: Partial<ConfigOption>): Promise<void> {
    const { configKey, dataType } = this.#known;
    try {
      const stored = await lastValueFrom(
        this.#config.saveConfigOption(configKey, (before) => this.#ownChange(entered, before)),
        { defaultValue: this.#known },
      );
      // It may hold a colleague's next change already, which nobody sees who types on.
      const typesOn = Object.keys(changes(entered, this.form.getRawValue())).length > 0;
      this.#known = typesOn ? { ...stored, ...entered } : stored;
      if (!typesOn) this.#show(stored);
      this.unsaved.set(false);
      void this.#notices.show('Config Option Saved');
    } catch (failure) {
      this.#notices.failed(failure);
      // A formatted text is too much work to throw away.
      if (failure instanceof SavedMeanwhile || dataType === 'html') this.unsaved.set(true);
      else this.takeStored();
    }
  }

  #show(option: Partial<ConfigOption>): void {
    this.#finished = option;
    this.form.reset(option);
  }

  #ownChange(entered: Partial<ConfigOption>, stored: ConfigOption): Partial<ConfigOption> {
    const seen = this.#known;
    const own = changes(entered, seen);
    this.#known = stored;
    // A colleague may have changed another of its fields.
    if (stored.dataType === 'nav' && this.form.pristine) this.#show({ ...stored, ...own });
    checkSeen(stored.title, own, seen, stored);
    return own;
  }
}
