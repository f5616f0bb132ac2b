import { EnvironmentInjector, ErrorHandler, inject, type Type } from '@angular/core';

import type { ConfirmDialogData } from './confirm-dialog.component';
import type { OpenDialog } from './dialog';
import type { Opening } from './dialog-stack.service';

/** The component itself, or the `import(…)` of a file that exports no other component. */
type Source = Type<{ dialog: unknown }> | Promise<object>;
type Exported<S> = S extends Promise<infer File> ? File[keyof File] : S;
type DialogOf<C> = C extends Type<{ dialog: infer Dialog }> ? NonNullable<Dialog> : never;
type DataOf<S> = DialogOf<Exported<S>> extends { data: infer Data } ? Data : never;
type ResultOf<S> = DialogOf<Exported<S>> extends OpenDialog<unknown, infer Result> ? Result | undefined : never;
type Given<S> = undefined extends DataOf<S> ? [data?: DataOf<S>] : [data: DataOf<S>];

const loadStack = () => import('./dialog-stack.service');
const loadQuestion = () => import('./confirm-dialog.component');

/** For a question that has to be there even when the server isn't. */
export const preloadQuestion = (): void => void Promise.all([loadStack(), loadQuestion()]).catch(() => undefined);

/**
 * Opens dialogs, popovers and questions. Each gives its result once it has closed: nothing when it was dismissed, or when
 * its code didn't come (the user is told). What opens sees the services of the opener's area.
 */
export function injectDialogs() {
  const injector = inject(EnvironmentInjector);

  async function show<Result>(source: Source, opening: Partial<Opening>): Promise<Result> {
    const opener = opening.anchor ?? document.activeElement;
    try {
      const [{ DialogStack }, content] = await Promise.all([loadStack(), source]);
      return (await injector.get(DialogStack).show(content, { ...opening, injector, opener })) as Result;
    } catch (failure) {
      injector.get(ErrorHandler).handleError(failure);
      return undefined as Result;
    }
  }

  /** Gives the value of the button that was pressed. */
  const ask = <Value>(question: ConfirmDialogData<Value>) =>
    show<Value | undefined>(loadQuestion(), { data: question, subject: question.message });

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
