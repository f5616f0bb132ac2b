import { booleanAttribute, Component, computed, effect, inject, input, type Signal } from '@angular/core';
import type { FormControl } from '@angular/forms';

import { environment } from '../../../environments/environment';
import { NoticeService } from '../../core/notices/notice.service';
import { captions, controlValue } from '../fields/field';
import { buttonParts } from '../page/button-parts';
import { takeFile } from './chosen-file';
import { injectStoredPicture, type Picture } from './picture';
import { PictureBoxComponent } from './picture-box.component';
import { demandPicture } from './shown-picture';

/**
 * The form field for a record's picture. The control holds the file until the form is saved, and the save uploads it with
 * `injectStoredPicture`. With `autoUpload`, the upload starts at once.
 */
@Component({
  selector: 'app-picture-field',
  imports: [buttonParts, PictureBoxComponent],
  host: { '[class.plain]': 'plain()' },
  templateUrl: './picture-field.component.html',
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: start;
      gap: 0.75rem 1rem;
    }
    :host(.plain) {
      --picture-width: 12rem;
    }
    .beside {
      flex: 1 1 14rem;
      min-width: 0;
      max-width: 32rem;
    }
    .buttons {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;
      overflow-wrap: anywhere;
    }
    details {
      margin-top: 0.5rem;
      color: var(--mat-sys-on-surface-variant);
    }
    summary {
      width: fit-content;
      cursor: pointer;
    }
    p {
      margin: 0.5rem 0 0;
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
  `,
})
export class PictureFieldComponent {
  readonly #notices = inject(NoticeService);
  readonly #stored = injectStoredPicture();
  protected readonly imageEditor = environment.imageEditorURL;

  readonly control = input.required<FormControl>();
  readonly label = input('Add Image');
  readonly autoUpload = input(false, { transform: booleanAttribute });
  /** Shows a small preview without the advice about the picture's proportions. */
  readonly plain = input(false, { transform: booleanAttribute });
  readonly removable = input(false, { transform: booleanAttribute });
  /** Called instead of emptying the control, if a separate request removes the picture. */
  readonly remove = input<() => void>();

  protected readonly picture = controlValue(this.control) as Signal<Picture | null>;
  protected readonly pendingName = computed(() => {
    const picture = this.picture();
    return typeof picture === 'string' ? '' : picture?.file.name;
  });

  constructor() {
    effect(() => captions.set(this.control(), () => 'Image'));
  }

  protected choose(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (!file) return;
    void this.#take(file);
  }

  protected removePicture(): void {
    const remove = this.remove();
    if (remove) remove();
    else this.#set(null);
  }

  /**
   * Sets the control at once, so that a quick save includes the file. If the file isn't a picture, the old value comes back.
   */
  async #take(file: File): Promise<void> {
    const [control, before] = [this.control(), this.control().value as Picture | null];
    const pending = { file, chosenAt: Date.now() };
    this.#set(pending);
    try {
      await demandPicture(file);
    } catch (failure) {
      this.#notices.failed(failure);
      if (control.value === pending) control.setValue(before);
      return;
    }
    // A failed upload is repeated by the save, which also shows the error.
    if (this.autoUpload()) await Promise.resolve(this.#stored(pending)).catch(() => undefined);
  }

  #set(picture: Picture | null): void {
    this.control().markAsDirty();
    this.control().setValue(picture);
  }
}
