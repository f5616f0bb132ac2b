import { ChangeDetectorRef, computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';
import { Router } from '@angular/router';
import {
  defer,
  EMPTY,
  filter,
  firstValueFrom,
  from,
  lastValueFrom,
  map,
  type Observable,
  of,
  type Subscription,
  switchAll,
  switchMap,
  take,
  tap,
} from 'rxjs';

import { LoginService } from '../../core/login.service';
import { Gone, injectOnNewest } from '../../core/newest';
import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { PendingChanges } from '../../core/pending-changes';
import { DIALOG_PLACE } from '../dialogs/dialog';
import { asText, type Draft, fieldsDraft, type FieldsOptions, isUnread, type Texts } from './draft';
import { checkBoxes, typedInto } from './field';
import { keepUnsaved } from './may-leave';
import { isChangedBeside } from './mistakes';
import { nextOf } from './next-entry';

export interface EditorOptions<F extends FormGroup, T, R, P = unknown> extends FieldsOptions<T> {
  form: F;
  /**
   * Loads the record from the server when the form opens and before each save. Only the first value of the observable is used.
   * It returns undefined for a new record. If a signal that it reads changes, the form is reset.
   */
  load?: () => Observable<T | undefined> | undefined;
  /**
   * For a form that changes another record than the one it shows. Loads that record before each save, which gets it as
   * `stored`.
   */
  newest?: () => Observable<T> | undefined;
  /** A row of a list that the form shows until `load` has answered. It may be outdated. `editedRow` gives both options. */
  row?: () => T | undefined;
  /** Replaces `row` if the page keeps the record up to date. `load` then runs only before a save. */
  shown?: () => T | undefined;
  /**
   * Input outside the form's own controls: the fields that the customer has added (`LabelDraft`), or a list of ticks
   * (`ticksDraft`).
   */
  drafts?: Draft<NoInfer<T>>[];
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
  /**
   * An instruction about input that isn't in the form's value yet, such as "Add the label". It counts as unsaved and prevents a
   * save.
   */
  unfinished?(): string | undefined;
  /** False if the user may only read the record. */
  maySave?(): boolean;
}

const gone = 'Somebody may have deleted it.';
let count = 0;

/**
 * Controls a form: it loads the record, tracks unsaved changes, asks before they are lost, and saves. It never runs two saves
 * at once, and saves nothing if the record couldn't be loaded. Create it in a field of the component, and pass it to `appForm`
 * and `app-save-bar`.
 *
 * Two users can edit the same record (optimistic locking). A newer version updates all fields that this user hasn't changed. If
 * both have changed the same field, the user's value stays, and the save bar warns before it overwrites the colleague's.
 */
export class Editor<F extends FormGroup = FormGroup, T = unknown, R = unknown, P = unknown> {
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #owner = inject(DestroyRef);
  readonly #router = inject(Router);
  readonly #onNewest = injectOnNewest({ blocks: false });
  readonly #pendingChanges = inject(PendingChanges);
  readonly #options: EditorOptions<F, T, R, P>;
  readonly #drafts: Draft<T>[];
  readonly #attempt = signal(0);
  readonly #request = computed(() => (this.#attempt(), this.#options.load?.()), { equal: () => false });
  readonly #held = computed(() => (this.#options.shown ?? this.#options.row)?.());
  /** The values of the record when it was last loaded or saved. A field that differs from them is unsaved. */
  readonly #baseline = signal<Texts>({});
  /** All values of the form before the first change by the user. */
  readonly #untouched = signal('');
  readonly #clashes = signal<string[]>([]);
  #loadedAs = this.#login.user;
  /** The values that were sent. Set only while `saved` runs. */
  #sent: Record<string, unknown> | undefined;
  /** Whether the record has been loaded before. If the server no longer has it, a colleague has deleted it. */
  #wasThere = false;
  /** The values of the save that is running. */
  #entries: Texts = {};
  #isCalledAgain = false;
  /** Whether `prepare` is running, which can still cancel the save. */
  #isPreparing = false;
  /** Removes the error notice of the last failed save. */
  #worked: (() => void) | undefined;
  readonly #isMade = signal(false);
  readonly #leaves = signal(false);
  #following: Subscription | undefined;

  readonly id = `form-${++count}`;
  readonly form: F;
  /** A signal that changes with every event of the form. Read it in a computation that must follow the form. */
  readonly events;
  /** The record as the server has it. Undefined for a new record and while it is loading. */
  readonly stored = signal<T | undefined>(undefined);
  readonly failure = signal('');
  readonly saving = signal(false);
  /** Whether the user has tried to save. From then on, all errors are shown, not only those of fields that were left. */
  readonly tried = signal(false);
  /** How often the form was emptied for the next new record. */
  readonly restarts = signal(0);

  /**
   * Whether the fields are locked. This is so while a new record is being saved, until the next page opens. Input at this time
   * would be lost or would create a second record.
   */
  readonly closed = computed(
    () =>
      this.stored() === undefined &&
      !this.#options.next &&
      (this.saving() || (this.#isMade() && !this.changed() && this.#router.currentNavigation() !== null)),
  );
  readonly ready = computed(() => !this.#request() || this.stored() !== undefined);
  readonly loading = computed(() => !this.ready() && !this.failure());
  readonly maySave = computed(() => this.#options.maySave?.() ?? true);
  readonly problem = computed(
    () => (this.events(), this.#options.problem?.() || (this.tried() && this.#options.unfinished?.()) || ''),
  );
  readonly invalid = computed(() => (this.events(), this.form.invalid || this.problem() !== ''));
  readonly changed = computed(() => {
    this.events();
    if (this.#options.unfinished?.()) return true;
    // Initial values of a new record may arrive late, and don't count as a change. Unreadable text does.
    if (this.form.dirty && (this.stored() === undefined || this.form.invalid) && !this.#isTakenBack()) return true;
    return this.stored() !== undefined && this.#ownEntries().length > 0;
  });
  /**
   * For a field that saves itself: whether its value is still unsaved, so that the buttons of `app-unsaved-entry` are needed.
   */
  readonly waits = computed(() => this.changed() && !this.saving() && (this.tried() || this.#clashes().length > 0));
  /** The captions of the fields with unsaved changes. */
  readonly unsaved = computed(() => (this.events(), this.#captions(this.#ownEntries())));
  /** The captions of the fields that a colleague has saved while the user was changing them. */
  readonly clashes = computed(() => this.#captions(this.#clashes()));

  constructor(options: EditorOptions<F, T, R, P>) {
    this.#options = options;
    this.#drafts = [fieldsDraft(options), ...(options.drafts ?? [])];
    this.form = options.form;
    // An answer from the server can change the form without a key or click, so the page must be marked for change detection.
    const page = inject(ChangeDetectorRef, { optional: true });
    this.events = toSignal(this.form.events.pipe(tap(() => page?.markForCheck())));
    const dialog = inject(DIALOG_PLACE, { optional: true });
    keepUnsaved(
      () => this.maySave() && this.changed() && !dialog?.isFilter?.(),
      () => this.isSent(),
    );
    effect(() => {
      this.events();
      if (this.form.pristine) this.#untouched.set(this.#everything());
    });
    effect(() => {
      const record = this.#held();
      untracked(() => this.#show(record));
    });
    effect((onCleanup) => {
      const request = this.#request();
      const loading = untracked(() => this.#load(request));
      onCleanup(() => loading?.unsubscribe());
    });
  }

  /** Whether all changes have already been sent, so that the user can leave the page without losing them. */
  isSent(): boolean {
    return this.saving() && !this.#isPreparing && (this.#leaves() || !this.#typedOn().length);
  }

  /** For the button "Try again". */
  reload(): void {
    this.#attempt.update((attempt) => attempt + 1);
  }

  /** Loads the newest version of the record and keeps the user's changes. */
  async refresh(): Promise<void> {
    const asked = this.#onNewest(this.#newest(), () => EMPTY);
    await lastValueFrom(asked, { defaultValue: undefined }).catch((failure: unknown) => this.#notices.failed(failure));
  }

  /** Saves the form. If it is called during a save and there are newer changes, a second save follows. */
  async save(): Promise<void> {
    if (this.saving()) this.#isCalledAgain ||= this.stored() !== undefined && this.#typedOn().length > 0;
    if (this.saving() || !this.ready() || !this.maySave()) return;
    this.tried.set(true);
    this.form.markAllAsTouched();
    // The field of a file is invalid during the upload, so wait for it.
    if (this.form.invalid && this.#pendingChanges.covering) await firstValueFrom(this.#pendingChanges.answered);
    if (this.saving() || this.form.invalid || this.form.pending || this.problem()) return;
    this.saving.set(true);
    this.#following?.unsubscribe();
    this.#entries = this.#entered();
    try {
      await lastValueFrom(this.#send(), { defaultValue: undefined });
    } catch (failure) {
      // `this` is the notice's source. Otherwise it would be the element whose click has ended the input in this field.
      this.#worked = this.#notices.failed(failure, this);
      if (this.#leaves()) {
        // Keep the changes made since the request was sent. If the user is leaving the page, keep all: the user is asked about
        // them.
        if (!this.#router.currentNavigation())
          this.giveUp(Object.keys(this.#entries).filter((name) => !this.#typedOn().includes(name)));
        this.#follow();
      }
    } finally {
      this.#isPreparing = false;
      this.saving.set(false);
    }
    const isCalledAgain = this.#isCalledAgain && this.changed();
    this.#isCalledAgain = false;
    if (isCalledAgain) return this.save();
    // The page is closed, so its save bar can't show the edit conflict.
    if (this.#owner.destroyed && this.#clashes().length)
      this.#notices.failed(`Your changes were not saved, because somebody else has just changed ${this.clashes()}`);
    if (this.changed()) for (const draft of this.#drafts) draft.refused?.();
  }

  /**
   * Saves a field that has no "Save" button, when the user leaves it: `(finished)="editor.leave()"`, or `(change)` for a
   * switch. Put an `app-unsaved-entry` beside the field. After a failed request, the field shows the stored value again. If the
   * value is invalid or a colleague has changed it too, it stays, and `app-unsaved-entry` shows buttons.
   */
  async leave(): Promise<void> {
    if (!this.saving() && (!this.changed() || this.#clashes().length)) return;
    this.#leaves.set(true);
    await this.save();
    // An earlier call is still running and does the rest.
    if (this.saving()) return;
    this.#leaves.set(false);
    if (!this.#options.shown) this.#follow();
  }

  /** Resets the form for the next new record. It keeps the values `kept` and what was typed since the last record was sent. */
  startOver(kept?: object): void {
    const typed = this.#typedSince();
    this.form.reset({ ...kept, ...typed });
    if (Object.keys(typed).length) this.form.markAsDirty();
    this.#settle({});
    this.restarts.update((count) => count + 1);
  }

  /** Takes over a change that was saved by another request, so that it doesn't count as unsaved. */
  learn(change: Partial<T>): void {
    this.#take({ ...this.stored()!, ...change });
  }

  /** Discards the user's changes in these fields, or in all, and shows the stored values. */
  giveUp(names = Object.keys(this.#entered())): void {
    const kept = new Set(Object.keys(this.#entered()).filter((name) => !names.includes(name)));
    for (const draft of this.#drafts) draft.take(this.stored()!, kept);
    this.#clashes.update((clashes) => clashes.filter((name) => kept.has(name)));
    // The user starts again, so errors are hidden until the next save.
    if (!this.changed()) this.tried.set(false);
  }

  /** Discards the user's changes in the fields that a colleague has changed too. */
  takeStored(): void {
    this.giveUp(this.#clashes());
  }

  /** Loads the stored value after a save: the server may have normalised it, and after a lost answer it is unknown. */
  #follow(): void {
    this.#following?.unsubscribe();
    this.#following = this.#newest().subscribe({ error: () => undefined });
  }

  #typedOn(): string[] {
    const entered = this.#entered();
    return Object.keys(entered).filter((name) => this.#differ(entered, this.#entries, name));
  }

  #load(request: Observable<T | undefined> | undefined) {
    this.failure.set('');
    // Each request reads the signal `user`, so a changed user setting also loads the record again. This must not reset the
    // form.
    const { user } = this.#login;
    const isSameRecord = user !== this.#loadedAs && user.userId === this.#loadedAs.userId;
    this.#loadedAs = user;
    if (this.stored() !== undefined && !isSameRecord) this.#open(undefined);
    this.#show(this.#held());
    if (this.#options.shown) return undefined;
    return request?.pipe(take(1)).subscribe({
      next: (record) => this.#show(record),
      error: (failure: unknown) => this.ready() || this.failure.set(failureText(failure)),
      complete: () => this.ready() || this.failure.set(gone),
    });
  }

  #show(record: T | undefined): void {
    if (record === undefined || !this.#request()) return;
    this.#wasThere = true;
    if (this.stored() === undefined) this.#open(record);
    else this.#take(record);
  }

  #open(record: T | undefined): void {
    // Set this first: subscribers of the fields read it to know whether the values come from a stored record.
    this.stored.set(record);
    for (const draft of this.#drafts) draft.open(record);
    this.#settle(record === undefined ? {} : this.#texts((draft) => draft.stored(record)));
  }

  #take(record: T): void {
    // The same object again can be older than what was saved since.
    if (record === this.stored()) return;
    const [before, entered, own] = [this.#baseline(), this.#entered(), this.#ownEntries()];
    const newer = this.#texts((draft) => draft.stored(record));
    for (const draft of this.#drafts) draft.take(record, new Set(own));
    // Not a colleague's change: a value that the server has trimmed, or this user's own save that arrives by an event first.
    const isIn = (texts: Texts, name: string) => this.#text(texts, name).trim() === this.#text(newer, name).trim();
    const isChanged = (name: string) => !isIn(before, name) && !(this.saving() && isIn(this.#entries, name));
    this.#clashes.update((known) =>
      own.filter((name) => this.#differ(entered, newer, name) && (known.includes(name) || isChanged(name))),
    );
    this.#baseline.set(newer);
    this.stored.set(record);
    // During a save, values of a colleague must not count as the user's newer input.
    const others = Object.entries(this.#entered()).filter(([name]) => !own.includes(name));
    this.#entries = { ...this.#entries, ...Object.fromEntries(others) };
  }

  /** Loads the newest version. It emits nothing if this shows a new edit conflict, so that the user sees the warning first. */
  #newest(): Observable<true> {
    // The user knew only these conflicts when they pressed "Save".
    const known = this.#clashes();
    return defer(() => this.#options.load?.() ?? of(undefined)).pipe(
      filter((record) => {
        if (record !== undefined) this.#take(record);
        else if (this.#wasThere) throw new Gone();
        return this.#clashes().every((name) => known.includes(name));
      }),
      map(() => true),
    );
  }

  #typedSince(): Record<string, unknown> {
    if (!this.#sent) return {};
    const entries = Object.entries(this.form.getRawValue() as Record<string, unknown>).map(([name, value]) => {
      const sent = this.#sent![name];
      return [name, nextOf(value, sent), asText(value) !== asText(sent)] as const;
    });
    return Object.fromEntries(entries.filter(([, , isNew]) => isNew));
  }

  #send(): Observable<unknown> {
    const { prepare, save, newest } = this.#options;
    const asked = newest
      ? defer(() => newest() ?? of(undefined)).pipe(map((stored) => ({ stored })))
      : this.#newest().pipe(map(() => ({ stored: this.stored() })));
    let values = {} as ReturnType<F['getRawValue']>;
    const read = () => {
      this.#entries = this.#entered();
      return (values = this.form.getRawValue() as typeof values);
    };
    const last = (answer: unknown) => of(answer as R | false);
    /**
     * Loads the newest version and saves. If `prepare` is asynchronous, the version may be stale afterwards, so it starts
     * again.
     */
    const turn = (waited?: { result: P }): Observable<R | false> =>
      this.#onNewest(asked, ({ stored }): Observable<Observable<R | false>> => {
        // The result of `prepare` is valid only for the values that it was given.
        const isReady = waited && !this.#typedOn().length;
        const result = isReady ? waited.result : prepare?.(read(), this.stored());
        if (result instanceof Promise) {
          this.#isPreparing = true;
          const followed = (ready: P | false) => {
            this.#isPreparing = false;
            return ready === false || !save ? last(ready) : turn({ result: ready });
          };
          return of(from(result).pipe(switchMap(followed)));
        }
        return result === false || !save ? of(last(result)) : save(read(), stored, result as P).pipe(map(last));
      }).pipe(take(1), switchAll());
    return turn().pipe(
      filter((reply): reply is R => reply !== false),
      tap((reply) => {
        this.#worked?.();
        this.form.markAsPristine();
        // Text that was typed into a picker since is unsaved input. A pristine picker would drop it.
        for (const field of typedInto()) field.markAsDirty();
        // After this save, the record may no longer belong to the list that `load` reads. So don't report it as deleted.
        this.#wasThere = false;
        this.#settle({ ...this.#baseline(), ...this.#entries });
        this.#sent = values;
        this.#isMade.set(true);
        if (this.#options.next && this.stored() === undefined) this.startOver(this.#options.next());
        // If the user has left the page, `saved` must not navigate. Checked before `saved` runs, as that may close a dialog.
        const isLeft = this.#owner.destroyed && !this.#router.currentNavigation();
        this.#options.saved?.(reply);
        if (isLeft) this.#router.currentNavigation()?.abort();
        this.#sent = undefined;
      }),
    );
  }

  #everything(): string {
    return asText([this.form.getRawValue(), this.#entered()]);
  }

  #isTakenBack(): boolean {
    return this.#everything() === this.#untouched() && !isUnread(this.form) && !isChangedBeside(this.form);
  }

  #settle(baseline: Texts): void {
    this.#baseline.set(baseline);
    this.#clashes.set([]);
    this.tried.set(false);
  }

  #ownEntries(): string[] {
    const entered = this.#entered();
    const unread = new Set(this.#drafts.flatMap((draft) => draft.unread?.() ?? []));
    // A field that is changed back during a save differs from what is being stored, so it is unsaved too.
    const known = this.saving() ? [this.#baseline(), this.#entries] : [this.#baseline()];
    return Object.keys(entered).filter(
      (name) => unread.has(name) || known.some((texts) => this.#differ(entered, texts, name)),
    );
  }

  #differ(before: Texts, after: Texts, name: string): boolean {
    return this.#text(before, name) !== this.#text(after, name);
  }

  #text(texts: Texts, name: string): string {
    const text = texts[name] ?? '';
    return text === '0' && checkBoxes.has(this.form.get([name])!) ? '' : text;
  }

  #captions(names: string[]): string {
    const caption = (name: string) =>
      this.#drafts.map((draft) => draft.caption(name)?.trim()).find(Boolean) ?? 'another field';
    return [...new Set(names.map(caption))].join(', ');
  }

  #entered(): Texts {
    return this.#texts((draft) => draft.entered());
  }

  #texts(read: (draft: Draft<T>) => Texts): Texts {
    return Object.assign({}, ...this.#drafts.map(read)) as Texts;
  }
}

/** Any editor, as `appForm` and `app-save-bar` use it. */
export type AnyEditor = Omit<Editor, 'form' | 'stored'>;
