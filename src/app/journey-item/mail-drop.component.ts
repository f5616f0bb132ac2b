import { Component, input, output, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { FileDropComponent } from '../shared/files/file-drop.component';

/** Imports an e-mail file as soon as it is dropped. The button repeats the import if it has failed. */
@Component({
  selector: 'app-mail-drop',
  imports: [FileDropComponent, MatButton],
  template: `
    <app-file-drop label="Drop email here" [megabytes]="megabytes()" (added)="take($event)" />
    <button matButton="tonal" type="button" [disabled]="!file()" (click)="dropped.emit(file()!)">Add Email</button>
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.5rem;
    }
    button {
      justify-self: end;
    }
  `,
})
export class MailDropComponent {
  readonly megabytes = input(20);
  readonly dropped = output<File>();

  protected readonly file = signal<File | undefined>(undefined);

  protected take(file: File): void {
    this.file.set(file);
    this.dropped.emit(file);
  }
}
