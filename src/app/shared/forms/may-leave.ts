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

import { keepsInput } from '../../core/preferences';
import { PendingChanges } from '../../core/pending-changes';
import { type Place, UnsavedInput } from '../../core/unsaved-input';
import { injectDialogs, preloadQuestion } from '../dialogs/dialogs';

/**
 * For input that has no `Editor`: as long as it is there and changed, it isn't lost without a question. What would be lost in
 * another way than by not being saved gives the question's sentence.
 */
export function keepUnsaved(isChanged: () => boolean | string, isSent?: () => boolean): void {
  const [unsaved, destroyed] = [inject(UnsavedInput), inject(DestroyRef)];
  const page = inject(ActivatedRoute, { optional: true });
  // Before it is drawn nothing can have been entered, and a component may still lack its inputs.
  afterNextRender(() => destroyed.destroyed || destroyed.onDestroy(unsaved.add(isChanged, { page, isSent })));
  // When the server is away, the question has to be here already.
  preloadQuestion();
}

/** Of a frame's route, which needs `runGuardsAndResolvers: 'always'` beside it: so it is asked on every way. */
export const askBeforeLeaving: CanDeactivateFn<unknown> = (_frame, _route, _from, to) => inject(Leaving).mayGo(to);

/** The `info` of a navigation that takes up the user's way again. */
const goesOn = { isUsersWay: true };

/**
 * Who goes to another page, by a link, a button or Back, is asked before input goes with the one that they leave. And they get
 * there: a page that leads on by itself meanwhile, as many do once they are saved, doesn't turn them aside.
 */
@Injectable({ providedIn: 'root' })
export class Leaving {
  readonly #dialogs = injectDialogs();
  readonly #document = inject(DOCUMENT);
  readonly #router = inject(Router);
  readonly #pendingChanges = inject(PendingChanges);
  readonly #unsaved = inject(UnsavedInput);
  #answer: Promise<boolean> | undefined;

  constructor() {
    const router = this.#router;
    let chosen: Navigation | null = null;
    let isLinkClick = false;
    const noteClick = ({ target }: MouseEvent) => {
      // Whoever presses something else on the way wants that.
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
      const way = router.currentNavigation()!;
      const isTurned = before === NavigationCancellationCode.SupersededByNewNavigation;
      // Who presses Back twice, or gets to an address that leads on to another one, is asked once.
      if (!isTurned && before !== NavigationCancellationCode.Redirect) this.#answer = undefined;
      if (way.trigger === 'popstate' || isLinkClick || way.extras.info === goesOn) chosen = way;
      else if (isTurned && chosen && !event.url.startsWith('/login'))
        void router.navigateByUrl(chosen.extractedUrl, { ...chosen.extras, info: goesOn });
      else chosen = null;
    });
  }

  /** Only signing out leads to the login page: that asks by itself, or has no session left to save anything with. */
  async mayGo(to: RouterStateSnapshot): Promise<boolean> {
    const isBack = this.#router.currentNavigation()?.trigger === 'popstate';
    // A dialog stands on no page, and closes on the way back only.
    const goes = ({ page }: Place) => Boolean(page?.snapshot.routeConfig ? !stays(page.snapshot, to) : page && isBack);
    if (to.url.startsWith('/login') || !this.#unsaved.loss(goes)) return true;
    // A field that saves itself does so once it is left. Left for the question, it would save what "Leave" is to drop.
    const field = this.#document.activeElement as HTMLElement;
    field.blur();
    if (!(await this.#pendingChanges.settled())) return false;
    const loss = this.#unsaved.loss((place) => goes(place) && !place.isSent?.());
    const mayLeave = !loss || (await (this.#answer ??= this.#ask(loss)));
    if (!mayLeave) field.focus();
    return mayLeave;
  }

  /** What is on its way would end with the sign-in, and what the device keeps. */
  async maySignOut(): Promise<boolean> {
    if (!(await this.#pendingChanges.settled())) return false;
    const loss = this.#unsaved.loss() || (this.#pendingChanges.count && unanswered) || ((await keepsInput()) && unsent);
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

const unanswered = 'Your last changes are still being saved. If you sign out now, they may be lost.';
const unsent = "You have text in Chat or in a task that you haven't sent yet. It is deleted when you sign out.";

/** Whether the page of this route stays as it is: the way only completes its address, or leads to another part of it. */
function stays({ pathFromRoot }: ActivatedRouteSnapshot, { root }: RouterStateSnapshot): boolean {
  let there: ActivatedRouteSnapshot | null = root;
  return pathFromRoot.every((part) => {
    const isSame = there?.routeConfig === part.routeConfig && pathOf(there) === pathOf(part);
    there = there?.firstChild ?? null;
    return isSame;
  });
}

const pathOf = ({ url }: ActivatedRouteSnapshot) => url.map(({ path }) => path).join('/');
