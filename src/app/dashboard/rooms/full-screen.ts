import { DestroyRef, DOCUMENT, effect, inject, type Signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';

/**
 * Enters and leaves full-screen mode when `wanted` changes, and leaves it when the component is destroyed. It returns whether
 * full-screen mode is on.
 */
export function followWithFullScreen(wanted: Signal<boolean>): Signal<boolean> {
  const [page, notices, owner] = [inject(DOCUMENT), inject(NoticeService), inject(DestroyRef)];
  let offer: Awaited<ReturnType<NoticeService['show']>>;

  // Browsers allow full-screen mode only after a click, and some phones don't support it.
  function enter(): void {
    if (page.fullscreenElement || !page.fullscreenEnabled || !wanted() || owner.destroyed) return;
    page.documentElement.requestFullscreen().catch(async () => {
      offer = await notices.show('Re-enter fullscreen', 'OK', 10_000);
      offer?.onAction().subscribe(enter);
    });
  }

  function leave(): void {
    offer?.dismiss();
    if (page.fullscreenElement) void page.exitFullscreen();
  }

  effect(() => untracked(wanted() ? enter : leave));
  owner.onDestroy(leave);
  const isOn = () => Boolean(page.fullscreenElement);
  return toSignal(fromEvent(page, 'fullscreenchange').pipe(map(isOn)), { initialValue: isOn() });
}
