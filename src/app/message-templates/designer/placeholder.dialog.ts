/*
 * Shows the placeholder picker in a small dialog that takes no data and has a string as its
 * result. The dialog of the e-mail designer opens it whenever the designer asks for a placeholder.
 */
import { Component } from '@angular/core';

import { PlaceholderInsertComponent } from '../../placeholders/placeholder-insert.component';
import { injectDialog } from '../../shared/dialogs/dialog';
import { DialogComponent } from '../../shared/dialogs/dialog.component';

/** A dialog to choose a placeholder, which it returns. */
@Component({
  selector: 'app-placeholder-dialog',
  imports: [DialogComponent, PlaceholderInsertComponent],
  template: `<app-dialog heading="Placeholder" size="small"><app-placeholder-insert /></app-dialog>`,
})
export class PlaceholderDialogComponent {
  readonly dialog = injectDialog<void, string>();
}
