/*
 * Edits a discount template with its day ranges, starting from the query parameters of the address
 * or from an empty row. `#givenTemplate` turns the parameters into a template, the editor maps it
 * to the form, and `#save` sends either an update or an addition. The ranges are checked after a
 * pause in typing and again before sending. Both checks write to `problems`, from which the editor
 * gets its message. After saving, the service leads back to the list.
 */
import { Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type AbstractControl, FormGroup, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { debounceTime, type Observable, of } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { isOn, parsedList } from '../../core/stored-values.model';
import { optional, preset, required } from '../../shared/forms/controls';
import { editedRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { RowList } from '../../shared/forms/row-list';
import { type DiscountTemplate, rangeProblems } from '../discount.model';
import { discountListAddress, DiscountService } from '../discount.service';
import { wholeDays } from '../rate-controls';

/**
 * A percentage is needed only without a flat fee. With a fee of 0, a percentage of 15 passes but
 * 0, 0.5 and an empty field fail. With a fee of 20, the percentage is not checked.
 */
function rangeRow() {
  const flatfee = preset<number | null>(0, Validators.min(0));
  const percentage = preset<number | null>(0, ({ value }: AbstractControl<number | null>) =>
    flatfee.value || (value && value >= 1 && value <= 100) ? null : { bounds: '1 to 100, or a flat fee' },
  );
  // Angular does not validate a control again when its sibling changes. Without this line, the
  // percentage would keep its error after a flat fee is entered. Both controls belong to the same
  // row, so the subscription needs no separate end.
  flatfee.valueChanges.subscribe(() => percentage.updateValueAndValidity());
  return new FormGroup({
    startday: optional<number>(wholeDays),
    endday: optional<number>(wholeDays),
    percentage,
    flatfee,
  });
}

/** The form for a discount template. The address contains the template's values; without them, the form creates a new one. */
@Component({
  selector: 'app-discount-templates-form',
  imports: [formParts],
  templateUrl: './discount-template-form.page.html',
  styles: `
    .list-failure {
      margin: 0.75rem 0 0;
      padding-block: 0.5rem;
    }

    /* On a narrow screen, a range takes two lines, with its button beside the first. */
    @media (width < 40rem) {
      .range {
        display: grid;
        grid-template-columns: 1fr 1fr auto;
        padding-bottom: 0.875rem;
        border-bottom: 1px solid var(--mat-sys-outline-variant);
      }
      .range > .beside {
        grid-area: 1 / 3 / 3;
      }
    }
  `,
})
export class DiscountTemplateFormComponent {
  readonly #discount = inject(DiscountService);
  readonly #notices = inject(NoticeService);
  /**
   * A snapshot is read once, so new query parameters do not reach a form that is already open.
   */
  readonly #given = inject(ActivatedRoute).snapshot.queryParams as Record<string, string | undefined>;
  protected readonly discounttemplateId = this.#given['discounttemplateId'];
  protected readonly storedName = this.#given['discountemplatename'];
  protected readonly listAddress = discountListAddress;

  readonly form = new FormGroup({
    name: required(),
    default: preset(false),
    range: new RowList(rangeRow),
  });
  protected readonly problems = signal<string[]>([]);
  readonly editor = new Editor({
    form: this.form,
    ...editedRow<DiscountTemplate>(
      () => this.#givenTemplate(),
      'discounttemplateId',
      () => this.#discount.templateList.newest(),
    ),
    // Translates stored names into control names. Of each range, only the four fields that
    // `rangeRow` has controls for are taken. A `default` of 1 becomes true, and 0 becomes false.
    values: ({ discountemplatename: name, default: isDefault, range }) => ({
      name,
      default: Number(isDefault) === 1,
      range: range.map(({ startday, endday, percentage, flatfee }) => ({ startday, endday, percentage, flatfee })),
    }),
    problem: () => (this.problems().length ? 'Please check the ranges' : ''),
    save: (_values, stored) => this.#save(stored),
    saved: (notice) => this.#discount.backToList(notice),
  });

  constructor() {
    // A new template starts with one empty range to type into. With an id, the ranges come from
    // the address.
    if (!this.discounttemplateId) this.form.controls.range.patchValue([{}]);
    // The check waits until the user pauses, because a range is incomplete while it is being typed.
    this.form.controls.range.valueChanges.pipe(debounceTime(1000), takeUntilDestroyed()).subscribe(() => this.#check());
  }

  /**
   * The counterpart of `query` in the list page, which writes `range` as JSON text. Without an id
   * there is no stored template, and the form creates one.
   */
  #givenTemplate(): DiscountTemplate | undefined {
    const { discounttemplateId: id, discountemplatename = '', default: isDefault, range } = this.#given;
    return id === undefined
      ? undefined
      : {
          discounttemplateId: Number(id),
          discountemplatename,
          default: Number(isOn(isDefault)),
          range: parsedList(range),
        };
  }

  /**
   * Replaces the result of the previous check. Both ends belong to a range, so 1 to 7 and 7 to 10
   * overlap, while 1 to 7 and 8 to 10 do not.
   */
  #check(): void {
    this.problems.set(rangeProblems(this.form.controls.range.getRawValue()));
  }

  /**
   * Emits the notice text after a request, or false when nothing was sent.
   */
  #save(stored: DiscountTemplate | undefined): Observable<string | false> {
    const values = this.form.getRawValue();
    const range = values.range.map((range) => ({
      ...range,
      percentage: range.percentage ?? 0,
      flatfee: range.flatfee ?? 0,
    }));
    // Without a first range that has both days, the save ends here with a short notice.
    if (!range[0] || range[0].startday === null || range[0].endday === null) {
      void this.#notices.show('Add atleast one discount range', 'OK', 1000);
      return of(false);
    }
    // The check on typing lags by a second, so `problems` may still describe older values. It is
    // brought up to date before it decides about the request.
    this.#check();
    if (this.problems().length) return of(false);
    const template = { ...values, name: values.name!, range, discounttemplateId: this.discounttemplateId };
    // An update sends `default` as 0 or 1 and is combined with the stored template by `basedOn`.
    // An addition sends it as a boolean.
    return this.discounttemplateId
      ? this.#discount.updateDiscountTemplate(basedOn(stored, { ...template, default: Number(values.default) }))
      : this.#discount.addDiscountTemplates(template);
  }
}
