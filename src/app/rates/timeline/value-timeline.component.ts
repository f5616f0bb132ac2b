/*
 * Keeps a list of rates behind a single form control. `writeValue` wraps each rate in a signal,
 * and a filtered, ordered selection of these signals becomes the table rows. One form edits the
 * open row and another collects a new rate. Valid input goes from the form into the signal, then
 * to the surrounding form through `#commit`, and `#check` looks for overlaps and asks for
 * validation again. `validate` reads this state instead of the value it is given, so the state has
 * to be set before validation is requested.
 */
import {
  booleanAttribute,
  Component,
  computed,
  forwardRef,
  inject,
  input,
  signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type ControlValueAccessor,
  NG_VALIDATORS,
  NG_VALUE_ACCESSOR,
  type ValidationErrors,
  type Validator,
} from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatExpansionModule } from '@angular/material/expansion';

import { NoticeService } from '../../core/notices/notice.service';
import { injectRateChoices } from '../../invoices/rate-choices';
import { noonOf } from '../../shared/dates/day-texts';
import { pickedDay, utcNoon } from '../../shared/dates/days';
import { TakesFocusDirective } from '../../shared/fields/takes-focus.directive';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { type Rate, type RateContext, ratesClash } from '../rate.model';
import { RateFieldsComponent } from './rate-fields.component';
import { enteredRate, rateForm, type RateForm, showRate } from './rate-form';
import { rateTotals } from './rate-totals';

/** A rate in the list. The signal stays the same during edits, so Angular keeps the table row. */
type Entry = WritableSignal<Rate>;

/** `untracked`, because sorting again while the user types would move the row away. */
const by = (name: keyof Rate) => (entry: Entry) => untracked(entry)[name];

/** A form control for the rates of a stay or room. It is invalid while two rates overlap. */
@Component({
  selector: 'app-value-timeline',
  imports: [listParts, MatCheckbox, MatExpansionModule, RateFieldsComponent, TakesFocusDirective],
  providers: [
    { provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => ValueTimelineComponent), multi: true },
    { provide: NG_VALIDATORS, useExisting: forwardRef(() => ValueTimelineComponent), multi: true },
  ],
  templateUrl: './value-timeline.component.html',
  styleUrl: './value-timeline.component.scss',
})
export class ValueTimelineComponent implements ControlValueAccessor, Validator {
  readonly #notices = inject(NoticeService);
  readonly #choices = injectRateChoices();
  #report?: (rates: Rate[]) => void;
  #revalidate?: () => void;
  /**
   * Filling a form emits its events synchronously. Both subscriptions skip them while this is
   * true, so that showing a rate isn't taken for user input.
   */
  #isWriting = false;

  readonly roomRates = input(false, { transform: booleanAttribute });
  readonly customerguestinstanceId = input<number | null>();
  readonly defaultRate = input<RateContext>();

  readonly #entries = signal<Entry[]>([]);
  /**
   * Reads the list and each signal in it, so it is computed again after an edit of one rate as
   * well as after adding or removing one.
   */
  protected readonly rates = computed(() => this.#entries().map((entry) => entry()));
  protected readonly totals = computed(() => rateTotals(this.rates(), this.customerguestinstanceId()));
  protected readonly hidesPast = signal(true);
  /**
   * Set only by `#refresh`, not derived from the entries. Otherwise a row could jump or vanish
   * while its dates are being edited.
   */
  readonly #rows = signal<Entry[]>([]);
  protected readonly list = new ListView(this.#rows, {
    sortValues: {
      ratetypeId: by('ratetypename'),
      startdate: by('startdate'),
      price: by('price'),
      pricetypeId: by('pricetypename'),
      // A missing flag sorts like false, as 0, and true sorts as 1.
      optional: (entry) => Number(by('optional')(entry) ?? 0),
      isExpense: (entry) => Number(by('isExpense')(entry) ?? 0),
      company: by('companyName'),
      assigned: by('assignedRecord'),
    },
  });

  protected readonly open = signal<Entry | undefined>(undefined);
  protected readonly edited = rateForm();
  protected readonly pending = rateForm();
  /** A new object resets the pickers for the next new rate. */
  protected readonly round = signal({});
  protected readonly overlaps = signal<string[]>([]);
  /** Why saving would lose unfinished input. The surrounding `Editor` reads it. */
  readonly unfinished = signal('');

