/*
 * Asks for confirmation before an information item is deleted. The caller passes the item's id as
 * the dialog's data, and "Yes" sends that data on as the request.
 */
import { Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../../core/notices/notice.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';
import { AdministrationService } from '../administration.service';

/** Deletes an information item. If the request fails, the dialog stays open. */
@Component({
  selector: 'app-confirmation-popup',
  imports: [DialogComponent, MatButton],
  template: `
    <app-dialog heading="Confirmation" size="question" cancel="No">
      <span>Are you sure you want to delete this item?</span>
      <button dialogActions matButton class="warn" (click)="delete()">Yes</button>
    </app-dialog>
  `,
})
export class InfoDeleteConfirmComponent {
  readonly #administration = inject(AdministrationService);
  readonly #notices = inject(NoticeService);
  /**
   * The data is passed to deleteItem unchanged, so its shape must fit that request.
   */
  readonly dialog = injectDialog<{ infoId: number }>();

  protected delete(): void {
    this.#administration.deleteItem(this.dialog.data).subscribe({
      // Closes only after the deletion has succeeded. After a failure, the user sees a notice and
      // can press "Yes" again or leave with "No".
      next: () => this.dialog.close(),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
