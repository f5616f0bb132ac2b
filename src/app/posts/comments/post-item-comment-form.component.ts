/*
 * Takes a text, a file or both, and sends them as one comment on a post, or as a reply if a parent
 * id is given. A file is uploaded first, because the comment refers to it by the name that the
 * upload returns. While this runs, a flag blocks a second send, but the fields stay editable.
 * Success clears what was sent, draws a new id and then emits the event; failure keeps the text,
 * the file and the id for the next attempt.
 */
import { Component, inject, input, output, signal } from '@angular/core';
import { finalize, type Observable, of, switchMap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { UploadService, type UploadReply } from '../../core/requests/upload.service';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { TextFieldComponent } from '../../shared/fields/text-field.component';
import { takeFile } from '../../shared/files/chosen-file';
import { isPicture } from '../../shared/files/shown-picture';
import { preset } from '../../shared/forms/controls';
import { buttonParts } from '../../shared/page/button-parts';
import { ProgressComponent } from '../../shared/page/progress.component';
import { ChosenFileComponent } from '../chosen-file.component';
import { FeedService } from '../feed.service';
import { PostsService } from '../posts.service';

/** The form for a comment or a reply. The text is kept until the server has sent the comment back. */
@Component({
  selector: 'app-post-item-comment-form',
  imports: [buttonParts, ChosenFileComponent, ProgressComponent, TextFieldComponent],
  host: { '(click)': 'markAsRead()', '(keydown.control.enter)': 'send()', '(keydown.meta.enter)': 'send()' },
  template: `
    <app-text-field label="Comment" fromLines="2" lines="4" [control]="commentText" />
    <div class="buttons">
      <input #picture hidden type="file" accept="image/*" aria-label="Picture" (change)="choose(picture)" />
      <input #any hidden type="file" aria-label="File" (change)="choose(any)" />
      <button matIconButton type="button" aria-label="Add a picture" (click)="picture.click()">
        <mat-icon svgIcon="add_photo_alternate" />
      </button>
      <button matIconButton type="button" aria-label="Attach a file" (click)="any.click()">
        <mat-icon svgIcon="attach_file" />
      </button>
      <button matIconButton type="button" class="send" aria-label="Send" (click)="send()">
        <mat-icon svgIcon="send" />
      </button>
    </div>
    @if (attachment(); as file) {
      <app-chosen-file [file]="file">
        <button matIconButton type="button" aria-label="Remove the attachment" (click)="attachment.set(undefined)">
          <mat-icon svgIcon="close" />
        </button>
      </app-chosen-file>
    }
    @if (sending()) {
      <app-progress aria-label="Sending" />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      align-items: start;
      justify-content: end;
      gap: 0.25rem;
      margin-top: 0.25rem;
    }
    app-text-field {
      flex: 1 1 14rem;
    }
    .buttons {
      display: flex;
      align-items: center;
      min-height: 2.5rem;
    }
    .send mat-icon {
      color: var(--mat-sys-primary);
    }
    app-chosen-file {
      flex-basis: 100%;
    }
    app-progress {
      position: absolute;
      inset: auto 0 -0.375rem;
    }
  `,
})
export class PostItemCommentFormComponent {
  readonly #feed = inject(FeedService);
  readonly #notices = inject(NoticeService);
  readonly #posts = inject(PostsService);
  readonly #upload = inject(UploadService);
  /**
   * The id of the comment. It is the same for all attempts to send it, so that the server can recognize a repetition
   * (idempotency key).
   */
  #communicationId = newId();

  readonly postId = input.required<number>();
  readonly parentCommentId = input<number>();
  /** Emits when the comment has been sent. */
  readonly sent = output();

  protected readonly commentText = preset('');
  protected readonly attachment = signal<File | undefined>(undefined);
  protected readonly sending = signal(false);

  /**
   * Spaces alone do not count as unsaved text, just as they are not enough to send. The value must
   * be a string even after a reset, because trim is called on it here.
   */
  constructor() {
    keepUnsaved(() => Boolean(this.commentText.value.trim() || this.attachment()));
  }

  /**
   * Both file inputs end up here and share one signal, so a comment has at most one attachment and
   * a later choice replaces the earlier one. If no file is taken from the input, the current
   * attachment stays.
   */
  protected choose(chooser: HTMLInputElement): void {
    this.attachment.set(takeFile(chooser) ?? this.attachment());
  }

  /**
   * Runs on every click inside the form, the buttons included, because the listener is on the host
   * element.
   */
  protected markAsRead(): void {
    this.#posts.markPostCommentsAsRead(this.postId());
  }

  protected send(): void {
    // Text and file are read once, so that the handlers below can compare the fields with what was
    // really sent.
    const [message, file] = [this.commentText.value.trim(), this.attachment()];
    // The keyboard shortcuts and the button both lead here, so this check has to stop repeated
    // sends for all of them.
    if (this.sending() || (!message && !file)) return;
    this.sending.set(true);
    // Put together before the upload starts, so changes made in the form during the upload do not
    // get into this comment.
    const comment = {
      communicationId: this.#communicationId,
      postItemId: this.postId(),
      message,
      parentCommunicationId: this.parentCommentId(),
    };
    // Without a file the stream emits undefined once, so the comment is still sent by the same
    // path. An attempt after a failure uploads the file again.
    const uploading: Observable<UploadReply | undefined> = file ? this.#upload.uploadImage(file, true) : of(undefined);
    uploading
      .pipe(
        switchMap((stored) => {
          const attached = stored && { attachment: stored.fileName, attachmentType: isPicture(file!) ? 'image' : null };
          return this.#feed.sendComment({ ...comment, ...attached });
        }),
        finalize(() => this.sending.set(false)),
      )
      .subscribe({
        // If " Hi " was sent, the message is "Hi" and the unchanged field still matches after
        // trimming, so it is cleared. If the user has meanwhile made it "Hi there", it differs and
        // stays.
        next: () => {
          // Text or a file that was added since belongs to the next comment, so it is kept.
          if (this.commentText.value.trim() === message) this.commentText.reset();
          if (this.attachment() === file) this.attachment.set(undefined);
          // The next comment needs an id of its own, or it would look like a repetition of this
          // one.
          this.#communicationId = newId();
          // Comes after the clearing, so that a dialog closed by this event finds nothing unsaved,
          // unless the user has added something since.
          this.sent.emit();
        },
        error: (failure: unknown) => this.#notices.failed(failure),
      });
  }
}

/**
 * Gives a whole number from 0 to 99,998; a random value of 0.5, for example, becomes 49,999.
 */
const newId = () => Math.floor(Math.random() * 99_999);
