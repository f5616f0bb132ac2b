import {
  booleanAttribute,
  ChangeDetectorRef,
  Component,
  computed,
  DestroyRef,
  forwardRef,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type ControlValueAccessor,
  NG_VALIDATORS,
  NG_VALUE_ACCESSOR,
  type ValidationErrors,
  type Validator,
} from '@angular/forms';
import { MatIconAnchor } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { finalize, from, type Subscription, switchMap } from 'rxjs';

import { environment } from '../../../environments/environment';
import { failureText, isWithoutAnswer } from '../../core/notices/failure-text';
import { isPictureName, type UploadReply, UploadService } from '../../core/requests/upload.service';
import { SyncMarkComponent } from '../fields/sync-mark.component';
import { buttonParts } from '../page/button-parts';
import { previewOf, takeFile } from './chosen-file';
import { demandPicture } from './shown-picture';
import { isWaiting, WaitingFiles, waitingName } from './waiting-files';

/** The label (custom field) whose value this field holds. */
export interface FileLabel {
  tagId?: number | string;
  tagName?: string;
  importantField?: unknown;
  readonly?: unknown;
  syncstatus?: number | null;
}

/**
 * Lets the user choose a file and usually uploads it at once. Until the upload has succeeded or the file is removed, the
 * control is invalid, so that the form can't be saved without the file.
 *
 * With `fieldType` "full", it is a form field. Its value is the address of the uploaded file, or with `fileNameOnly` the stored
 * name. Otherwise, it is a pair of buttons. With `autoUpload`, their value is the stored name.
 */
@Component({
  selector: 'app-file-select-upload',
  imports: [buttonParts, MatFormFieldModule, MatIconAnchor, MatInput, SyncMarkComponent],
  templateUrl: './file-select-upload.component.html',
  styleUrl: './file-select-upload.component.scss',
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => FileSelectUploadComponent), multi: true },
    { provide: NG_VALIDATORS, useExisting: forwardRef(() => FileSelectUploadComponent), multi: true },
  ],
})
export class FileSelectUploadComponent<L extends FileLabel = FileLabel> implements ControlValueAccessor, Validator {
  readonly #changes = inject(ChangeDetectorRef);
  readonly #upload = inject(UploadService);
  readonly #waitingFiles = inject(WaitingFiles);

  readonly fieldType = input('');
  readonly autoUpload = input(false, { transform: booleanAttribute });
  readonly uploadType = input('image');
  readonly secureUpload = input(false, { transform: booleanAttribute });
  /** Refuses files that aren't pictures, and damaged pictures. */
  readonly onlyPictures = input(false, { transform: booleanAttribute });
  /** Without a text there is no button: the host calls `choose` with the file. */
  readonly buttonText = input('Add File');
  readonly iconButtons = input(false, { transform: booleanAttribute });
  readonly showPreview = input(false, { transform: booleanAttribute });
  /** With `fieldType` "full": whether a picture is shown above the field. */
  readonly showsPicture = input(true);
  readonly hideFilename = input(false, { transform: booleanAttribute });
  readonly tag = input<L>();
  readonly fileNameOnly = input(false, { transform: booleanAttribute });
  /**
   * For a form whose input is stored on the device. Until the file is uploaded, the value is a key of `WaitingFiles`, and the
   * form is valid. Before the form sends anything, it must upload the files that still wait.
   */
  readonly waitsOnDevice = input(false, { transform: booleanAttribute });

  /** Emits null when the user removes the file. */
  readonly fileSelected = output<File | null>();
  /** Emits the server's reply (with `fieldType` "full", the new value), or null when the user removes the file. */
  readonly uploaded = output<UploadReply | string | null>();
  readonly imageClicked = output<string>();
  readonly syncRefresh = output<L>();

