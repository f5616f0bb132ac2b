/*
 * Renders a component in an overlay anchored to a button; a backdrop click, Escape, the end of the
 * session and the returned function all dispose of that overlay.
 */
import { createFlexibleConnectedPositionStrategy, createOverlayRef } from '@angular/cdk/overlay';
import { ComponentPortal } from '@angular/cdk/portal';
import type { Binding, Injector, Type } from '@angular/core';
import { takeUntil } from 'rxjs';

import { LoginService } from '../../core/login.service';

/** Shows a component below its button until somebody clicks elsewhere, presses Escape or signs out. Gives what closes it. */
export function openBelow(
  injector: Injector,
  button: HTMLElement,
  component: Type<unknown>,
  bindings: Binding[] = [],
): () => void {
  // With a single position there is no fallback above the button, so `withPush` shifts the panel
  // into the window if it doesn't fit.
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
  overlay.attach(new ComponentPortal(component, null, injector, null, bindings));
  // Disposing detaches the overlay, which ends this subscription. Otherwise each opening could
  // leave one behind on `sessionEnded`.
  injector.get(LoginService).sessionEnded.pipe(takeUntil(overlay.detachments())).subscribe(close);
  return close;
}
