import { DestroyRef, EnvironmentInjector, ErrorHandler, inject, PendingTasks, type Type } from '@angular/core';
import { Router } from '@angular/router';

import type { ConfirmDialogData } from './confirm-dialog.component';
import type { OpenDialog } from './dialog';
import type { Opening } from './dialog-stack.service';

/** The `import(…)` of a file that exports no other component. */
export type Load = () => Promise<object>;
/** A dialog's component, or what loads it. */
type Source = Type<{ dialog: unknown }> | Load;
type Exported<S> = S extends () => Promise<infer File> ? File[keyof File] : S;
type DialogOf<C> = C extends Type<{ dialog: infer Dialog }> ? NonNullable<Dialog> : never;
type DataOf<S> = DialogOf<Exported<S>> extends { data: infer Data } ? Data : never;
type ResultOf<S> = DialogOf<Exported<S>> extends OpenDialog<unknown, infer Result> ? Result | undefined : never;
type Given<S> = undefined extends DataOf<S> ? [data?: DataOf<S>] : [data: DataOf<S>];

/** Those whose code hasn't been asked for. */
const declared = new Set<Load>();

/**
 * Declares a dialog at the top of the file that opens it: `const userDialog = lazyDialog(() => import('./user.dialog'))`. Its
 * code is fetched once the page has settled. For code of a megabyte, give `open` the plain function instead.
 */
export function lazyDialog<L extends Load>(load: L): L {
  declared.add(load);
  return load;
}

/** One after the other: what the user asks for meanwhile doesn't wait behind them. */
export async function preloadDialogs(): Promise<void> {
  const loads = [...declared];
  declared.clear();
  for (const load of loads) await load().catch(console.warn);
}

const loadStack = () => import('./dialog-stack.service');
const loadQuestion = () => import('./confirm-dialog.component');

/** For a question that has to be there even when the server isn't. */
export const preloadQuestion = (): void => void Promise.all([loadStack(), loadQuestion()]).catch(() => undefined);

/** Where a popover was asked for last. Of two whose code is still on its way, that one opens. */
let latestAnchor: HTMLElement | undefined;

/** Without what a page itself writes into its address, like the dashboard its first day. */
const pageOf = (address: unknown) => String(address).split(/[;?#]/)[0];

/** The `info` of a navigation with which the console itself goes on: what was asked for on the page before still opens. */
export interface LedOn {
  ledFrom: string;
}

/**
 * Opens dialogs, popovers and questions. Each gives its result once it has closed: nothing when it was dismissed, when its
 * code didn't come (the user is told), or when the user had gone on to another page by then. What opens sees the services
 * of the opener's area.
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
    // What is asked on the way to a page belongs to that page.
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
      const { extras } = router.currentNavigation() ?? router.lastSuccessfulNavigation() ?? {};
      const { ledFrom } = Object(extras?.info) as Partial<LedOn>;
      const isHere = (address: string | undefined) => address === page || address === ledFrom;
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

  /** Gives the value of the button that was pressed. */
  const ask = <Value>(question: ConfirmDialogData<Value>) =>
    show<Value | undefined>(loadQuestion, { data: question, subject: question.message });

  return {
    open: <S extends Source>(source: S, ...[data]: Given<S>) => show<ResultOf<S>>(source, { data }),
    /** Hangs at the button that was clicked: at its edge, or under its middle where it has `data-centers-popover`. */
    popover: <S extends Source>(click: Event, source: S, ...[data]: Given<S>) =>
      show<ResultOf<S>>(source, { data, anchor: click.currentTarget as HTMLElement }),
    ask,
    /** Whether the user answers with "Yes", or with the button whose value is true. */
    confirm: async (question: ConfirmDialogData) => (await ask(question)) === true,
  };
}
