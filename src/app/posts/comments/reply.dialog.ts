/*
 * Wraps the comment form in a dialog and hands it the post and the parent comment from the
 * dialog's data. The form does the sending; its event closes the dialog, so after a failure the
 * dialog stays open with the text.
 */
import { Component } from '@angular/core';

import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { PostItemCommentFormComponent } from './post-item-comment-form.component';

/** A dialog to reply to a comment. */
@Component({
  selector: 'app-post-reply',
  imports: [DialogComponent, PostItemCommentFormComponent],
  template: `
    <app-dialog heading="Reply" [subheading]="dialog.data.userName">
      <app-post-item-comment-form
        [postId]="dialog.data.postId"
        [parentCommentId]="dialog.data.parentCommentId"
        (sent)="dialog.close()"
      />
    </app-dialog>
  `,
})
export class ReplyDialogComponent {
  readonly dialog = injectDialog<{ postId: number; parentCommentId: number; userName: string }>();
}
