import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';

import type { ListSource } from '../../core/requests/loaded-list';
import { buttonParts } from '../page/button-parts';
import { Field } from './field';
import { FinishedChoiceDirective } from './finished-choice.directive';
import { RetryDirective } from './retry.directive';
import { selectParts } from './select-parts';

/**
 * A field to choose from a short list. The options are `{ value, text }` or texts. For other objects, `optionValue` and
 * `optionText` name the fields to use. Pass options from the server as their `LoadedList`: the field then shows whether loading
 * has failed. For a long list with a search, use a picker.
 */
@Component({
  selector: 'app-select-field',
  imports: [buttonParts, FinishedChoiceDirective, ReactiveFormsModule, RetryDirective, selectParts],
  host: { '(document:visibilitychange)': 'askAgain()' },
  template: `
    <mat-form-field>
      <mat-label>{{ label() }}</mat-label>
      <mat-select
        [formControl]="control()"
        [errorStateMatcher]="afterTyping"
        [isComing]="source()?.loading() ?? false"
        [multiple]="multiple()"
        (selectionChange)="chosen.emit()"
        (finished)="finished.emit()"
      >
        @if (none()) {
          <mat-option [value]="null">{{ none() }}</mat-option>
        }
        @for (option of entries(); track member(option, optionValue() ?? 'value')) {
          <mat-option [value]="member(option, optionValue() ?? 'value')" [disabled]="!available()(option)">
            {{ member(option, optionText() ?? 'text') }}
          </mat-option>
        }
        @for (value of former(); track value) {
          <mat-option [value]="value">No longer offered</mat-option>
        }
      </mat-select>
      <span matSuffix class="field-end">
        @if (source()?.failure()) {
          <button
            matIconButton
            type="button"
            aria-label="Try again"
            [appRetry]="source()!"
            (click)="$event.stopPropagation()"
          >
            <mat-icon svgIcon="refresh" />
          </button>
        }
        <ng-content select="[fieldEnd]" />
      </span>
      @if (source()?.failure()) {
        <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
      } @else if (isEmpty()) {
        <mat-hint>Nothing to choose yet{{ madeIn() && ': ' + madeIn() }}</mat-hint>
      } @else if (hint()) {
        <mat-hint>{{ hint() }}</mat-hint>
      }
      <mat-error>{{ error() }}</mat-error>
    </mat-form-field>
  `,
})
export class SelectFieldComponent<T> extends Field {
  readonly options = input.required<readonly T[] | ListSource<T> | undefined>();
  readonly optionValue = input<keyof NoInfer<T>>();
  readonly optionText = input<keyof NoInfer<T>>();
  /** Options for which it returns false are disabled. */
  readonly available = input<(option: NoInfer<T>) => boolean>(() => true);
  /** The text of a first option that empties the field. Without it, there is no such option. */
  readonly none = input('');
  /** Tells the user where to create options if there are none yet: "make one under Manage, Documents". */
  readonly madeIn = input('');
  readonly multiple = input(false, { transform: booleanAttribute });

  /** The user has chosen an option. The control has the new value. */
  readonly chosen = output();
  /** The user has finished choosing (see `FinishedChoiceDirective`). For fields that save themselves. */
  readonly finished = output();

  protected readonly source = computed(() => {
    const options = this.options();
    return options && 'rows' in options ? options : undefined;
  });
  /** Material doesn't open an empty list, so a hint says that it is empty. With `none`, only `madeIn` makes it worth saying. */
  protected readonly isEmpty = computed(() => this.#hasNoRows() && (!this.none() || !!this.madeIn()));
  readonly #hasNoRows = computed(() => {
    const source = this.source();
    return !!source && !source.loading() && !source.failure() && !source.rows().length;
  });
  protected readonly entries = computed(() => this.source()?.rows() ?? (this.options() as readonly T[] | undefined));

  /** Chosen values that are no longer in the list. Without them, the field would look empty although it has a value. */
  protected readonly former = computed((): unknown[] => {
    this.events();
    const source = this.source();
    if (!source || source.loading() || source.failure()) return [];
    const offered = new Set(source.rows().map((option) => String(this.member(option, this.optionValue() ?? 'value'))));
    return [this.control().value].flat().filter((value) => value && !offered.has(String(value)));
  });

  /** The user may have made the first entry in another tab. */
  protected askAgain(): void {
    if (!document.hidden && this.#hasNoRows()) this.source()!.retry();
  }

  protected member(option: T, name: PropertyKey): unknown {
    return typeof option === 'object' ? (option as Record<PropertyKey, unknown>)[name] : option;
  }
}
