/*
 * Uploads a chosen file and stores the name that the server returns in a form control owned by the
 * parent. Two hidden file inputs, one for any file and one for images, are opened by visible
 * buttons and lead to the same method. The file object itself is kept just for display, next to
 * the control's value.
 */
import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { finalize } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { UploadService } from '../../core/requests/upload.service';
import { takeFile } from '../../shared/files/chosen-file';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';
import { ChosenFileComponent } from '../chosen-file.component';
import { injectSurveyTexts } from './survey-texts';

/** The field for a file in an answer. It is uploaded at once as a secure file, and shown when the upload has succeeded. */
@Component({
  selector: 'app-survey-file',
  imports: [buttonParts, ChosenFileComponent, ProgressComponent],
  template: `
    <ng-content />
    <div>
      <input #any hidden type="file" aria-label="File" (change)="upload(any)" />
      <input #photo hidden type="file" accept="image/*" aria-label="Photo" (change)="upload(photo)" />
      <button matButton="tonal" type="button" (click)="any.click()">{{ texts().attach_file }}</button>
      <button matButton="tonal" type="button" (click)="photo.click()"><mat-icon svgIcon="photo_camera" />Photo</button>
      @if (attached()) {
        <button matButton type="button" class="warn" (click)="keep()">{{ texts().attach_remove }}</button>
      }
    </div>
    @if (uploading()) {
      <app-progress aria-label="Uploading" />
    }
    @if (attached(); as file) {
      <app-chosen-file [file]="file" />
    }
  `,
  styles: ':host { display: grid; gap: 0.5rem; } div { display: flex; flex-wrap: wrap; gap: 0.5rem; }',
})
export class SurveyFileComponent {
  readonly #notices = inject(NoticeService);
  readonly #upload = inject(UploadService);

  /** The control with the file's name on the server. */
  readonly control = input.required<FormControl<string | null>>();

  protected readonly texts = injectSurveyTexts();
  /**
   * Becomes undefined when another control is passed in, so that a file attached for one answer
   * isn't shown for the next.
   */
  protected readonly attached = linkedSignal<unknown, File | undefined>({
    source: this.control,
    computation: () => undefined,
  });
  protected readonly uploading = signal(false);

  protected upload(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (!file) return;
    const control = this.control();
    this.uploading.set(true);
    // Makes the form invalid during the upload. Otherwise the survey could be sent without the file.
    control.setErrors({ uploading: true });
    // Runs after success and after failure. Validating again replaces the error set by hand, which
    // would otherwise keep the form invalid after a failed upload.
    const ended = () => {
      this.uploading.set(false);
      control.updateValueAndValidity();
    };
    this.#upload
      .uploadImage(file, true)
      .pipe(finalize(ended))
      .subscribe({
        // A failed upload doesn't get here, so an earlier file and its name remain.
        next: ({ fileName }) => this.keep(file, fileName),
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }

  /**
   * Sets the displayed file and the stored name together, so that they match. Without arguments,
   * as the remove button calls it, both are cleared.
   */
  protected keep(file?: File, fileName: string | null = null): void {
    this.attached.set(file);
    this.control().setValue(fileName);
  }
}
