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
   * Asks the server for the record, as the form opens and before each save; its first answer counts. Nothing in place of a
   * request means a new one. When a signal that it reads changes, the form starts over.
   */
  load?: () => Observable<T | undefined> | undefined;
  /** For a form that shows something else than what it changes: asks for that before each save, which gets it as `stored`. */
  newest?: () => Observable<T> | undefined;
  /** The row of a list that the form shows until the server has answered: it may be old. `editedRow` gives both. */
  row?: () => T | undefined;
  /** In place of `row` a record that the page keeps up to date: the form shows it, and only asks before a save. */
  shown?: () => T | undefined;
  /**
   * What is edited beside the form's own controls: the customer's own fields (`LabelDraft`), a list of ticks (`ticksDraft`).
   */
  drafts?: Draft<NoInfer<T>>[];
  /**
   * What a save has to wait for: an upload, a question to the user, a look at the server. `false` calls it off. It is done anew
   * when the form has changed meanwhile. Without `save`, its result is the answer.
   */
  prepare?(values: ReturnType<F['getRawValue']>, stored: NoInfer<T> | undefined): P | false | Promise<P | false>;
  /**
   * The request, which leaves at once: what is waited for here lets a colleague in between. A failure is shown; `false` or no
   * answer means that it was called off. Either way the input stays.
   */
  save?(
    values: ReturnType<F['getRawValue']>,
    stored: NoInfer<T> | undefined,
    prepared: NoInfer<P>,
  ): Observable<R | false>;
  /** What follows a save: a notice, the next page, closing the dialog. */
  saved?(reply: R): unknown;
  /** Why it can't be saved although each field is right; it is asked again whenever the form changes. */
  problem?(): string;
  /** For a form that stays open for the next new record: what that begins with. */
  next?(): object;
  /** What to do about input that isn't in the form's value yet. It counts as unsaved, and holds up a save. */
  unfinished?(): string | undefined;
  /** False for who may only look. */
  maySave?(): boolean;
}

const gone = 'Somebody may have deleted it.';
let count = 0;

