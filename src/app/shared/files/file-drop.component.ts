import { booleanAttribute, Component, input, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

/** The limit holds for the rounded size: with 20 MB, a file of 19.5 MB is too large. */
export const isTooLarge = (file: File, megabytes = 20): boolean => file.size >= (megabytes - 0.5) * 1024 * 1024;

export const sizeRefusal = (file: File, megabytes = 20): string =>
  isTooLarge(file, megabytes) ? `${file.name} is too large. A file must be under ${megabytes}MB.` : '';

/** A box for dropping or choosing a file. It refuses files that are too large. */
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
  /** The file types that the file dialog offers. Dropped files aren't limited by it. */
  readonly accept = input('');
  /** Accepts several files and emits each of them. Their size isn't checked: the host does that with `isTooLarge`. */
  readonly multiple = input(false, { transform: booleanAttribute });
  /** The error text if several files are dropped on a box for one. Without a text, the first file is taken. */
  readonly ifSeveral = input('');
  readonly megabytes = input(20);
  readonly added = output<File>();

  protected readonly isOver = signal(false);
  protected readonly refused = signal('');

  protected take(files: FileList | null | undefined): void {
    this.isOver.set(false);
    if (this.multiple()) return Array.from(files ?? []).forEach((added) => this.added.emit(added));
    const file = files?.[0];
    if (!file) return;
    if (files.length > 1 && this.ifSeveral()) return this.refused.set(this.ifSeveral());
    this.refused.set(sizeRefusal(file, this.megabytes()));
    if (!this.refused()) this.added.emit(file);
  }
}
