import { inject, InjectionToken } from '@angular/core';

/** What a dialog or a popover has of the place that it is shown in. */
export interface OpenDialog<Data = void, Result = void> {
  /** What it was opened with. */
  readonly data: Data;
  /** Closes it, and hands the result to whoever opened it. */
  close(result?: Result): void;
}

/** What the frames know beside that. */
export interface DialogPlace extends OpenDialog<unknown, unknown> {
  /** The element of this id names the dialog. */
  readonly titleId: string;
  /** What Escape and a click beside it do. */
  dismiss: () => void;
  /** Set by what knows better than the fields' own state whether there is input to lose. */
  isChanged?: () => boolean;
  /** Whether all of that is on its way to the server. */
  isSent?: () => boolean;
  /** Whether nothing in it is stored, so that no change of it is unsaved. */
  isFilter?: () => boolean;
}

export const DIALOG_PLACE = new InjectionToken<DialogPlace>('dialog');

/** For the member `dialog` of a dialog's component: openers get the types of data and result from it. */
export const injectDialog = <Data = void, Result = void>() => inject(DIALOG_PLACE) as OpenDialog<Data, Result>;

/** The same for a component that is also shown as a page; there it gives null. */
export const injectDialogIfAny = <Data = void, Result = void>() =>
  inject(DIALOG_PLACE, { optional: true }) as OpenDialog<Data, Result> | null;
