import { DestroyRef, EnvironmentInjector, ErrorHandler, inject, PendingTasks, type Type } from '@angular/core';
import { Router } from '@angular/router';

import { navigationInfo } from '../../core/routing/navigation-info';
import type { ConfirmDialogData } from './confirm-dialog.component';
import type { OpenDialog } from './dialog';
import type { Opening } from './dialog-stack.service';

/** Imports the file of a dialog. The file must export only one component. */
export type Load = () => Promise<object>;
/** The component of a dialog, or the function that imports it. */
type Source = Type<{ dialog: unknown }> | Load;
type Exported<S> = S extends () => Promise<infer File> ? File[keyof File] : S;
type DialogOf<C> = C extends Type<{ dialog: infer Dialog }> ? NonNullable<Dialog> : never;
type DataOf<S> = DialogOf<Exported<S>> extends { data: infer Data } ? Data : never;
type ResultOf<S> = DialogOf<Exported<S>> extends OpenDialog<unknown, infer Result> ? Result | undefined : never;
type Given<S> = undefined extends DataOf<S> ? [data?: DataOf<S>] : [data: DataOf<S>];

/** The dialogs that haven't been preloaded yet. */
const declared = new Set<Load>();

/**
 * Declares a dialog at the top of the file that opens it: `const userDialog = lazyDialog(() => import('./user.dialog'))`. Its
 * code is preloaded when the page is idle. If the code is very large, pass the plain function to `open` instead.
 */
export function lazyDialog<L extends Load>(load: L): L {
  declared.add(load);
  return load;
}

/**
 * Preloads the declared dialogs one after the other, so that they don't delay the user's own requests. It stops at the first
 * failure: some browsers never load a file again that has failed once. The others are left for the next page.
 */
export async function preloadDialogs(): Promise<void> {
  const loads = [...declared];
  declared.clear();
  try {
    while (loads.length) await loads.shift()!();
  } catch (failure) {
    console.warn(failure);
    for (const load of loads) declared.add(load);
  }
}

const loadStack = () => import('./dialog-stack.service');
const loadQuestion = () => import('./confirm-dialog.component');

/**
 * Loads the code of a dialog. `open` drops a dialog if the user leaves the page while its code is loading. So load it before, if
 * the user has to read it on any page.
 */
export const loadDialog = (load: Load): Promise<unknown> => Promise.all([loadStack(), load()]);

/** Preloads the question dialog, so that it also opens when the server can't be reached. */
export const preloadQuestion = (): void => void loadDialog(loadQuestion).catch(() => undefined);

/** The button of the newest popover. If the code of two popovers is still loading, only the newest opens. */
let latestAnchor: HTMLElement | undefined;

/** The address without its parameters. A page may change these itself, such as the dashboard its first day. */
const pageOf = (address: unknown) => String(address).split(/[;?#]/)[0];

/**
 * Opens dialogs, popovers and questions. Each returns a promise of its result. The result is `undefined` if the user has
 * dismissed the dialog or has left the page before it opened, or if its code couldn't be loaded (the user sees an error).
 * The dialog can inject the services of the opener's route.
 */
export function injectDialogs() {
  const injector = inject(EnvironmentInjector);
  const router = inject(Router);
  const owner = inject(DestroyRef);
  const pending = inject(PendingTasks);
  const home = pageOf(router.url);

  async function show<Result>(source: Source, opening: Partial<Opening>): Promise<Result> {
    const opener = opening.anchor ?? document.activeElement;
    if (opening.anchor) latestAnchor = opening.anchor;
    // A dialog that is opened during a navigation belongs to the new page.
    const asked = router.currentNavigation() ? undefined : pageOf(router.url);
    const isLoaded = pending.add();
    opener?.setAttribute('aria-busy', 'true');
    const isThere = () => {
      isLoaded();
      opener?.removeAttribute('aria-busy');
    };
    try {
      const { DialogStack } = await loadStack();
      const stack = injector.get(DialogStack);
      const component = await stack.load(source, opening.anchor);
      const { finalUrl, extractedUrl = router.url } = router.currentNavigation() ?? {};
      const page = pageOf(finalUrl ?? extractedUrl);
      const before = pageOf(navigationInfo(router).redirectedFrom);
      const isHere = (address: string | undefined) => address === page || address === before;
      const hasLeft = !isHere(asked ?? page) || (owner.destroyed && !isHere(home));
      const isOutdated = opening.anchor && (!opening.anchor.isConnected || opening.anchor !== latestAnchor);
      if (!component || hasLeft || isOutdated) return undefined as Result;
      const result = stack.show(component, { ...opening, injector, opener });
      isThere();
      return (await result) as Result;
    } catch (failure) {
      injector.get(ErrorHandler).handleError(failure);
      return undefined as Result;
    } finally {
      isThere();
    }
  }

  /** Asks a question. Returns the value of the pressed button. */
  const ask = <Value>(question: ConfirmDialogData<Value>) =>
    show<Value | undefined>(loadQuestion, { data: question, subject: question.message });

  return {
    open: <S extends Source>(source: S, ...[data]: Given<S>) => show<ResultOf<S>>(source, { data }),
    /** Opens a popover at the edge of the clicked button. With the attribute `data-centers-popover`, it is centred below it. */
    popover: <S extends Source>(click: Event, source: S, ...[data]: Given<S>) =>
      show<ResultOf<S>>(source, { data, anchor: click.currentTarget as HTMLElement }),
    ask,
    /** Asks a question. Returns true for "Yes" or for the button whose value is true. */
    confirm: async (question: ConfirmDialogData) => (await ask(question)) === true,
  };
}
