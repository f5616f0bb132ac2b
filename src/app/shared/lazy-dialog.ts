import type { Injector, Type } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import type { ConfirmDialogData } from './confirm-dialog.component';

/** Opens a dialog from where the kit's code for dialogs isn't loaded yet, and gives its result. */
export async function dialogResult(injector: Injector, component: Type<unknown>, data: unknown): Promise<unknown> {
  const { MatDialog } = await import('@angular/material/dialog');
  return firstValueFrom(injector.get(MatDialog).open(component, { data }).afterClosed());
}

/** Whether the user answers the question with "Yes", or with the button whose value is true. */
export async function confirmed(injector: Injector, question: ConfirmDialogData): Promise<boolean> {
  const { ConfirmDialogComponent } = await import('./confirm-dialog.component');
  return (await dialogResult(injector, ConfirmDialogComponent, question)) === true;
}
