import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatAutocompleteModule, MatAutocompleteTrigger } from '@angular/material/autocomplete';
import { MatChipsModule } from '@angular/material/chips';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { BehaviorSubject, debounceTime } from 'rxjs';

import { type Choice, matching } from './choice';

/**
 * The text field behind the pickers: type a part of the name, choose from the list.
 * It shows what its host says is chosen and reports what the user chooses; text that leads to no choice is dropped.
 * Mark icons and links for the end of the field with `fieldEnd`.
 */
@Component({
  selector: 'app-choice-field',
  imports: [MatAutocompleteModule, MatChipsModule, MatFormFieldModule, MatIcon, MatInput],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.missing]': 'missing()' },
  templateUrl: './choice-field.component.html',
  styleUrl: './choice-field.component.scss',
})
export class ChoiceFieldComponent<T> {
  readonly label = input.required<string>();
  /** A form may hold many of these fields: each works its choices out when somebody turns to it. */
  readonly choices = input.required<() => Choice<T>[]>();
  /** Always offered, before the choices. */
  readonly commands = input<string[]>([]);
  /** Offers everything while nothing is typed. */
  readonly offersAll = input(false, { transform: booleanAttribute });
  /** The text of the one that is chosen. */
  readonly chosenText = input('');
  /** In place of `chosenText`, where several can be chosen. */
  readonly chips = input<Choice<T>[]>();
  readonly required = input(false);
  /** What is said when a required choice is missing. */
  readonly requiredText = input('This field is required');
  /** The host's form has been submitted. */
  readonly submitted = input(false);
  readonly readonly = input(false);
  readonly disabled = input(false);
  readonly hint = input('');

  readonly chosen = output<T>();
  readonly commanded = output<string>();
  /** The user has emptied the field. */
  readonly cleared = output<void>();
  readonly removed = output<T>();
  readonly left = output<void>();

  protected readonly field = viewChild<ElementRef<HTMLInputElement>>('box');
  protected readonly trigger = viewChild(MatAutocompleteTrigger);
  /** Nothing while the field shows the choice that stands. */
  readonly #typing = new BehaviorSubject<string | undefined>(undefined);
  /** The same, once the user has paused. */
  readonly #typed = signal<string | undefined>(undefined);
  readonly #visited = signal(false);

  /** The list's entries stand on the page only while the user is here. */
  readonly #visiting = signal(false);
  readonly offered = computed(() => {
    if (!this.#visiting()) return { choices: [], more: 0 };
    const text = this.#typed() ?? (this.offersAll() ? '' : this.chosenText());
    return text || this.offersAll() ? matching(this.choices()(), text) : { choices: [], more: 0 };
  });
  readonly nothingFound = computed(() => Boolean(this.#typed()) && !this.offered().choices.length);
  readonly missing = computed(
    () => this.required() && !this.chosenText() && !this.chips()?.length && (this.submitted() || this.#visited()),
  );

  constructor() {
    this.#typing.pipe(debounceTime(300), takeUntilDestroyed()).subscribe((text) => this.#typed.set(text));
  }

  /** What the list puts into the field for an entry. */
  readonly textOf = (picked: Choice<T> | string | null): string =>
    typeof picked === 'string' || !picked || this.chips() ? this.chosenText() : picked.text;

  /** What is typed next takes the place of the choice that stands. */
  enter(): void {
    this.#visiting.set(true);
    if (this.#typed() === undefined) this.field()?.nativeElement.select();
  }

  type(text: string): void {
    this.#typing.next(text);
    if (!text && this.chosenText()) this.cleared.emit();
  }

  choose(picked: Choice<T> | string): void {
    this.restore();
    if (typeof picked === 'string') this.commanded.emit(picked);
    else this.chosen.emit(picked.value);
  }

  /** Enter takes what the text leaves no doubt about, and never sends the form with half a name in it. */
  takeTyped(enter: Event): void {
    const text = this.#typing.value?.trim().toLowerCase();
    if (!text) return;
    enter.preventDefault();
    const { choices } = matching(this.choices()(), text);
    const meant = choices.length === 1 ? choices[0] : choices.find((choice) => choice.text.toLowerCase() === text);
    if (!meant) return;
    this.trigger()?.closePanel();
    this.choose(meant);
  }

  /** Shows again what is chosen, in place of text that led to no choice. */
  restore(): void {
    this.#typing.next(undefined);
    this.#typed.set(undefined);
    const box = this.field()?.nativeElement;
    // The list also closes when the whole field goes.
    if (!box) return;
    box.value = this.chosenText();
    this.#visiting.set(box.matches(':focus'));
  }

  leave(): void {
    this.#visited.set(true);
    this.left.emit();
    if (!this.trigger()?.panelOpen) this.restore();
  }

  /** The list closes after the field has been left, when the user clicks elsewhere. */
  closed(): void {
    if (!this.field()?.nativeElement.matches(':focus')) this.restore();
  }
}
