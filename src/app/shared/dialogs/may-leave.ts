import { afterNextRender, DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import {
  ActivatedRoute,
  type ActivatedRouteSnapshot,
  type CanDeactivateFn,
  type Navigation,
  NavigationCancel,
  NavigationCancellationCode,
  NavigationStart,
  Router,
  type RouterStateSnapshot,
} from '@angular/router';

import { RunningSaves } from '../../core/requests/running-saves';
import { type Place, UnsavedForms } from '../../core/requests/unsaved-forms';
import { type NavigationInfo, navigationInfo } from '../../core/routing/navigation-info';
import { pathOf } from '../../core/routing/new-page';
import { keepsInput } from '../../core/stored-input/preferences';
import { injectDialogs, preloadQuestion } from './dialogs';

/**
 * Asks before unsaved input without an `Editor` is lost. Call it in the constructor of the component. `isChanged` returns true,
 * or the text of the question if the standard one doesn't fit.
 */
export function keepUnsaved(isChanged: () => boolean | string, isSent?: () => boolean, giveUp?: () => void): void {
  const [unsaved, destroyed] = [inject(UnsavedForms), inject(DestroyRef)];
  const page = inject(ActivatedRoute, { optional: true });
  // After the first render, because `isChanged` may read required inputs of the component.
  afterNextRender(() => destroyed.destroyed || destroyed.onDestroy(unsaved.add(isChanged, { page, isSent, giveUp })));
  // The question must also appear when the server can't be reached.
  preloadQuestion();
}

/**
 * A guard for the parent route of all pages. That route needs `runGuardsAndResolvers: 'always'`, so that each navigation asks.
 */
export const askBeforeLeaving: CanDeactivateFn<unknown> = (_frame, _route, _from, to) => inject(Leaving).mayGo(to);

/**
 * Asks before the user leaves a page with unsaved input. It also protects the user's choice: many pages navigate by themselves
 * after a save. If this happens while the user is going to another page, the user's navigation is resumed.
 */
@Injectable({ providedIn: 'root' })
export class Leaving {
  readonly #dialogs = injectDialogs();
  readonly #document = inject(DOCUMENT);
  readonly #router = inject(Router);
  readonly #runningSaves = inject(RunningSaves);
  readonly #unsaved = inject(UnsavedForms);
  #answer: Promise<boolean> | undefined;

  constructor() {
    const router = this.#router;
    let chosen: Navigation | null = null;
    let isLinkClick = false;
    const noteClick = ({ target }: MouseEvent) => {
      // A new click replaces the user's earlier choice.
      chosen = null;
      isLinkClick = Boolean((target as Element).closest('a'));
      // The router starts to navigate during the click.
      setTimeout(() => (isLinkClick = false));
    };
    this.#document.addEventListener('click', noteClick, { capture: true });
    let ended: NavigationCancellationCode | undefined;
    router.events.subscribe((event) => {
      const before = ended;
      ended = event instanceof NavigationCancel ? event.code : undefined;
      if (!(event instanceof NavigationStart)) return;
      const navigation = router.currentNavigation()!;
      const isTurned = before === NavigationCancellationCode.SupersededByNewNavigation;
      // After a second "Back" or a redirect, the earlier answer is used, so the user is asked only once.
      if (!isTurned && before !== NavigationCancellationCode.Redirect) this.#answer = undefined;
      if (navigation.trigger === 'popstate' || isLinkClick || navigationInfo(router).isByUser) chosen = navigation;
      else if (isTurned && chosen && !event.url.startsWith('/login'))
        void router.navigateByUrl(chosen.extractedUrl, { ...chosen.extras, info: byUser });
      else chosen = null;
    });
  }

  /**
   * Whether the navigation may go on. The login page needs no question: the user was asked when signing out, or the session has
   * expired and nothing can be saved.
   */
  async mayGo(to: RouterStateSnapshot): Promise<boolean> {
    const isBack = this.#router.currentNavigation()?.trigger === 'popstate';
    // A dialog belongs to no route. It closes only on "Back".
    const goes = ({ page }: Place) => Boolean(page?.snapshot.routeConfig ? !stays(page.snapshot, to) : page && isBack);
    if (to.url.startsWith('/login') || !this.#unsaved.loss(goes)) return true;
    // A field that saves itself does so on blur. Blur it before the question appears, or it would save what "Leave" discards.
    const field = this.#document.activeElement as HTMLElement;
    field.blur();
    if (!(await this.#runningSaves.settled())) return false;
    const isLost = (place: Place) => goes(place) && !place.isSent?.();
    const loss = this.#unsaved.loss(isLost);
    const giveUp = this.#unsaved.givingUp(isLost);
    const mayLeave = !loss || (await (this.#answer ??= this.#ask(loss)));
    if (!mayLeave) field.focus();
    else if (loss) giveUp();
    return mayLeave;
  }

  /** Whether the user may sign out. Signing out cancels running requests and deletes text that is kept on the device. */
  async maySignOut(): Promise<boolean> {
    if (!(await this.#runningSaves.settled())) return false;
    const loss = this.#unsaved.loss() || (this.#runningSaves.count && unanswered) || ((await keepsInput()) && unsent);
    return !loss || this.#ask(loss);
  }

  #ask(loss: string | true): Promise<boolean> {
    const [title, message] =
      loss === true ? ['Leave without saving?', 'Your changes on this page are not saved yet.'] : ['Leave now?', loss];
    const buttons = [
      { label: 'Stay', value: '' },
      { label: 'Leave', value: true },
    ];
    return this.#dialogs.confirm({ title, message, buttons });
  }
}

const byUser: NavigationInfo = { isByUser: true };
const unanswered = 'Your last changes are still being saved. If you sign out now, they may be lost.';
const unsent = "You have text in Chat or in a task that you haven't sent yet. It is deleted when you sign out.";

/** Whether the page of this route stays open after the navigation, for example if only a child route changes. */
function stays({ pathFromRoot }: ActivatedRouteSnapshot, { root }: RouterStateSnapshot): boolean {
  let there: ActivatedRouteSnapshot | null = root;
  return pathFromRoot.every((part) => {
    const isSame = there?.routeConfig === part.routeConfig && pathOf(there) === pathOf(part);
    there = there?.firstChild ?? null;
    return isSame;
  });
}
