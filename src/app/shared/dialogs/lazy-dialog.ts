import type { Injector, Type } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import type { ConfirmDialogData } from './confirm-dialog.component';

const loadDialogs = () => import('@angular/material/dialog');

/** Opens a dialog from where the kit's code for dialogs isn't loaded yet, and gives its result. */
export async function dialogResult(injector: Injector, component: Type<unknown>, data: unknown): Promise<unknown> {
  const { MatDialog } = await loadDialogs();
  return firstValueFrom(injector.get(MatDialog).open(component, { data }).afterClosed());
}

/** For a question that has to be there even when the server isn't. */
export async function loadQuestion() {
  const [{ ConfirmDialogComponent }] = await Promise.all([import('./confirm-dialog.component'), loadDialogs()]);
  return ConfirmDialogComponent;
}

/** Whether the user answers the question with "Yes", or with the button whose value is true. */
export async function confirmed(injector: Injector, question: ConfirmDialogData): Promise<boolean> {
  return (await dialogResult(injector, await loadQuestion(), question)) === true;
}
