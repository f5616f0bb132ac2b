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
import { MatMenuModule } from '@angular/material/menu';

import { UploadProgress } from '../../core/notices/upload-progress';
import { previewOf } from '../files/chosen-file';
import { buttonParts } from '../page/button-parts';
import { ProgressComponent } from '../page/progress.component';

/** The input for a chat message with an optional file. On `send`, the parent sends both and then empties them. */
@Component({
  selector: 'app-message-box',
  imports: [buttonParts, MatMenuModule, ProgressComponent],
  templateUrl: './message-box.component.html',
  styleUrl: './message-box.component.scss',
})
export class MessageBoxComponent {
  private readonly box = viewChild.required<ElementRef<HTMLTextAreaElement>>('box');

  readonly text = model('');
  readonly file = model<File>();
  readonly uploading = input(false);
  readonly maxLength = input(10_000);
  /** The number of lines when the field is empty. It grows by up to two lines. */
  readonly rows = input(2);
  /** Whether Enter sends the message. Otherwise it starts a new line, and Ctrl + Enter sends. */
  readonly sendsOnEnter = input(false, { transform: booleanAttribute });
  readonly send = output();
  /** The user has clicked into the text. */
  readonly entered = output();

  protected readonly preview = previewOf(this.file);
  protected readonly progress = inject(UploadProgress);
  protected readonly sendKeys = /Mac|iP/.test(navigator.platform) ? '⌘ Enter' : 'Ctrl + Enter';
  protected readonly canSend = computed(() => Boolean(this.text().trim() || this.file()) && !this.uploading());

  focus(): void {
    this.box().nativeElement.focus();
  }

  /** Empties the field directly too: if the user types and sends within one frame, the binding sees no change. */
  clear(): void {
    this.box().nativeElement.value = '';
    this.text.set('');
    this.file.set(undefined);
  }

  paste(event: ClipboardEvent): void {
    const { files, types } = event.clipboardData!;
    // Text copied from a spreadsheet or word processor also contains a picture of it. Paste only the text.
    const isText = types.includes('text/plain') && types.includes('text/html');
    if (isText || !files.length) return;
    event.preventDefault();
    this.file.set(files[0]);
  }

  /** Takes the file and resets the file input, so that the user can choose the same file again. */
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
    // The button will be disabled and would lose the focus. The next message is typed here.
    this.focus();
    this.send.emit();
  }
}
