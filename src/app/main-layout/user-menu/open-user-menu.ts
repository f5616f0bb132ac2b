import { createFlexibleConnectedPositionStrategy, createOverlayRef } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import type { Injector } from '@angular/core';
import { takeUntil } from 'rxjs';

import { LoginService } from '../../core/login.service';
import { UserMenuComponent } from './user-menu.component';

/** Opens the menu below its button. */
export function openUserMenu(injector: Injector, button: HTMLElement): void {
  const overlay = createOverlayRef(injector, {
    hasBackdrop: true,
    backdropClass: 'cdk-overlay-transparent-backdrop',
    positionStrategy: createFlexibleConnectedPositionStrategy(injector, button)
      .withPositions([{ originX: 'end', originY: 'bottom', overlayX: 'end', overlayY: 'top', offsetY: 4 }])
      .withPush(),
  });
  const close = () => overlay.dispose();
  overlay.backdropClick().subscribe(close);
  overlay.keydownEvents().subscribe((event) => {
    if (event.key === 'Escape') close();
  });
  overlay.attach(new ComponentPortal(UserMenuComponent, null, injector)).instance.closed.subscribe(close);
  injector.get(LoginService).sessionEnded.pipe(takeUntil(overlay.detachments())).subscribe(close);
}
