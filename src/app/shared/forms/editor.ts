import { computed, DestroyRef, inject, signal } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import { defer, EMPTY, firstValueFrom, lastValueFrom, map, type Observable, of, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { injectOnNewest } from '../../core/requests/newest';
import { RunningSaves } from '../../core/requests/running-saves';
import { LoginService } from '../../core/session/login.service';
import { DIALOG_PLACE } from '../dialogs/dialog';
import { keepUnsaved } from '../dialogs/may-leave';
import { FormRecord, type RecordOptions } from './form-record';
import { typedSince } from './next-entry';

export interface EditorOptions<F extends FormGroup, T, R, P = unknown> extends RecordOptions<F, T> {
  /**
   * For a form that changes another record than the one it shows. Loads that record before each save, which gets it as
   * `stored`.
   */
  newest?: () => Observable<T> | undefined;
  /**
   * Runs before a save: an upload, a question to the user, or another request. `false` cancels the save. If the user changes
   * the form meanwhile, it runs again. Without the option `save`, its result counts as the answer.
   */
  prepare?(values: ReturnType<F['getRawValue']>, stored: NoInfer<T> | undefined): P | false | Promise<P | false>;
  /**
   * The request that saves. It must be sent at once: during any other wait, a colleague can save a newer version (use `prepare`
   * for such waits). An error is shown. `false` or an empty observable means that the save was cancelled. In both cases, the
   * input stays in the form.
   */
  save?(
    values: ReturnType<F['getRawValue']>,
    stored: NoInfer<T> | undefined,
    prepared: NoInfer<P>,
  ): Observable<R | false>;
  /** Runs after a successful save: it shows a notice, opens the next page or closes the dialog. */
  saved?(reply: R): unknown;
  /**
   * An error text for the whole form, for example if two fields contradict each other. It is computed again after each change.
   */
  problem?(): string;
  /** For a form that stays open to add several records: the initial values of the next one. */
  next?(): object;
  /** False if the user may only read the record. */
  maySave?(): boolean;
}

/**
 * Finds misspelt controls. A control gets its value from the record's field with the same name, so without such a field it would
 * stay empty. The compiler then names the control. It doesn't check a form that loads no record, or one with an option that says
 * where the values come from: `values`, `derived` or `newest`.
 */
export type MatchingControls<F extends FormGroup, T> =
  | { form: { controls: Record<Exclude<keyof F['controls'], keyof T>, 'The record has no field with this name'> } }
  | { load?: undefined; shown?: undefined }
  | { values: unknown }
  | { derived: unknown }
  | { newest: unknown };

/** If a question about a change can't appear any more, the change can't be saved. */
const leftTooEarly = 'Your last changes were not saved, because you left the page too early. Please enter them again.';

let count = 0;

/**
 * Controls a form: it loads the record, tracks unsaved changes, asks before they are lost, and saves. It never runs two saves
 * at once, and saves nothing if the record couldn't be loaded. Create it in a field of the component, and pass it to `appForm`
 * and `app-save-bar`.
 *
 * Two users can edit the same record (optimistic locking). A newer version updates all fields that this user hasn't changed. If
 * both have changed the same field, the user's value stays, and the save bar warns before it overwrites the colleague's.
 */
export class Editor<F extends FormGroup = FormGroup, T = unknown, R = unknown, P = unknown> extends FormRecord<F, T> {
  readonly #dialog = inject(DIALOG_PLACE, { optional: true });
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #owner = inject(DestroyRef);
  readonly #router = inject(Router);
  readonly #onNewest = injectOnNewest({ blocks: false });
  readonly #runningSaves = inject(RunningSaves);
  readonly #options: EditorOptions<F, T, R, P>;
  /** The values that were sent last. */
  #sent: object = {};
  /** Whether the option `saved` is running. */
  #runsSaved = false;
  #isCalledAgain = false;
  /**
   * How far a running save is. Input that is typed while the newest version is loaded is saved too. While `prepare` is running,
   * it can still cancel the save.
   */
  #phase: 'loading' | 'preparing' | 'sent' = 'loading';
  /** Whether the user has decided to leave the page without the changes. */
  #isGivenUp = false;
  /** Removes the error notice of the last failed save. */
  #removeFailure: (() => void) | undefined;
  readonly #hasSaved = signal(false);
  readonly #isNew = computed(() => {
    const stored = this.stored();
    return stored === undefined || this.#options.isNew?.(stored) === true;
  });

  readonly id = `form-${++count}`;
  /** How often the form was emptied for the next new record. */
  readonly restarts = signal(0);
  /**
   * Whether the fields are locked. This is so while a new record is being saved, until the next page opens. Input at this time
   * would be lost or would create a second record.
   */
  readonly closed = computed(
    () =>
      this.#isNew() &&
      !this.#options.next &&
      (this.saving() || (this.#hasSaved() && !this.changed() && this.#router.currentNavigation() !== null)),
  );
  readonly maySave = computed(() => this.#options.maySave?.() ?? true);
  readonly problem = computed(
    () => (this.events(), this.#options.problem?.() || (this.tried() && this.#options.unfinished?.()) || ''),
  );
  readonly invalid = computed(() => (this.events(), this.form.invalid || this.problem() !== ''));

  constructor(options: EditorOptions<F, T, R, P> & MatchingControls<F, T>) {
    super(options);
    this.#options = options;
    keepUnsaved(
      () => this.maySave() && this.changed() && !this.#dialog?.isFilter?.(),
      () => this.isSent(),
      () => (this.#isGivenUp = true),
    );
  }

  /** Whether all changes have already been sent or will be, so that the user can leave the page without losing them. */
  isSent(): boolean {
    if (!this.saving() || this.#phase === 'preparing') return false;
    return this.#phase === 'loading' || this.#isCalledAgain ? !this.invalid() : !this.isChangedSince();
  }

  /** Loads the newest version of the record and keeps the user's changes. */
  async refresh(): Promise<void> {
    if (this.#owner.destroyed) return;
    const asked = this.#onNewest(this.newest(), () => EMPTY);
    await lastValueFrom(asked, { defaultValue: undefined }).catch((failure: unknown) => this.#notices.failed(failure));
  }

  /** Saves the form. If it is called during a save and there are newer changes, a second save follows. */
  async save(): Promise<void> {
    if (this.saving()) this.#isCalledAgain ||= this.stored() !== undefined && this.isChangedSince();
    if (this.saving() || !this.ready() || !this.maySave()) return;
    this.tried.set(true);
    this.form.markAllAsTouched();
    // The field of a file is invalid during the upload, so wait for it.
    if (this.form.invalid && this.#runningSaves.covering) await firstValueFrom(this.#runningSaves.answered);
    if (this.saving() || this.form.invalid || this.form.pending || this.problem()) return;
    this.markSent();
    this.#isGivenUp = false;
    try {
      const reply = await this.#send();
      if (reply !== false) this.#succeed(reply);
    } catch (failure) {
      // `this` is the notice's source. Otherwise it would be the element whose click has ended the input in this field.
      this.#removeFailure = this.#notices.failed(failure, this);
      this.failed();
    } finally {
      this.#runsSaved = false;
      this.endSave();
    }
    const isCalledAgain = this.#isCalledAgain && !this.#isGivenUp && this.changed();
    this.#isCalledAgain = false;
    if (isCalledAgain) return this.save();
    // The page is closed, so its save bar can't show the edit conflict.
    if (this.#owner.destroyed && this.clashes())
      this.#notices.failed(`Your changes were not saved, because somebody else has just changed ${this.clashes()}`);
    if (this.changed()) this.renewChoices();
  }

  /** Resets the form for the next new record. It keeps the values `kept` and what was typed since the last record was sent. */
  startOver(kept?: object): void {
    const typed = this.#runsSaved ? typedSince(this.form, this.#sent) : {};
    this.form.reset({ ...kept, ...typed });
    if (Object.keys(typed).length) this.form.markAsDirty();
    this.settle({});
    this.restarts.update((count) => count + 1);
  }

  /** Called after a request to save has failed. */
  protected failed(): void {}

  /** Loads the newest version and sends the changes with it. Returns false if the save was cancelled. */
  async #send(): Promise<R | false> {
    const { prepare, save, newest } = this.#options;
    const asked = newest ? defer(() => newest() ?? of(undefined)).pipe(map((stored) => ({ stored }))) : this.newest();
    const read = () => (this.#sent = this.markSent());
    const { userId } = this.#login.user;
    let prepared: { result: P | false } | undefined;
    const attempt = this.#onNewest(
      asked,
      ({ stored }): Observable<{ reply: R | false } | { waiting: Promise<P | false> }> => {
        if (this.#isGivenUp) return of({ reply: false });
        // The result of `prepare` is valid only for the values that it was given.
        const result = prepared && !this.isChangedSince() ? prepared.result : prepare?.(read(), this.stored());
        this.#phase = result instanceof Promise ? 'preparing' : 'sent';
        if (result instanceof Promise) return of({ waiting: result });
        if (result === false || !save) return of({ reply: result as R | false });
        return save(read(), stored, result as P).pipe(
          // At once, as a success notice of the service would otherwise join the error, and disappear with it.
          tap((reply) => reply !== false && this.#removeFailure?.()),
          map((reply) => ({ reply })),
        );
      },
    );
    while (true) {
      this.#phase = 'loading';
      const outcome = await firstValueFrom(attempt, { defaultValue: { reply: false as const } });
      if ('reply' in outcome) return outcome.reply;
      prepared = { result: await outcome.waiting };
      // If the user has signed out meanwhile, the change would be saved in the name of the next one.
      if (this.#isGivenUp || this.#login.user.userId !== userId) return false;
      // A dialog may close itself in `prepare`, and the user knows that.
      if (prepared.result === false && this.#owner.destroyed && !this.#dialog) this.#notices.failed(leftTooEarly);
      if (prepared.result === false || !save) return prepared.result as R | false;
      // A colleague may have saved a newer version during this wait. So start again.
    }
  }

  #succeed(reply: R): void {
    this.#removeFailure?.();
    this.settleSent();
    this.#hasSaved.set(true);
    this.#runsSaved = true;
    if (this.#options.next && this.stored() === undefined) this.startOver(this.#options.next());
    // If the user has left the page, `saved` must not navigate. Checked before `saved` runs, as that may close a dialog.
    const isLeft = this.#owner.destroyed && !this.#router.currentNavigation();
    this.#options.saved?.(reply);
    if (isLeft) this.#router.currentNavigation()?.abort();
  }
}

/** Any editor, as `appForm` and `app-save-bar` use it. */
export type AnyEditor = Omit<Editor, 'form' | 'stored'>;
