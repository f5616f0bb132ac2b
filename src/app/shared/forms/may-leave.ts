import { afterNextRender, DestroyRef, inject } from '@angular/core';
import { type CanDeactivateFn, Router } from '@angular/router';

import { SaveOrder } from '../../core/save-order';
import { UnsavedInput } from '../../core/unsaved-input';
import { injectDialogs, preloadQuestion } from '../dialogs/dialogs';

/**
 * For input that has no `Editor`: as long as it is there and changed, its page isn't left without a question. What would
 * be lost in another way than by not being saved gives the question's sentence. The page's route needs `askBeforeLeaving`.
 */
export function keepUnsaved(isChanged: () => boolean | string): void {
  const [unsaved, destroyed] = [inject(UnsavedInput), inject(DestroyRef)];
  // Before it is drawn nothing can have been entered, and a component may still lack its inputs.
  afterNextRender(() => destroyed.destroyed || destroyed.onDestroy(unsaved.add(isChanged)));
  // When the server is away, the question has to be here already.
  preloadQuestion();
}

/** Gives what asks, if there is something to lose. `endsSaves`: what is on its way, too, would end with it. */
export function injectMayLeave({ endsSaves = false } = {}): () => Promise<boolean> {
  const dialogs = injectDialogs();
  const [saves, unsaved] = [inject(SaveOrder), inject(UnsavedInput)];
  return async () => {
    if ((endsSaves || unsaved.isThere()) && !(await saves.settled())) return false;
    const loss = unsaved.loss();
    if (!loss) return true;
    const buttons = [
      { label: 'Stay', value: '' },
      { label: 'Leave', value: true },
    ];
    return dialogs.confirm(
      typeof loss === 'string'
        ? { title: 'Leave now?', message: loss, buttons }
        : { title: 'Leave without saving?', message: 'Your changes on this page are not saved yet.', buttons },
    );
  };
}

/** Only signing out leads to the login page: that asks by itself, or has no session left to save anything with. */
export const askBeforeLeaving: CanDeactivateFn<unknown> = async (_page, _route, _from, { url }) => {
  if (url.startsWith('/login')) return true;
  const router = inject(Router);
  const navigation = router.currentNavigation();
  const mayLeave = await injectMayLeave()();
  // Saved meanwhile, the page may have led on by itself: who has chosen another one goes there.
  const isOvertaken = router.currentNavigation() !== navigation;
  if (mayLeave && isOvertaken) void router.navigateByUrl(url);
  return mayLeave && !isOvertaken;
};
