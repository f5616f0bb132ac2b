/*
 * Waits for the injector from `formInjector`, then opens the account menu below the button; the
 * callback can use `close` only after `openBelow` has returned.
 */
import { type Injector, outputBinding } from '@angular/core';

import { formInjector } from '../../shared/forms/form-injector';
import { openBelow } from '../../shared/dialogs/open-below';
import { UserMenuComponent } from './user-menu.component';

export async function openUserMenu(injector: Injector, button: HTMLElement): Promise<void> {
  const close = openBelow(await formInjector(injector), button, UserMenuComponent, [
    outputBinding('closed', () => close()),
  ]);
}
