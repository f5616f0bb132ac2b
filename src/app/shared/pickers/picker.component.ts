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
import { MatChipGrid, MatChipsModule } from '@angular/material/chips';
import { MatInput, MatInputModule } from '@angular/material/input';

import { fieldError } from '../fields/field-error';
import { RetryDirective } from '../fields/retry.directive';
import { SyncMarkComponent } from '../fields/sync-mark.component';
import { buttonParts } from '../page/button-parts';
import { fields, stopsOf } from '../page/tab-stops';
import { scaled } from '../page/text-scale';
import type { Picker, PickerTag } from './picker';

/** The text field and the list of every `Picker`. */
@Component({
  selector: 'app-picker',
  imports: [buttonParts, MatAutocompleteModule, MatChipsModule, MatInputModule, RetryDirective, SyncMarkComponent],
  // The save bar and the dialog look for these classes. Angular sets them only on elements with a form binding.
  host: { '[class]': '!picker().doubt() ? "" : hasLeft() ? "ng-invalid ng-dirty ng-touched" : "ng-invalid ng-dirty"' },
  templateUrl: './picker.component.html',
  styleUrl: './picker.component.scss',
})
export class PickerComponent<Row, Tag extends PickerTag> {
  readonly picker = input.required<Picker<Row, Tag>>();
  /** The caption, unless the picker's `tag` has a name. */
  readonly label = input('');
  readonly hint = input('');
  /** Whether all rows are offered before the user types. */
  readonly offersAll = input(false, { transform: booleanAttribute });
  /** The texts of two entries above the rows: one empties the field, the other emits `create`. */
  readonly noneText = input('');
  readonly createText = input('');
  /** The address of the chosen row. A button with this icon and text opens it in a new tab. */
  readonly link = input<string | false>();
  readonly icon = input('open_in_browser');
  readonly linkText = input('View Details');
  readonly requiredText = input('');
  /** Whether a missing required choice is reported although the user hasn't visited the field. */
  readonly submitted = input(false);

  readonly create = output();

  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly box = viewChild.required<ElementRef<HTMLInputElement>>('box');
  private readonly trigger = viewChild.required(MatAutocompleteTrigger);
  private readonly textField = viewChild(MatInput);
  private readonly chipField = viewChild(MatChipGrid);

  /** Whether the list may open: after a click, an arrow key or a letter, but not if the user only passes with the Tab key. */
  protected readonly isAsked = signal(false);
  /** Whether the user has left the field or pressed Enter. Errors are shown only after that. */
  protected readonly hasLeft = signal(false);
  /** In pixels. The list is wider than a short field if the window has enough space. */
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
    // If the text changes while the field has the focus, it is selected, so that typing replaces it.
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
    // After a reset of the form, the field counts as not visited.
    effect(() => {
      if (!this.picker().touched()) this.hasLeft.set(false);
    });
    // The list may arrive after the user has left the field.
    effect(() => {
      const picker = this.picker();
      if (this.hasLeft() && picker.typed() && !picker.doubt()) untracked(() => picker.takeTyped());
    });
  }

  /**
   * Runs before Material's own listener. Material would choose the highlighted entry on Enter, even if it belongs to an earlier
   * text.
   */
  #guard(press: KeyboardEvent): void {
    // Before the focus moves, because the choice may enable the next control.
    if (press.key === 'Tab') this.picker().takeTyped();
    const entry = this.trigger().activeOption?.value as Row | 'none' | 'create' | undefined;
    if (press.key !== 'Enter' || !entry || entry === 'none' || entry === 'create') return;
    if (this.picker().mayMean(entry)) return;
    press.stopPropagation();
    this.#take(press);
  }

  /** Material asks for the text of a chosen entry. The field keeps the text of the picker. */
  protected readonly textOf = (): string => this.picker().text();

  /** Selects the text, so that typing replaces the present choice. */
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
   * After typing, the down arrow highlights the first matching row and skips the entries above it, such as "None". While the
   * list is loading, it highlights nothing.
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

  /**
   * After a choice, a link appears beside the field, and the Tab key stops there first. A user who types on means the next
   * field, so the focus moves there.
   */
  protected passOn(press: KeyboardEvent): void {
    const { key, ctrlKey, metaKey, altKey } = press;
    if (key.length !== 1 || key === ' ' || ctrlKey || metaKey || altKey) return;
    const link = press.currentTarget as HTMLElement;
    const stops = stopsOf(link);
    const next = stops[stops.indexOf(link) + 1];
    if (!next?.matches(`${fields}, app-fields-to-come`)) return;
    // The browser puts the letter into the field that has the focus now. A select needs the key event.
    next.focus();
    if (next instanceof HTMLInputElement) next.select();
    else if (!next.matches('textarea, [contenteditable]'))
      next.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  }

  /** Enter must not send the form while the field contains an unfinished text. */
  protected confirm(enter: Event): void {
    if (this.picker().typed() && !this.trigger().activeOption) this.#take(enter);
  }

  #take(enter: Event): void {
    enter.preventDefault();
    this.hasLeft.set(true);
    this.picker().takeTyped();
    if (!this.picker().typed()) this.#closeList();
  }

  /** The first Escape removes the typed text and closes the list. Only the next one closes the dialog. */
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
    // The user may press the next key before the page is drawn again.
    if (box.matches(':focus')) box.select();
    this.trigger().closePanel();
    this.isAsked.set(false);
  }
}
