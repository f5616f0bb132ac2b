import { ChangeDetectionStrategy, Component, effect, input, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

export const isPicture = (file: File): boolean => file.type.includes('image');

/** Takes the file out of a file input, which then takes the same one again. */
export function takeFile(chooser: HTMLInputElement): File | undefined {
  const file = chooser.files?.[0];
  chooser.value = '';
  return file;
}

/** A file from the user's device, by its name and, where it is one, as a picture. Its content stands after the name. */
@Component({
  selector: 'app-chosen-file',
  imports: [MatIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (preview()) {
      <img alt="" [src]="preview()" />
    }
    <mat-icon svgIcon="attachment" />
    <b>{{ file().name }}</b>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 0.5rem;
    }
    img {
      width: 5rem;
      height: 3.75rem;
      border-radius: 0.375rem;
      object-fit: cover;
    }
    mat-icon {
      flex: none;
    }
    b {
      min-width: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class ChosenFileComponent {
  readonly file = input.required<File>();
  protected readonly preview = signal('');

  constructor() {
    effect((onCleanup) => {
      const address = isPicture(this.file()) ? URL.createObjectURL(this.file()) : '';
      this.preview.set(address);
      onCleanup(() => URL.revokeObjectURL(address));
    });
  }
}