/**
 * The life of a form: it loads its record, knows what is unsaved, asks before that is lost, and saves once at a time and
 * never over what didn't load. Make it in a field of the component, and give it to `appForm` and `app-save-bar`.
 *
 * Two people who save one record: a newer version fills every field that the user has left alone. Where both have changed
 * the same field, the user's entry stays and the save bar says so before it replaces the colleague's.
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
  /** What the entries are compared with: the record as it came, or as it was saved here. */
  readonly #baseline = signal<Texts>({});
  /** All that the form held before the user entered anything. */
  readonly #untouched = signal('');
  readonly #clashes = signal<string[]>([]);
  #loadedAs = this.#login.user;
  /** While `saved` follows a save: the values that it has sent. */
  #sent: Record<string, unknown> | undefined;
  /** The record has come from the server: once that no longer has it, a colleague has removed it. */
  #wasThere = false;
  /** What is on its way. */
  #entries: Texts = {};
  #isCalledAgain = false;
  /** What a save waits for first may still call it off, like a question to the user. */
  #isPreparing = false;
  /** Takes the notice away that the last save has failed. */
  #worked: (() => void) | undefined;
  readonly #isMade = signal(false);
  readonly #leaves = signal(false);
  #following: Subscription | undefined;

  readonly id = `form-${++count}`;
  readonly form: F;
  /** Changes with everything that happens in the form. */
  readonly events;
  /** The record as it is stored; nothing for a new one, and until it has come. */
  readonly stored = signal<T | undefined>(undefined);
  readonly failure = signal('');
  readonly saving = signal(false);
  /** Saving has been tried with what is entered: from then on every mistake is named. */
  readonly tried = signal(false);
  /** How often it has started over. */
  readonly restarts = signal(0);

  /**
   * The fields of a new record are closed until it is saved and its page has led on: what is typed by then would be lost, or
   * make a second one.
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
    // What a new record starts with may come late, and is no input; text that can't be read is.
    if (this.form.dirty && (this.stored() === undefined || this.form.invalid) && !this.#isTakenBack()) return true;
    return this.stored() !== undefined && this.#ownEntries().length > 0;
  });
  /** Of a field that saves itself: its entry isn't stored, and waits for a button. */
  readonly waits = computed(() => this.changed() && !this.saving() && (this.tried() || this.#clashes().length > 0));
  /** The fields that hold something of the user's which isn't stored. */
  readonly unsaved = computed(() => (this.events(), this.#captions(this.#ownEntries())));
  /** The fields that a colleague has saved while the user was changing them here. */
  readonly clashes = computed(() => this.#captions(this.#clashes()));

  constructor(options: EditorOptions<F, T, R, P>) {
    this.#options = options;
    this.#drafts = [fieldsDraft(options), ...(options.drafts ?? [])];
    this.form = options.form;
    // What the page's template reads of the form is drawn anew also after an answer, with which no key or click comes.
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

  /** All that has been entered is on its way: who leaves loses nothing. */
  isSent(): boolean {
    return this.saving() && !this.#isPreparing && (this.#leaves() || !this.#typedOn().length);
  }

  /** "Try again". */
  reload(): void {
    this.#attempt.update((attempt) => attempt + 1);
  }

  /** Takes in the record as it is stored now, and keeps what the user has entered. */
  async refresh(): Promise<void> {
    const asked = this.#onNewest(this.#newest(), () => EMPTY);
    await lastValueFrom(asked, { defaultValue: undefined }).catch((failure: unknown) => this.#notices.failed(failure));
  }

  /** What is entered while a record is being saved, and saved too, follows. */
  async save(): Promise<void> {
    if (this.saving()) this.#isCalledAgain ||= this.stored() !== undefined && this.#typedOn().length > 0;
    if (this.saving() || !this.ready() || !this.maySave()) return;
    this.tried.set(true);
    this.form.markAllAsTouched();
    // A file that is going up holds its field until it is stored.
    if (this.form.invalid && this.#pendingChanges.covering) await firstValueFrom(this.#pendingChanges.answered);
    if (this.saving() || this.form.invalid || this.form.pending || this.problem()) return;
    this.saving.set(true);
    this.#following?.unsubscribe();
    this.#entries = this.#entered();
    try {
      await lastValueFrom(this.#send(), { defaultValue: undefined });
    } catch (failure) {
      // A field that saves itself is left by pressing something else.
      this.#worked = this.#notices.failed(failure, this);
      if (this.#leaves()) {
        // What has been entered since stays, and so does everything where the user is about to leave: that is asked about.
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
    // Its page can't say so any more.
    if (this.#owner.destroyed && this.#clashes().length)
      this.#notices.failed(`Your changes were not saved, because somebody else has just changed ${this.clashes()}`);
    if (this.changed()) for (const draft of this.#drafts) draft.refused?.();
  }

  /**
   * For a field that saves itself: `(finished)="editor.leave()"`, at a switch `(change)`, with an `app-unsaved-entry` beside
   * it. After a failed request, what is stored comes back; an entry that is invalid, or that a colleague has changed too, waits
   * for a button.
   */
  async leave(): Promise<void> {
    if (!this.saving() && (!this.changed() || this.#clashes().length)) return;
    this.#leaves.set(true);
    await this.save();
    // While an earlier call goes on, that one ends it.
    if (this.saving()) return;
    this.#leaves.set(false);
    if (!this.#options.shown) this.#follow();
  }

  /** Empties the form for the next new record, but for these values and for what has been typed since this one was sent. */
  startOver(kept?: object): void {
    const typed = this.#typedSince();
    this.form.reset({ ...kept, ...typed });
    if (Object.keys(typed).length) this.form.markAsDirty();
    this.#settle({});
    this.restarts.update((count) => count + 1);
  }

  /** For a change that had a request of its own: this is what is stored now. */
  learn(change: Partial<T>): void {
    this.#take({ ...this.stored()!, ...change });
  }

  /** Gives up what the user has entered under these names, or everything: what is stored takes its place. */
  giveUp(names = Object.keys(this.#entered())): void {
    const kept = new Set(Object.keys(this.#entered()).filter((name) => !names.includes(name)));
    for (const draft of this.#drafts) draft.take(this.stored()!, kept);
    this.#clashes.update((clashes) => clashes.filter((name) => kept.has(name)));
    // The next entry is another try.
    if (!this.changed()) this.tried.set(false);
  }

  /** Gives up the user's own entries where a colleague has saved others. */
  takeStored(): void {
    this.giveUp(this.#clashes());
  }

  /** Without an answer nobody knows what is stored, and a server writes some things in its own way. */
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
    // Every request reads the user, so a setting in the user menu asks again too: what comes is the same record.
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
    // First, so that who follows the fields knows whether these are a record's.
    this.stored.set(record);
    for (const draft of this.#drafts) draft.open(record);
    this.#settle(record === undefined ? {} : this.#texts((draft) => draft.stored(record)));
  }

  #take(record: T): void {
    // A page that holds it may not know yet what was saved since.
    if (record === this.stored()) return;
    const [before, entered, own] = [this.#baseline(), this.#entered(), this.#ownEntries()];
    const newer = this.#texts((draft) => draft.stored(record));
    for (const draft of this.#drafts) draft.take(record, new Set(own));
    // A server trims what it stores, and that is nobody's change. What is on its way from here may come back before its answer.
    const isIn = (texts: Texts, name: string) => this.#text(texts, name).trim() === this.#text(newer, name).trim();
    const isChanged = (name: string) => !isIn(before, name) && !(this.saving() && isIn(this.#entries, name));
    this.#clashes.update((known) =>
      own.filter((name) => this.#differ(entered, newer, name) && (known.includes(name) || isChanged(name))),
    );
    this.#baseline.set(newer);
    this.stored.set(record);
    // While a save waits, what a colleague has entered isn't the user's typing.
    const others = Object.entries(this.#entered()).filter(([name]) => !own.includes(name));
    this.#entries = { ...this.#entries, ...Object.fromEntries(others) };
  }

  /** Takes in what is stored; nothing comes while there is a clash that the user hasn't been told of. */
  #newest(): Observable<true> {
    // What comes to light from now on, also by the page that holds the record, isn't known to who has just pressed "Save".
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
    /** Asks what is stored and gives what follows: the answer or, where `prepare` has to wait, another turn after that. */
    const turn = (waited?: { result: P }): Observable<R | false> =>
      this.#onNewest(asked, ({ stored }): Observable<Observable<R | false>> => {
        // What was waited for belongs to what was entered by then.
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
        // What stands in a picker by now was typed since, and a field that nobody has changed would drop it.
        for (const field of typedInto()) field.markAsDirty();
        // The user's own save may have taken it out of the list that is asked for.
        this.#wasThere = false;
        this.#settle({ ...this.#baseline(), ...this.#entries });
        this.#sent = values;
        this.#isMade.set(true);
        if (this.#options.next && this.stored() === undefined) this.startOver(this.#options.next());
        // A page that the user has left leads nowhere; a dialog that closes itself may.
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
    // What is put back while it is being saved is not what will be stored.
    const known = this.saving() ? [this.#baseline(), this.#entries] : [this.#baseline()];
    return Object.keys(entered).filter(
      (name) => unread.has(name) || known.some((texts) => this.#differ(entered, texts, name)),
    );
  }

  #differ(one: Texts, other: Texts, name: string): boolean {
    return this.#text(one, name) !== this.#text(other, name);
  }

  #text(of: Texts, name: string): string {
    const text = of[name] ?? '';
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

  #texts(of: (draft: Draft<T>) => Texts): Texts {
    return Object.assign({}, ...this.#drafts.map(of)) as Texts;
  }
}

/** What the form and its save bar need of any editor. */
export type AnyEditor = Omit<Editor, 'form' | 'stored'>;