  constructor() {
    this.#choices.loadBilling();
    // `events` also reports changes of status, touched and pristine, so the outer control is
    // validated again even when no value has changed.
    this.edited.events.pipe(takeUntilDestroyed()).subscribe(() => this.#isWriting || this.#takeEdit());
    this.pending.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.#isWriting || this.#check());
  }

  /**
   * Doesn't report anything, because the value comes from the outer form. The overlaps start empty
   * and are worked out at the next change.
   */
  writeValue(rates: Rate[] | null | undefined): void {
    this.#entries.set((rates ?? []).map((rate) => signal(rate)));
    this.open.set(undefined);
    this.overlaps.set([]);
    this.#startOver();
  }

  registerOnChange(report: (rates: Rate[]) => void): void {
    this.#report = report;
  }

  registerOnTouched(): void {
    // Errors are shown immediately, not only after the user has left the field.
  }

  registerOnValidatorChange(revalidate: () => void): void {
    this.#revalidate = revalidate;
  }

  /**
   * The form for a new rate doesn't count here. Input begun there is announced through
   * `unfinished` instead.
   */
  validate(): ValidationErrors | null {
    if (this.overlaps().length) return { dateOverlap: { valid: false } };
    return this.open() && this.edited.invalid ? { rateInvalid: true } : null;
  }

  protected hidePast(hides: boolean): void {
    this.hidesPast.set(hides);
    this.#refresh();
  }

  /** Opens or closes a row. An invalid row can't be closed. */
  protected toggle(entry: Entry): void {
    // Invalid input has not been copied to the entry, so closing the row or switching to another
    // would lose it.
    if (this.open() && this.edited.invalid) return showMistakes(this.edited);
    this.open.update((open) => (open === entry ? undefined : entry));
    this.#write(this.edited, entry());
  }

  protected add(): void {
    // A price of 0 is refused too, even if the form is valid.
    if (this.pending.invalid || !this.pending.value.price) {
      showMistakes(this.pending);
      return void this.#notices.show('Please fill all fields');
    }
    this.#entries.update((entries) => [...entries, signal(this.#named(enteredRate(this.pending)))]);
    // Has to run before `#commit`. Otherwise `#check` would compare the added rate with its own
    // copy that is still in the form.
    this.#startOver();
    this.#commit();
  }

  protected remove(entry: Entry): void {
    if (!this.#entries().includes(entry)) return void this.#notices.show('Unable to remove rate');
    this.#entries.update((entries) => entries.filter((other) => other !== entry));
    // With no open row, `validate` ignores the edit form, so invalid input for a removed rate
    // can't block saving.
    this.open.set(undefined);
    this.#startOver();
    this.#commit();
  }

  /**
   * While the input is invalid, the entry keeps its last valid values. A pristine form means that
   * the user has only opened the row or moved through its fields, so nothing is reported.
   */
  #takeEdit(): void {
    const entry = this.open();
    if (!entry || this.edited.invalid || this.edited.pristine) return this.#revalidate?.();
    // Spreading the old rate first keeps the fields that have no control in the form.
    entry.update((rate) => this.#named({ ...rate, ...enteredRate(this.edited) }));
    this.#commit();
  }

  /**
   * Reporting makes the outer form validate with the previous overlaps. `#check` then updates them
   * and triggers validation once more, so it has to come second.
   */
  #commit(): void {
    this.#report?.(this.rates());
    this.#check();
  }

  #check(): void {
    const all = [...this.rates(), enteredRate(this.pending)];
    // Rates are told apart by object identity, so `all` has to be built once and used for both
    // loops.
    const clashing = all.filter((rate) => all.some((other) => other !== rate && ratesClash(rate, other)));
    // Filtering the types rather than the rates gives one message per type, even if three of its
    // rates clash.
    const types = this.#choices.rateTypes
      .rows()
      .filter((type) => clashing.some(({ ratetypeId }) => ratetypeId === type.ratetypeId));
    this.overlaps.set(types.map(({ ratetypename }) => `${ratetypename} has overlapping dates`));
    const { price } = this.pending.controls;
    // The type, dates and company may be filled in beforehand, so only the price shows that the
    // user has begun. Text that can't be read as an amount counts as well.
    const isBegun = price.value || price.hasError('unreadAmount');
    this.unfinished.set(isBegun ? 'Press "Add" for the new rate, or empty its price' : '');
    this.#revalidate?.();
  }

  /** Redraws the table, and prepares a new rate that starts on the day after the last one. */
  #startOver(): void {
    this.#refresh();
    // Dates are compared as strings, and missing ones sort first. With ends on 5 and 10 March, the
    // new rate starts on 11 March. Without any end, its start stays empty.
    const last = pickedDay(
      this.rates()
        .map(({ enddate }) => enddate ?? '')
        .sort()
        .at(-1),
    );
    const {
      rateTypeId: ratetypeId,
      priceTypeId: pricetypeId,
      companyId,
      expense: isExpense,
    } = this.defaultRate() ?? {};
    this.#write(this.pending, {
      ratetypeId,
      pricetypeId,
      companyId,
      isExpense,
      startdate: last && utcNoon(last.plus({ days: 1 })),
    });
    // `#write` keeps `#check` from running, so the message has to be cleared here.
    this.unfinished.set('');
    this.round.set({});
  }

  #refresh(): void {
    // If there is no noon to parse, the result is NaN and the comparison is false, so the rate
    // isn't treated as past.
    const isPast = ({ enddate }: Rate) => Date.parse(noonOf(enddate) ?? '') <= Date.now();
    const rows = this.#entries().filter((entry) => !this.hidesPast() || !isPast(entry()) || entry === this.open());
    // Latest start first, and rates without a start last. `filter` has made a new array, so
    // sorting in place leaves `#entries` as it is.
    this.#rows.set(rows.sort((a, b) => (b().startdate ?? '').localeCompare(a().startdate ?? '')));
    this.list.unsort();
  }

  #write(form: RateForm, rate: Rate): void {
    this.#isWriting = true;
    showRate(form, rate);
    this.#isWriting = false;
  }

  /**
   * The names are looked up after each edit, because the table sorts by them and the merged old
   * rate would still carry the name of the previous type.
   */
  #named(rate: Rate): Rate {
    const { rateTypeName, priceTypeName } = this.#choices;
    return { ...rate, ratetypename: rateTypeName(rate.ratetypeId), pricetypename: priceTypeName(rate.pricetypeId) };
  }
}

function showMistakes(form: RateForm): void {
  form.markAllAsDirty();
  form.markAllAsTouched();
}
