import { ChangeDetectorRef, computed, effect, inject, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { FormGroup } from '@angular/forms';
import { defer, filter, map, type Observable, of, take, tap } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { Gone } from '../../core/requests/newest';
import { LoginService } from '../../core/session/login.service';
import { checkBoxes, typedInto } from '../fields/field';
import { asText, type Draft, fieldsDraft, type FieldsOptions, isUnread, joinedDraft, type Texts } from './draft';
import { Merge } from './merge';
import { isChangedBeside } from './mistakes';

export interface RecordOptions<F extends FormGroup, T> extends FieldsOptions<T> {
  form: F;
  /**
   * Loads the record from the server when the form opens and before each save. Only the first value of the observable is used.
   * It returns undefined for a new record. If a signal that it reads changes, the form is reset. It may still run after the page
   * was left, so it must name the record of this form, not the one that is open at the moment.
   */
  load?: () => Observable<T | undefined> | undefined;
  /** For a form that also loads the initial values of a new record: whether this is a new one. */
  isNew?(record: NoInfer<T>): boolean;
  /** A row of a list that the form shows until `load` has answered. It may be outdated. `editedRow` gives both options. */
  row?: () => T | undefined;
  /**
   * Replaces `row` if the page keeps the record up to date. `load` then runs only before a save. Leave it out if the request
   * contains only the changed fields, because the newest version isn't needed then.
   */
  shown?: () => T | undefined;
  /**
   * Input outside the form's own controls: the fields that the customer has added (`LabelDraft`), or a list of ticks
   * (`ticksDraft`).
   */
  drafts?: Draft<NoInfer<T>>[];
  /**
   * An instruction about input that isn't in the form's value yet, such as "Add the label". It counts as unsaved and prevents a
   * save.
   */
  unfinished?(): string | undefined;
}

const gone = 'Somebody may have deleted it.';

/**
 * The record that a form shows, and the user's unsaved changes of it. It loads the record, and brings newer versions into the
 * fields that the user hasn't changed. `Editor` saves it.
 */
export abstract class FormRecord<F extends FormGroup, T> {
  readonly #login = inject(LoginService);
  readonly #options: RecordOptions<F, T>;
  readonly #draft: Required<Draft<T>>;
  readonly #attempt = signal(0);
  readonly #request = computed(() => (this.#attempt(), this.#ask()), { equal: () => false });
  readonly #held = computed(() => (this.#options.shown ?? this.#options.row)?.());
  readonly #merge = signal(new Merge((name) => checkBoxes.has(this.form.get([name])!)));
  /** All values of the form before the first change by the user. */
  readonly #untouched = signal('');
  #loadedAs = this.#login.user;
  /** Whether the record has been loaded before. If the server no longer has it, a colleague has deleted it. */
  #wasThere = false;

  readonly form: F;
  /** A signal that changes with every event of the form. Read it in a computation that must follow the state of its controls. */
  readonly events;
  /** What the form contains now, with the values of disabled controls. */
  readonly values = computed(() => (this.events(), this.form.getRawValue() as ReturnType<F['getRawValue']>));
  /** The record as the server has it. Undefined for a new record and while it is loading. */
  readonly stored = signal<T | undefined>(undefined);
  /** Why the record couldn't be loaded. */
  readonly failure = signal('');
  readonly ready = computed(() => !this.#request() || this.stored() !== undefined);
  readonly loading = computed(() => !this.ready() && !this.failure());
  readonly saving = computed(() => this.#merge().sent !== undefined);
  /** Whether the user has tried to save. From then on, all errors are shown, not only those of fields that were left. */
  readonly tried = signal(false);
  readonly changed = computed(() => {
    this.events();
    if (this.#options.unfinished?.()) return true;
    // Initial values of a new record may arrive late, and don't count as a change. Unreadable text does.
    if (this.form.dirty && (this.stored() === undefined || this.form.invalid) && !this.#isTakenBack()) return true;
    return this.stored() !== undefined && this.#changes().length > 0;
  });
  /** The captions of the fields with unsaved changes. */
  readonly unsaved = computed(() => (this.events(), this.#captions(this.#changes())));
  /** The captions of the fields that a colleague has saved while the user was changing them. */
  readonly clashes = computed(() => this.#captions(this.#merge().clashes));

  constructor(options: RecordOptions<F, T>) {
    this.#options = options;
    this.#draft = joinedDraft([fieldsDraft(options), ...(options.drafts ?? [])]);
    this.form = options.form;
    // An answer from the server can change the form without a key or click, so the page must be marked for change detection.
    const page = inject(ChangeDetectorRef, { optional: true });
    this.events = toSignal(this.form.events.pipe(tap(() => page?.markForCheck())));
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

  /** For the button "Try again". */
  reload(): void {
    this.#attempt.update((attempt) => attempt + 1);
  }

  /** Takes over a change that was saved by another request, so that it doesn't count as unsaved. */
  learn(change: Partial<T>): void {
    this.#take({ ...this.stored()!, ...change });
  }

  /** Discards the user's changes in these fields, or in all, and shows the stored values. */
  giveUp(names = Object.keys(this.#draft.entered())): void {
    const kept = Object.keys(this.#draft.entered()).filter((name) => !names.includes(name));
    this.#draft.take(this.stored()!, new Set(kept));
    this.#merge.update((merge) => merge.discard(names));
    // The user starts again, so errors are hidden until the next save.
    if (!this.changed()) this.tried.set(false);
  }

  /** Discards the user's changes in the fields that a colleague has changed too. */
  takeStored(): void {
    this.giveUp([...this.#merge().clashes]);
  }

  /** Loads the newest version. It emits nothing if this shows a new edit conflict, so that the user sees the warning first. */
  protected newest(): Observable<{ stored: T | undefined }> {
    // The user knew only these conflicts when they pressed "Save".
    const known = this.#merge().clashes;
    return defer(() => this.#ask() ?? of(undefined)).pipe(
      filter((record) => {
        if (record !== undefined) this.#take(record);
        else if (this.#wasThere) throw new Gone();
        return this.#merge().clashes.every((name) => known.includes(name));
      }),
      map(() => ({ stored: this.stored() })),
    );
  }

  /** A save begins, or has to start again: all input up to now belongs to it. */
  protected markSent(): ReturnType<F['getRawValue']> {
    this.#merge.update((merge) => merge.send(this.#draft.entered()));
    return this.form.getRawValue() as ReturnType<F['getRawValue']>;
  }

  /** Whether the user has changed the input since it was sent. */
  protected isChangedSince(): boolean {
    return this.#merge().changedSince(this.#draft.entered()).length > 0;
  }

  /** Discards the changes that were sent, but not those made since. */
  protected giveUpSent(): void {
    const entered = this.#draft.entered();
    const later = this.#merge().changedSince(entered);
    this.giveUp(Object.keys(entered).filter((name) => !later.includes(name)));
  }

  /** The input that was sent is stored now. */
  protected settleSent(): void {
    this.form.markAsPristine();
    // Text that was typed into a picker since is unsaved input. A pristine picker would drop it.
    for (const field of typedInto()) field.markAsDirty();
    // After this save, the record may no longer belong to the list that `load` reads. So don't report it as deleted.
    this.#wasThere = false;
    this.settle();
  }

  /** These values count as stored. By default, those that were sent. */
  protected settle(stored?: Texts): void {
    this.#merge.update((merge) => merge.settle(stored));
    this.tried.set(false);
  }

  /** The save has ended, with or without success. */
  protected endSave(): void {
    this.#merge.update((merge) => merge.end());
  }

  /** After a failed save. The lists that the user chooses from may be outdated. */
  protected renewChoices(): void {
    this.#draft.refused();
  }

  /** The request for the newest version. Undefined for a new record. */
  #ask(): Observable<T | undefined> | undefined {
    const { load, shown } = this.#options;
    return load || !shown ? load?.() : defer(() => of(this.stored()));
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
    this.#wasThere = record !== undefined;
    this.#draft.open(record);
    this.settle(record === undefined ? {} : this.#draft.stored(record));
  }

  #take(record: T): void {
    // If it is the same object again, it can be older than the last save.
    if (record === this.stored()) return;
    const own = this.#changes();
    this.#draft.take(record, new Set(own));
    this.#merge.update((merge) => merge.take(this.#draft.stored(record), this.#draft.entered(), own));
    this.stored.set(record);
  }

  #everything(): string {
    return asText([this.form.getRawValue(), this.#draft.entered()]);
  }

  #isTakenBack(): boolean {
    return this.#everything() === this.#untouched() && !isUnread(this.form) && !isChangedBeside(this.form);
  }

  #changes(): string[] {
    return this.#merge().unsaved(this.#draft.entered(), this.#draft.unread());
  }

  #captions(names: readonly string[]): string {
    return [...new Set(names.map((name) => this.#draft.caption(name) ?? 'another field'))].join(', ');
  }
}
