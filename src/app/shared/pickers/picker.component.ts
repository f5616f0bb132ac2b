import {
  afterRenderEffect,
  booleanAttribute,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatAutocompleteModule, MatAutocompleteTrigger } from '@angular/material/autocomplete';
import { MatIconButton } from '@angular/material/button';
import { MatChipGrid, MatChipsModule } from '@angular/material/chips';
import { MatIcon } from '@angular/material/icon';
import { MatInput, MatInputModule } from '@angular/material/input';
import { MatTooltip } from '@angular/material/tooltip';

import { fieldError } from '../forms/field-error';
import { fields, stopsOf } from '../page/tab-stops';
import { scaled } from '../page/text-scale';
import { SyncMarkComponent } from '../forms/sync-mark.component';
import type { Picker, PickerTag } from './picker';

/** What every `Picker` looks like. */
@Component({
  selector: 'app-picker',
  imports: [
    MatAutocompleteModule,
    MatChipsModule,
    MatIcon,
    MatIconButton,
    MatInputModule,
    MatTooltip,
    SyncMarkComponent,
  ],
  // The save bar and the dialog look for these, and a picker without a form binding has none of its own.
  host: { '[class]': '!picker().doubt() ? "" : hasLeft() ? "ng-invalid ng-dirty ng-touched" : "ng-invalid ng-dirty"' },
  templateUrl: './picker.component.html',
  styleUrl: './picker.component.scss',
})
export class PickerComponent<Row, Tag extends PickerTag> {
  readonly picker = input.required<Picker<Row, Tag>>();
  /** Unless the picker's `tag` has a name. */
  readonly label = input('');
  readonly hint = input('');
  /** Offers everything while nothing is typed. */
  readonly offersAll = input(false, { transform: booleanAttribute });
  /** The texts of the entries before the rows: one that empties the field, and one that leads to `create`. */
  readonly noneText = input('');
  readonly createText = input('');
  /** The page of the chosen row, opened in a new tab by a button of this icon and text. */
  readonly link = input<string | false>();
  readonly icon = input('open_in_browser');
  readonly linkText = input('View Details');
  readonly requiredText = input('');
  /** Tells that a required choice is missing before the field has been visited. */
  readonly submitted = input(false);

  readonly create = output();

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly box = viewChild.required<ElementRef<HTMLInputElement>>('box');
  private readonly trigger = viewChild.required(MatAutocompleteTrigger);
  private readonly textField = viewChild(MatInput);
  private readonly chipField = viewChild(MatChipGrid);

  /** The list opens for a click, an arrow or a letter, not for who only passes through. */
  protected readonly isAsked = signal(false);
  /** The user has been here and has gone on, or has pressed Enter. */
  protected readonly hasLeft = signal(false);
  /** Wider than a short field, as far as the window allows. */
  protected readonly listWidth = signal(0);

  protected readonly caption = computed(() => this.picker().tag()?.tagName || this.label());
  protected readonly offered = computed(() => this.picker().offered(this.offersAll()));
  protected readonly whyEmpty = computed(() => {
    const { list, refusals } = this.picker();
    if (list.failure()) return ["The list couldn't be loaded"];
    return refusals().length ? refusals().slice(0, 5) : ['Nothing found'];
  });
  protected readonly note = computed(() => {
    const picker = this.picker();
    return this.hint() || (picker.changedByUser() && picker.tag()?.syncstatus === 1 ? 'Overriding synced value' : '');
  });
  protected readonly error = computed(() => {
    const picker = this.picker();
    if (picker.typed()) return this.hasLeft() ? picker.doubt() : '';
    if (!this.hasLeft() && !picker.touched() && !this.submitted()) return '';
    const errors = picker.errors().map(({ kind, context }) => [kind, context]);
    if (picker.isRequired() && !picker.disabled() && ![picker.value()].flat().some(Boolean)) errors.push(['required']);
    return fieldError(errors.length ? Object.fromEntries(errors) : null, this.caption(), {
      required: this.requiredText(),
    });
  });

