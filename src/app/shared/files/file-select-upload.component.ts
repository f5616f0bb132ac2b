import {
  booleanAttribute,
  ChangeDetectorRef,
  Component,
  computed,
  forwardRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { MatButton, MatIconAnchor, MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { MatTooltip } from '@angular/material/tooltip';

import { environment } from '../../../environments/environment';
import { NoticeService } from '../../core/notices/notice.service';
import { isPictureName, type UploadReply, UploadService } from '../../core/upload.service';
import { SyncMarkComponent } from '../forms/sync-mark.component';
import { previewOf, takeFile } from './chosen-file';
import { demandPicture } from './shown-picture';

/** What the full field shows of the label whose value it holds. */
export interface FileLabel {
  tagId?: number | string;
  tagName?: string;
  importantField?: unknown;
  readonly?: unknown;
  syncstatus?: number | null;
}

/**
 * Chooses a file and, as a rule, uploads it at once.
 * In full (`fieldType` "full") it is a form field whose value is the uploaded file's address, or with `fileNameOnly` its stored name;
 * otherwise a pair of buttons, whose value with `autoUpload` is the stored name.
 */
@Component({
  selector: 'app-file-select-upload',
  imports: [
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatIconAnchor,
    MatIconButton,
    MatInput,
    MatTooltip,
    SyncMarkComponent,
  ],
  templateUrl: './file-select-upload.component.html',
  styleUrl: './file-select-upload.component.scss',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => FileSelectUploadComponent), multi: true }],
})
export class FileSelectUploadComponent<L extends FileLabel = FileLabel> implements ControlValueAccessor {
  readonly #changes = inject(ChangeDetectorRef);
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  readonly fieldType = input('');
  readonly autoUpload = input(false, { transform: booleanAttribute });
  readonly uploadType = input('image');
  readonly secureUpload = input(false, { transform: booleanAttribute });
  /** Takes nothing that would be a broken picture. */
  readonly onlyPictures = input(false, { transform: booleanAttribute });
  readonly buttonText = input('Add File');
  readonly iconButtons = input(false, { transform: booleanAttribute });
  readonly showPreview = input(false, { transform: booleanAttribute });
  /** In full: a file that is a picture is shown above the field. */
  readonly showsPicture = input(true);
  readonly hideFilename = input(false, { transform: booleanAttribute });
  readonly tag = input<L>();
  readonly fileNameOnly = input(false, { transform: booleanAttribute });

  /** Nothing after a removal. */
  readonly fileSelected = output<File | null>();
  /** The server's reply, or in full the new value; nothing after a removal. */
  readonly uploaded = output<UploadReply | string | null>();
  readonly imageClicked = output<string>();
  readonly syncRefresh = output<L>();

  readonly isFull = computed(() => this.fieldType() === 'full');
  readonly isReadonly = computed(() => Number(this.tag()?.readonly) === 1);
  readonly value = signal<string | null>(null);
  readonly changedByUser = signal(false);
  /** The chosen file's name, or the value that the form has written. */
  readonly fileName = signal('');
  protected readonly isSet = computed(() => Boolean(this.value() || this.fileName()));
  readonly #chosen = signal<File | undefined>(undefined);
  readonly #chosenPicture = previewOf(this.#chosen);
  readonly preview = computed(() => this.#chosenPicture() || addressOf(this.value()));
  readonly address = computed(() => addressOf(this.value()));
  readonly isPicture = computed(() => isPictureName((this.value() ?? '').toLowerCase()));

  #report: (value: string | null) => void = () => undefined;
  touched: () => void = () => undefined;

  chooseFrom(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (!file) return;
    if (!this.onlyPictures()) return this.#choose(file);
    demandPicture(file).then(
      () => this.#choose(file),
      (failure: unknown) => this.#notices.failed(failure),
    );
  }

  remove(): void {
    this.#show(null);
    this.fileSelected.emit(null);
    this.uploaded.emit(null);
    this.#set(null);
  }

  writeValue(value: string | null | undefined): void {
    this.changedByUser.set(false);
    this.#show(value || null);
  }

  registerOnChange(report: (value: string | null) => void): void {
    this.#report = report;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  #choose(file: File): void {
    this.fileSelected.emit(file);
    if (!this.isFull()) {
      this.fileName.set(file.name);
      this.#chosen.set(file);
      if (!this.autoUpload()) return;
    }
    const type = this.isFull() ? 'image' : this.uploadType();
    if (type !== 'image' && type !== 'file') {
      console.warn('file-select-upload: uploadType is invalid');
      return;
    }
    const before = this.value();
    const reply =
      type === 'image' ? this.#upload.uploadImage(file, this.secureUpload()) : this.#upload.uploadFile(file);
    reply.subscribe({
      next: (stored) => this.#keep(stored),
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        this.#show(before);
      },
    });
  }

  #keep(stored: UploadReply): void {
    if (!this.isFull()) {
      this.value.set(stored.fileName);
      this.uploaded.emit(stored);
      this.#set(stored.fileName);
      return;
    }
    const value = this.fileNameOnly() ? stored.fileName : environment.fileStorageUrl + stored.fileName;
    this.#show(value);
    this.#set(value);
    this.uploaded.emit(value);
  }

  #set(value: string | null): void {
    this.changedByUser.set(true);
    this.#report(value);
    this.touched();
    // The host's form hears of an upload long after the click.
    this.#changes.markForCheck();
  }

  #show(value: string | null): void {
    this.value.set(value);
    this.fileName.set(value ?? '');
    this.#chosen.set(undefined);
  }
}

/** A stored name lies in the file store; of whole addresses only those of the web are followed. */
function addressOf(value: string | null): string {
  if (!value || /^https?:/i.test(value)) return value ?? '';
  return /^[a-z][a-z0-9+.-]*:/i.test(value) ? '' : environment.fileStorageUrl + value;
}
