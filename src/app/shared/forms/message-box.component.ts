import {
  booleanAttribute,
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';

import { UploadProgress } from '../../core/notices/upload-progress';
import { previewOf } from '../files/chosen-file';
import { ProgressComponent } from '../page/progress.component';

/** Where a chat message is written, with one file. Its host sends the two and empties them. */
@Component({
  selector: 'app-message-box',
  imports: [MatIcon, MatIconButton, MatMenuModule, ProgressComponent],
  templateUrl: './message-box.component.html',
  styleUrl: './message-box.component.scss',
})
export class MessageBoxComponent {
  private readonly box = viewChild.required<ElementRef<HTMLTextAreaElement>>('box');

  readonly text = model('');
  readonly file = model<File>();
  readonly uploading = input(false);
  readonly maxLength = input(10_000);
  /** While it is empty; it grows by two more. */
  readonly rows = input(2);
  /** Otherwise Enter adds a line. */
  readonly sendsOnEnter = input(false, { transform: booleanAttribute });
  readonly send = output();
  /** A click into the text. */
  readonly entered = output();

  protected readonly preview = previewOf(this.file);
  protected readonly progress = inject(UploadProgress);
  protected readonly sendKeys = /Mac|iP/.test(navigator.platform) ? '⌘ Enter' : 'Ctrl + Enter';
  protected readonly canSend = computed(() => Boolean(this.text().trim() || this.file()) && !this.uploading());

  focus(): void {
    this.box().nativeElement.focus();
  }

  /** Typed and sent within one frame, the bindings would see no change. */
  clear(): void {
    this.box().nativeElement.value = '';
    this.text.set('');
    this.file.set(undefined);
  }

  paste(event: ClipboardEvent): void {
    const { files, types } = event.clipboardData!;
    // Cells and paragraphs bring a picture of themselves along with their text.
    const isText = types.includes('text/plain') && types.includes('text/html');
    if (isText || !files.length) return;
    event.preventDefault();
    this.file.set(files[0]);
  }

  /** Takes the file and empties the chooser, so that the same one can be chosen again. */
  protected chooseFrom(chooser: HTMLInputElement): void {
    if (chooser.files?.length) this.file.set(chooser.files[0]);
    chooser.value = '';
  }

  protected enter(event: Event): void {
    if (this.sendsOnEnter()) this.submit(event);
  }

  protected submit(event: Event): void {
    event.preventDefault();
    if (!this.canSend()) return;
    // The button is about to be disabled, and the next message is typed here.
    this.focus();
    this.send.emit();
  }
}
