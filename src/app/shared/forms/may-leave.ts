import { afterNextRender, DestroyRef, inject } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanDeactivateFn,
  NavigationCancel,
  NavigationCancellationCode,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  Router,
} from '@angular/router';
import { first } from 'rxjs';

import { SaveOrder } from '../../core/save-order';
import { UnsavedInput } from '../../core/unsaved-input';
import { injectDialogs, preloadQuestion } from '../dialogs/dialogs';

/**
 * For input that has no `Editor`: as long as it is there and changed, its page isn't left without a question. What would
 * be lost in another way than by not being saved gives the question's sentence.
 */
export function keepUnsaved(isChanged: () => boolean | string): void {
  const [unsaved, destroyed, router] = [inject(UnsavedInput), inject(DestroyRef), inject(Router)];
  // Before it is drawn nothing can have been entered, and a component may still lack its inputs.
  afterNextRender(() => {
    if (destroyed.destroyed) return;
    destroyed.onDestroy(unsaved.add(isChanged));
    askOnLeaving(router.routerState.snapshot.root);
  });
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

/** No route has to name the guard, nor the first page to load it: the open page gets it with its first form or dialog. */
function askOnLeaving({ firstChild, routeConfig }: ActivatedRouteSnapshot): void {
  if (firstChild) askOnLeaving(firstChild);
  else if (routeConfig) routeConfig.canDeactivate = [askBeforeLeaving];
}

/** From the user's "Leave" until a page has opened or is refused: one that leads on to another asks no second time. */
let leaves = false;

const isOver = (event: object) =>
  event instanceof NavigationCancel
    ? Number(event.code) > NavigationCancellationCode.SupersededByNewNavigation
    : [NavigationEnd, NavigationError, NavigationSkipped].some((kind) => event instanceof kind);

/** Only signing out leads to the login page: that asks by itself, or has no session left to save anything with. */
const askBeforeLeaving: CanDeactivateFn<unknown> = async (_page, _route, _from, { url }) => {
  if (leaves || url.startsWith('/login') || !inject(UnsavedInput).isThere()) return true;
  const router = inject(Router);
  const navigation = router.currentNavigation();
  const mayLeave = await injectMayLeave()();
  // Saved meanwhile, the page may have led on by itself: who has chosen another one goes there.
  const isOvertaken = router.currentNavigation() !== navigation;
  if (mayLeave && isOvertaken) void router.navigateByUrl(url);
  leaves = mayLeave && !isOvertaken;
  if (leaves) router.events.pipe(first(isOver)).subscribe(() => (leaves = false));
  return leaves;
};
