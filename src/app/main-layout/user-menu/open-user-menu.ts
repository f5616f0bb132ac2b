import { type Injector, outputBinding } from '@angular/core';

import { openBelow } from '../../shared/open-below';
import { UserMenuComponent } from './user-menu.component';

export function openUserMenu(injector: Injector, button: HTMLElement): void {
  const close = openBelow(injector, button, UserMenuComponent, [outputBinding('closed', () => close())]);
}
