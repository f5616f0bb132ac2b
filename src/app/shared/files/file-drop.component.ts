import { booleanAttribute, Component, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** What rounds to the limit is too much. */
export const isTooLarge = (file: File, megabytes = 20): boolean => file.size >= (megabytes - 0.5) * 1024 * 1024;

export const sizeRefusal = (file: File, megabytes = 20): string =>
  isTooLarge(file, megabytes) ? `${file.name} is too large. A file must be under ${megabytes}MB.` : '';

/** A box that one file is dropped on, or chosen from. A file that is too large is refused there. */
@Component({
  selector: 'app-file-drop',
  imports: [MatIcon],
  host: {
    '[class.over]': 'isOver()',
    '(dragover)': '$event.preventDefault(); isOver.set(true)',
    '(dragleave)': 'isOver.set(false)',
    '(drop)': '$event.preventDefault(); take($event.dataTransfer?.files)',
  },
  template: `
    <input
      #chooser
      hidden
      type="file"
      [accept]="accept()"
      [multiple]="multiple()"
      [attr.aria-label]="label()"
      (change)="take(chooser.files); chooser.value = ''"
    />
    <button type="button" (click)="chooser.click()"><mat-icon svgIcon="upload_file" />{{ label() }}</button>
    @if (refused()) {
      <p role="alert">{{ refused() }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 0.5rem;
      width: 100%;
      padding: 0.875rem;
      border: 1px dashed var(--mat-sys-outline);
      border-radius: 0.5rem;
      color: var(--mat-sys-on-surface-variant);
      background: none;
      font: inherit;
      cursor: pointer;
    }
    button:hover,
    :host(.over) button {
      border-color: var(--mat-sys-primary);
      background: var(--mat-sys-surface-container-low);
    }
    p {
      margin: 0.25rem 0 0;
      color: var(--mat-sys-error);
      overflow-wrap: anywhere;
    }
  `,
})
export class FileDropComponent {
  readonly label = input('Drop files here');
  /** The endings that the chooser offers; a dropped file may have any. */
  readonly accept = input('');
  /** Takes several and hands over each, whatever its size: the host lists them, and refuses what `isTooLarge`. */
  readonly multiple = input(false, { transform: booleanAttribute });
  /** With this text it refuses several files that are dropped at once; without one it takes the first. */
  readonly ifSeveral = input('');
  readonly megabytes = input(20);
  readonly added = output<File>();

  protected readonly isOver = signal(false);
  protected readonly refused = signal('');

  protected take(files: FileList | null | undefined): void {
    this.isOver.set(false);
    if (this.multiple()) return Array.from(files ?? []).forEach((one) => this.added.emit(one));
    const file = files?.[0];
    if (!file) return;
    if (files.length > 1 && this.ifSeveral()) return this.refused.set(this.ifSeveral());
    this.refused.set(sizeRefusal(file, this.megabytes()));
    if (!this.refused()) this.added.emit(file);
  }
}