  readonly isFull = computed(() => this.fieldType() === 'full');
  readonly isReadonly = computed(() => Number(this.tag()?.readonly) === 1);
  readonly value = signal<string | null>(null);
  readonly changedByUser = signal(false);
  /** The name of the chosen file, or else the value from the form. */
  readonly fileName = signal('');
  protected readonly isSet = computed(() => Boolean(this.value() || this.fileName()));
  readonly #chosen = signal<File | undefined>(undefined);
  protected readonly chosenPicture = previewOf(this.#chosen);
  readonly preview = computed(() => this.chosenPicture() || addressOf(this.value()));
  readonly address = computed(() => addressOf(this.value()));
  readonly isPicture = computed(() => isPictureName((this.value() ?? '').toLowerCase()));

  /** A file is chosen but not uploaded yet, so `value` doesn't refer to it. */
  readonly waits = signal(false);
  readonly uploading = signal(false);
  readonly #failure = signal<unknown>(undefined);
  protected readonly isLost = computed(() => isWithoutAnswer(this.#failure()));
  protected readonly trouble = computed(() => {
    if (this.#failure() === undefined) return '';
    return this.isLost() ? 'Not uploaded yet' : `Not uploaded: ${failureText(this.#failure())}`;
  });
  #request: Subscription | undefined;

  #report: (value: string | null) => void = () => undefined;
  touched: () => void = () => undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.#request?.unsubscribe());
    this.#upload.reachable
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.isLost() && !this.uploading() && this.send());
  }

  chooseFrom(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (file) this.choose(file);
  }

  choose(file: File): void {
    this.fileSelected.emit(file);
    this.#show(this.waitsOnDevice() ? this.#waitingFiles.keep(file) : this.value());
    this.fileName.set(file.name);
    this.#chosen.set(file);
    if (!this.isFull() && !this.autoUpload()) return;
    if (!['image', 'file'].includes(this.#type)) return console.warn('file-select-upload: uploadType is invalid');
    this.waits.set(!this.waitsOnDevice());
    this.#report(this.value());
    if (this.waitsOnDevice()) this.uploaded.emit(this.value());
    this.send();
  }

  /** If the chosen file isn't uploaded yet, removing it brings back the previous value. */
  remove(): void {
    const left = this.waits() ? this.value() : null;
    this.#show(left);
    this.#set(left);
    this.fileSelected.emit(null);
    if (!left) this.uploaded.emit(null);
  }

  writeValue(value: string | null | undefined): void {
    this.changedByUser.set(false);
    if (isWaiting(value) && value === this.value()) return;
    this.#show(value || null);
    if (isWaiting(value)) void this.#takeUp(value);
  }

  /** The form can't be saved while a chosen file isn't uploaded. */
  validate(): ValidationErrors | null {
    return this.waits() ? { waiting: 'Not uploaded yet' } : null;
  }

  registerOnChange(report: (value: string | null) => void): void {
    this.#report = report;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  /** Uploads the chosen file. It is called again when the connection is back. */
  send(): void {
    const [file, value] = [this.#chosen()!, this.value()];
    const upload = () => {
      if (isWaiting(value)) return this.#waitingFiles.upload(value);
      return this.#type === 'image'
        ? this.#upload.uploadImage(file, this.secureUpload())
        : this.#upload.uploadFile(file);
    };
    const reply = this.onlyPictures() ? from(demandPicture(file)).pipe(switchMap(upload)) : upload();
    this.#request?.unsubscribe();
    this.uploading.set(true);
    this.#request = reply.pipe(finalize(() => this.uploading.set(false))).subscribe({
      next: (stored) => this.#keep(stored),
      error: (failure: unknown) => {
        this.#failure.set(failure);
        this.#set(this.value());
      },
    });
  }

  get #type(): string {
    return this.isFull() ? 'image' : this.uploadType();
  }

  async #takeUp(value: string): Promise<void> {
    const file = await this.#waitingFiles.find(value);
    if (this.value() !== value) return;
    this.#chosen.set(file);
    this.send();
  }

  #keep(stored: UploadReply): void {
    const value =
      this.isFull() && !this.fileNameOnly() ? environment.fileStorageUrl + stored.fileName : stored.fileName;
    const [file, name] = [this.#chosen(), this.fileName()];
    this.#show(value);
    // The buttons keep showing the name that the user's file has, not the stored name.
    if (!this.isFull()) {
      this.fileName.set(name);
      this.#chosen.set(file);
    }
    this.#set(value);
    this.uploaded.emit(this.isFull() ? value : stored);
  }

  #set(value: string | null): void {
    this.changedByUser.set(true);
    this.#report(value);
    this.touched();
    // An upload ends outside of any event of the host's template, so change detection has to be requested.
    this.#changes.markForCheck();
  }

  #show(value: string | null): void {
    const before = this.value();
    if (isWaiting(before)) this.#waitingFiles.forget(before);
    this.#request?.unsubscribe();
    this.waits.set(false);
    this.#failure.set(undefined);
    this.value.set(value);
    this.fileName.set(isWaiting(value) ? waitingName(value) : (value ?? ''));
    this.#chosen.set(undefined);
  }
}

/** The address for a stored name. Complete addresses are used only if they begin with http or https. */
function addressOf(value: string | null): string {
  if (!value || /^https?:/i.test(value)) return value ?? '';
  return /^[a-z][a-z0-9+.-]*:/i.test(value) ? '' : environment.fileStorageUrl + value;
}
