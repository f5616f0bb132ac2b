import { booleanAttribute, Component, computed, effect, input, output, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { DateTime } from 'luxon';
import { distinctUntilChanged, map, merge, skip, startWith } from 'rxjs';

import { CompanySelectComponent } from '../companies/company-select.component';
import { isOn } from '../core/stored-values.model';
import { ContactFieldComponent } from '../records/contact-field/contact-field.component';
import { localNoon, pickedDay } from '../shared/dates/days';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { typedInto } from '../shared/fields/field';
import { SyncMarkComponent } from '../shared/fields/sync-mark.component';
import { formParts } from '../shared/forms/form-parts';
import { holdForm } from '../shared/forms/mistakes';
import { UserSelectComponent } from '../shared/pickers/user-select.component';
import { choicesOf } from './label-values';
import { type Label, type LabelValue, LabelValueType, valueFieldOf } from './label.model';

const labelImageDialog = lazyDialog(() => import('./label-image.dialog'));

/** The field for the value of a label. The label's type decides which control is shown. */
@Component({
  selector: 'app-label-field',
  imports: [CompanySelectComponent, ContactFieldComponent, formParts, SyncMarkComponent, UserSelectComponent],
  templateUrl: './label-field.component.html',
  styleUrl: './label-field.component.scss',
  host: { '[class.important-field]': 'important()', '(focusin)': 'used.set(true)', '(pointerdown)': 'used.set(true)' },
})
export class LabelFieldComponent {
  readonly #dialogs = injectDialogs();

  readonly label = input.required<Label>();
  readonly value = input<LabelValue>();
  readonly ActiveGuestMasterId = input<number | null>();

  /** See `FileSelectUploadComponent`. */
  readonly waitsOnDevice = input(false, { transform: booleanAttribute });

  readonly changed = output<LabelValue>();
  readonly syncRefresh = output<Label>();
  /** Emits whether the field contains invalid or incomplete text. */
  readonly mistaken = output<boolean>();

  readonly type = LabelValueType;
  readonly textTypes: Partial<Record<number, 'amount' | 'email' | 'tel'>> = {
    [LabelValueType.number]: 'amount',
    [LabelValueType.email]: 'email',
    [LabelValueType.phone]: 'tel',
  };
  readonly control = new FormControl<unknown>(null);
  readonly important = computed(() => isOn(this.label().importantField));
  readonly overriding = signal(false);
  readonly hint = computed(() => (this.overriding() ? 'Overriding synced value' : ''));
  /**
   * Whether the user has opened the list. Until then, it contains only the chosen entry, because rendering all entries of many
   * fields is slow.
   */
  readonly used = signal(false);

  readonly #field = computed(() => valueFieldOf(this.label().tagValueTypeId));
  readonly #stored = computed(() => this.value()?.[this.#field()] ?? null);
  /** The last value that this field has reported or received. */
  #agreed: unknown;

  readonly choices = computed(() => {
    const choices = this.#choices();
    return this.used() ? choices : choices.filter(({ id }) => id === this.#stored());
  });
  readonly #choices = computed(() =>
    choicesOf(this.label(), this.#stored()).map(({ tagvalueId, tagValueId, valuename }) => ({
      id: tagvalueId ?? tagValueId,
      name: valuename,
    })),
  );

  constructor() {
    holdForm(this.control);
    effect(() =>
      isOn(this.label().readonly)
        ? this.control.disable({ emitEvent: false })
        : this.control.enable({ emitEvent: false }),
    );
    effect(() => this.#show(this.#stored()));
    merge(this.control.statusChanges, toObservable(typedInto))
      .pipe(
        map(() => this.control.invalid || typedInto().has(this.control)),
        startWith(false),
        distinctUntilChanged(),
        skip(1),
        takeUntilDestroyed(),
      )
      .subscribe((mistaken) => this.mistaken.emit(mistaken));
    this.control.valueChanges.pipe(takeUntilDestroyed()).subscribe((shown) => this.#handOn(shown));
  }

  showImage(address: string): void {
    void this.#dialogs.open(labelImageDialog, { address, name: this.label().tagName });
  }

  /**
   * Shows a new value from the form. The field's own value can also come back, but late, when the user has already typed on.
   * Then it is ignored.
   */
  #show(stored: unknown): void {
    if (stored === this.#agreed) return;
    this.#agreed = stored;
    const wasInvalid = this.control.invalid;
    const isDate = this.label().tagValueTypeId === LabelValueType.date;
    this.control.setValue(isDate ? pickedDay(stored as string | null) : stored, { emitEvent: wasInvalid });
    this.overriding.set(false);
  }

  /** Reports the value. Invalid text is not reported, because it would clear the stored value. */
  #handOn(shown: unknown): void {
    if (this.control.invalid) return;
    this.overriding.set(this.label().syncstatus === 1);
    this.#agreed = this.#meant(shown);
    this.changed.emit({ ...this.value(), tagId: this.label().tagId, [this.#field()]: this.#agreed });
  }

  #meant(shown: unknown): unknown {
    if (DateTime.isDateTime(shown)) return localNoon(shown);
    return shown === '' ? null : shown;
  }
}
