import { inject, InjectionToken } from '@angular/core';

/** What the component of a dialog or popover can use. */
export interface OpenDialog<Data = void, Result = void> {
  /** The data that the opener has passed. */
  readonly data: Data;
  /** Closes the dialog. The opener gets the result. */
  close(result?: Result): void;
}

/** What the frame (`app-dialog`, `app-popover`) and the save bar use too. */
export interface DialogPlace extends OpenDialog<unknown, unknown> {
  /** The id of the heading, which names the dialog for screen readers. */
  readonly titleId: string;
  /** Called on Escape and on a click beside the dialog. */
  dismiss: () => void;
  /** Whether there is unsaved input. The save bar sets it. Without it, the frame looks for changed fields. */
  isChanged?: () => boolean;
  /** Whether all unsaved input has already been sent to the server. */
  isSent?: () => boolean;
  /** Whether the dialog only filters a list. Its changes never count as unsaved. */
  isFilter?: () => boolean;
}

export const DIALOG_PLACE = new InjectionToken<DialogPlace>('dialog');

/**
 * Every component of a dialog has a field `dialog = injectDialog<Data, Result>()`. `injectDialogs().open` takes the types of
 * data and result from this field.
 */
export const injectDialog = <Data = void, Result = void>() => inject(DIALOG_PLACE) as OpenDialog<Data, Result>;

/** The same for a component that is also shown as a page. It is null on a page. */
export const injectDialogIfAny = <Data = void, Result = void>() =>
  inject(DIALOG_PLACE, { optional: true }) as OpenDialog<Data, Result> | null;
