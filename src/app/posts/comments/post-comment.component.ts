/*
 * Shows one comment and renders its replies by using the same component again, one level deeper
 * each time. Every level passes down the list of comments above it, extended by its own, and that
 * list decides whether the Reply button appears. Replying opens a dialog and takes nothing back
 * from it, as a sent reply arrives through the comment stream that updates the posts. A
 * translation is requested on demand and is kept only in this component.
 */
import { Component, computed, inject, input, signal } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import { UploadService } from '../../core/requests/upload.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { SecureImageComponent } from '../../shared/files/secure-image.component';
import { asMarkup } from '../../shared/html/typed-text';
import { buttonParts } from '../../shared/page/button-parts';
import { PostHtmlComponent } from '../post-html.component';
import type { PostComment } from '../post.model';
import { hasPicture } from '../thread';

/**
 * The import sits in a function, so the code of the dialog is not loaded until that function is
 * called.
 */
const replyDialog = lazyDialog(() => import('./reply.dialog'));

/** A comment with its replies. */
@Component({
  selector: 'app-post-comment',
  imports: [buttonParts, PostHtmlComponent, SecureImageComponent],
  template: `
    @let said = comment();
    <div class="box" [class.unread]="said.unread">
      @if (showsPicture()) {
        <app-secure-image alt="Attached picture" [fileName]="said.attachment!" />
      }
      <header>
        <b>{{ said.userName || 'Guest' }}</b>
        @if (said.unread) {
          <span class="cdk-visually-hidden">Unread</span>
        }
        @if (takesReplies()) {
          <button matButton type="button" (click)="reply()"><mat-icon svgIcon="reply" />Reply</button>
        }
      </header>
      <app-post-html [html]="asMarkup(said.message)" />
      @if (translated()) {
        <app-post-html class="translated" [html]="asMarkup(translated())" />
      } @else if (said.message && said.languageCode !== login.user.languageCode) {
        <button matButton type="button" (click)="translate()">Translate</button>
      }
      @if (said.attachment && !showsPicture()) {
        <div class="file">
          <span>{{ said.attachment }}</span>
          <button
            matIconButton
            type="button"
            aria-label="Download"
            (click)="upload.downloadSecureFile(said.attachment)"
          >
            <mat-icon svgIcon="attachment" />
          </button>
        </div>
      }
    </div>
    @for (answer of said.replies; track answer.communicationId) {
      <app-post-comment [comment]="answer" [above]="[...above(), said]" />
    }
  `,
  styleUrl: './post-comment.component.scss',
})
export class PostCommentComponent {
  readonly #dialogs = injectDialogs();
  readonly #notices = inject(NoticeService);
  readonly #translation = inject(TranslationService);
  protected readonly login = inject(LoginService);
  protected readonly upload = inject(UploadService);

  readonly comment = input.required<PostComment>();
  /** The comments to which this one belongs, outermost first. */
  readonly above = input<PostComment[]>([]);

  /**
   * A template can reach only members of its class, so the imported function is made one.
   */
  protected readonly asMarkup = asMarkup;
  protected readonly translated = signal('');
  /**
   * Decides between two ways to show an attachment: as an image above the text, or as a file name
   * with a download button below it.
   */
  protected readonly showsPicture = computed(() => hasPicture(this.comment()));
  /** Whether users can reply. Besides comments on the post itself, they can reply only to a guest's reply to a colleague. */
  protected readonly takesReplies = computed(() => {
    // A comment on the post has nothing above it, so top is undefined and the result is true. With
    // one comment above, reply is undefined and the guestMasterId values decide: a guest's reply
    // to a colleague gives true, a colleague's reply gives false. With two or more above, reply is
    // set and the result is false.
    const [top, reply] = this.above();
    return !top || (!reply && Boolean(this.comment().guestMasterId) && !top.guestMasterId);
  });

  protected reply(): void {
    // The id of this comment becomes the parent of the new one. The name is passed only for the
    // subheading of the dialog.
    const { postItemId: postId, communicationId: parentCommentId, userName } = this.comment();
    void this.#dialogs.open(replyDialog, { postId, parentCommentId, userName });
  }

  protected translate(): void {
    // On failure the signal is left as it was, so the Translate button stays and the user can try
    // again.
    const { languageCode: sourceLanguage, message: text } = this.comment();
    this.#translation.translateText({ sourceLanguage, targetLanguage: this.login.user.languageCode, text }).subscribe({
      next: ({ translated }) => this.translated.set(translated),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