  constructor() {
    // What is typed next also takes the place of a choice that comes, or is made, while somebody is here.
    afterRenderEffect(() => {
      const { text, typed } = this.picker();
      const { nativeElement: box } = this.box();
      if (text() && !typed() && box.matches(':focus')) box.select();
    });
    this.#host.addEventListener('keydown', (press) => this.#guard(press), { capture: true });
    effect(() => {
      const field = this.textField() ?? this.chipField();
      if (!field) return;
      field.errorState = Boolean(this.error());
      field.stateChanges.next();
    });
    // A form that is reset has not been visited.
    effect(() => {
      if (!this.picker().touched()) this.hasLeft.set(false);
    });
    // The list may come after the user has gone on.
    effect(() => {
      const picker = this.picker();
      if (this.hasLeft() && picker.typed() && !picker.doubt()) untracked(() => picker.takeTyped());
    });
  }

  /**
   * Earlier than the kit: an Enter takes the entry that the arrow has led to only if that fits what has been typed meanwhile.
   */
  #guard(press: KeyboardEvent): void {
    // Before the focus has moved: what is chosen here may make the next control usable.
    if (press.key === 'Tab') this.picker().takeTyped();
    const entry = this.trigger().activeOption?.value as Row | 'none' | 'create' | undefined;
    if (press.key !== 'Enter' || !entry || entry === 'none' || entry === 'create') return;
    if (this.picker().mayMean(entry)) return;
    press.stopPropagation();
    this.#take(press);
  }

  /** The kit asks what to put into the field for an entry; the picker alone decides that. */
  protected readonly textOf = (): string => this.picker().text();

  /** What is typed next takes the place of the choice that stands. */
  protected enter(): void {
    const { left, width } = this.#host.getBoundingClientRect();
    this.listWidth.set(Math.max(width, Math.min(scaled(352), innerWidth - left - 16)));
    if (!this.picker().typed()) this.box().nativeElement.select();
  }

  protected type(text: string): void {
    this.isAsked.set(true);
    this.hasLeft.set(false);
    this.picker().type(text);
  }

  /**
   * For who has typed, the arrow leads to what fits, and passes over the entries that stand before it. Until it is known what
   * fits, it leads nowhere.
   */
  protected goDown(): void {
    this.isAsked.set(true);
    const { activeOption, autocomplete } = this.trigger();
    const before = autocomplete.options.filter(({ value }) => value === 'none' || value === 'create');
    const fits = this.offered().choices.length > 0;
    if (this.picker().typed() && before.includes(activeOption!) && (fits || !this.picker().isSettled()))
      autocomplete._keyManager.setActiveItem(fits ? before.length : -1);
  }

  protected choose(entry: Row | 'none' | 'create'): void {
    if (entry === 'create') {
      this.picker().typed.set('');
      this.create.emit();
    } else this.picker().choose(entry === 'none' ? null : entry);
    this.#closeList();
  }

  /** The link has just appeared behind the choice: who types on after Tab means the next field. */
  protected passOn(press: KeyboardEvent): void {
    const { key, ctrlKey, metaKey, altKey } = press;
    if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return;
    const link = press.currentTarget as HTMLElement;
    const stops = stopsOf(link);
    const next = stops[stops.indexOf(link) + 1];
    if (!next?.matches(`${fields}, app-fields-to-come`)) return;
    // The letter itself goes to the field that has the focus by then; a select listens to the key.
    next.focus();
    if (next instanceof HTMLInputElement) next.select();
    else if (!next.matches('textarea, [contenteditable]'))
      next.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  }

  /** Enter never sends the form with half a name in it. */
  protected confirm(enter: Event): void {
    if (this.picker().typed() && !this.trigger().activeOption) this.#take(enter);
  }

  #take(enter: Event): void {
    enter.preventDefault();
    this.hasLeft.set(true);
    this.picker().takeTyped();
    if (!this.picker().typed()) this.#closeList();
  }

  /** Escape takes back the typing, and only then is the dialog's. */
  protected undo(escape: Event): void {
    if (this.picker().typed() || this.trigger().panelOpen) escape.stopPropagation();
    this.picker().typed.set('');
    this.#closeList();
  }

  protected leave(): void {
    this.hasLeft.set(true);
    this.picker().takeTyped();
    this.picker().touch.emit();
    if (!this.picker().typed() && !this.trigger().panelOpen) this.isAsked.set(false);
  }

  #closeList(): void {
    const box = this.box().nativeElement;
    box.value = this.picker().text();
    // The next key may come before the page is drawn again.
    if (box.matches(':focus')) box.select();
    this.trigger().closePanel();
    this.isAsked.set(false);
  }
}
