import { Component, computed, inject, input, type OnInit, signal } from '@angular/core';
import { MatInputModule } from '@angular/material/input';
import { Capacitor } from '@capacitor/core';
import { firstValueFrom } from 'rxjs';

import { environment } from '../../../environments/environment';
import { failureText } from '../../core/notices/failure-text';
import { type UploadReply, UploadService } from '../../core/requests/upload.service';
import { forget, keyOfInput, readStored, store } from '../../core/stored-input/preferences';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { previewOf, takeFile } from '../../shared/files/chosen-file';
import { isPicture } from '../../shared/files/shown-picture';
import { MarkupDirective } from '../../shared/html/markup.directive';
import { buttonParts } from '../../shared/page/button-parts';
import { OpenTaskService, type TaskCommentRequest } from '../open-task.service';
import { isClosed, type Task, userIdsOf } from '../task.model';

type Attached = Pick<TaskCommentRequest, 'attachment' | 'fileName' | 'attachmentType'>;

/** The comments of a task and the field for a new one. The text is stored on the device until the server has it. */
@Component({
  selector: 'task-comments',
  imports: [buttonParts, MarkupDirective, MatInputModule, ShownDatePipe],
  templateUrl: './task-comments.component.html',
  styleUrl: './task-comments.component.scss',
})
export class TaskCommentsComponent implements OnInit {
  readonly #upload = inject(UploadService);
  protected readonly open = inject(OpenTaskService);

  readonly task = input.required<Task>();

  protected readonly isClosed = isClosed;
  protected readonly files = environment.attachmentUrl;
  protected readonly hasCamera = Capacitor.getPlatform() === 'android';
  protected readonly comment = signal('');
  protected readonly attachment = signal<File | undefined>(undefined);
  protected readonly previewImg = previewOf(this.attachment);
  protected readonly sending = signal(false);
  protected readonly failure = signal('');
  protected readonly isEmpty = computed(() => !this.comment().trim() && !this.attachment());

  constructor() {
    keepUnsaved(() => Boolean(this.attachment()));
  }

  ngOnInit(): void {
    void readStored<string>(this.#key).then((kept = '') => this.comment.update((typed) => typed || kept));
  }

  protected write(text: string): void {
    this.comment.set(text);
    void (text ? store(this.#key, text) : forget(this.#key));
  }

  protected choose(chooser?: HTMLInputElement): void {
    const file = chooser && takeFile(chooser);
    this.attachment.set(file);
  }

  protected async submit(): Promise<void> {
    if (this.isEmpty() || this.sending()) return;
    const [task, comment, file] = [this.task(), this.comment(), this.attachment()];
    const { maintenanceId } = task;
    this.sending.set(true);
    this.failure.set('');
    try {
      const stored = file && attached(file, await firstValueFrom(this.#upload.uploadFile(file)));
      const request = { taskId: maintenanceId, maintenanceId, comment, ...userIdsOf(task), ...stored };
      await firstValueFrom(this.open.addComment(request));
      this.write('');
      this.choose();
    } catch (failure) {
      this.failure.set(failureText(failure));
    } finally {
      this.sending.set(false);
    }
  }

  get #key(): string {
    return keyOfInput(`taskComment ${this.task().maintenanceId}`);
  }
}

/**
 * The attachment of an uploaded file. Some servers return only the stored name, so the other details are taken from the file.
 */
function attached(file: File, reply: UploadReply & Attached): Attached {
  const { attachment, fileName, attachmentType = isPicture(file) ? 'image' : 'file' } = reply;
  return attachment
    ? { attachment, fileName, attachmentType }
    : { attachment: fileName, fileName: file.name, attachmentType };
}
