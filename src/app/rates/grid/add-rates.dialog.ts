/*
 * Collects the values of new rates in a dialog and saves them for the chosen buildings. The form
 * starts with the filter and buildings that the dialog was given, and a rate template can then
 * fill in more. On saving, `#rateOf` turns the form into the request. If the mode is "shorten",
 * `#mayBeReplaced` must agree first. A successful save closes the dialog with true.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { tap } from 'rxjs';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { injectRateChoices } from '../../invoices/rate-choices';
import { dayText, pickedDay } from '../../shared/dates/days';
import { injectDialog } from '../../shared/dialogs/dialog';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { DiscountService } from '../discount.service';
import { RateBillingFieldsComponent } from '../rate-billing-fields.component';
import { limitControls, timeFrameControls, typeControls, unitPrice } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import { RateTypeFieldsComponent } from '../rate-type-fields.component';
import {
  type OverlapMode,
  overlapModes,
  type Rate,
  type RateFilter,
  rateLimits,
  type RateTemplate,
} from '../rate.model';
import { injectMayReplace } from './replaced-rates';

interface AddRatesData {
  selectedbuildings: number[];
  filter: RateFilter;
  /** A rate that these buildings have already. The new rate starts with its item template and schedule. */
  existing: Rate | undefined;
}

/** Creates a rate for each unit of the filtered type in the chosen buildings. Closes with true after saving. */
@Component({
  selector: 'app-rates-form',
  imports: [CompanySelectComponent, formParts, RateBillingFieldsComponent, RateTypeFieldsComponent],
  templateUrl: './add-rates.dialog.html',
})
export class AddRatesDialog {
  readonly #mayReplace = injectMayReplace();
  readonly #notices = inject(NoticeService);
  readonly #rate = inject(RateTemplateService);
  /**
   * Fields are initialised from top to bottom, so this one must stay above `#filter` and
   * `#handedOver`, which read its data.
   */
  readonly dialog = injectDialog<AddRatesData, true>();
  readonly #filter = this.dialog.data.filter;
  /**
   * A building can be handed over more than once. The set keeps the first of each, so 4, 4, 9
   * becomes 4, 9.
   */
  readonly #handedOver = [...new Set(this.dialog.data.selectedbuildings)];

  readonly form = new FormGroup({
    ratetemplateId: optional<number | string>(),
    description: optional(),
    ...typeControls(),
    buildings: required<number[]>(),
    companyId: optional<number>(),
    discounttemplateId: optional<number>(),
    price: unitPrice(),
    ...limitControls(),
    invoiceItemTemplateId: optional<number>(),
    invoiceItemScheduleId: optional<number>(),
    mode: preset<OverlapMode>('noOverlap'),
    ...timeFrameControls(),
    optional: preset(false),
    isExpense: preset(false),
  });
  readonly editor = new Editor({
    form: this.form,
    // Any mode but "shorten" passes at once. For "shorten", the question is asked about the same
    // rate that `save` would send.
    prepare: (values) => values.mode !== 'shorten' || this.#mayBeReplaced(this.#rateOf(values)),
    save: (values) => this.#rate.saveRate(this.#rateOf(values)),
    saved: () => {
      void this.#notices.show('Rate Saved');
      this.dialog.close(true);
    },
  });

  /**
   * A single matching template is applied without being chosen, unless the user has already
   * changed something while it was loading. Values patched in by code leave the form pristine, so
   * the defaults from the constructor do not prevent this.
   */
  protected readonly templates = new LoadedList(() =>
    this.#rate
      .getRateTemplate(this.#filter.ratetypeId ?? undefined)
      .pipe(tap((found) => found.length === 1 && this.form.pristine && this.#fill(found[0]!))),
  );
  protected readonly buildings = new LoadedList(() => this.#rate.getBuildings());
  protected readonly discounts = inject(DiscountService).templateList;
  protected readonly limits = rateLimits;
  protected readonly modes = overlapModes;

  constructor() {
    const { ratetypeId, ratesubtypeId, pricetypeId, startdate, enddate } = this.#filter;
    // Another rate type needs another item template.
    this.form.controls.ratetypeId.valueChanges.subscribe((type) =>
      this.form.patchValue(billingOf(type === ratetypeId ? this.dialog.data.existing : undefined)),
    );
    this.form.patchValue({
      // The rate type must be set first, because it decides whether there is a sub type.
      ratetypeId,
      ratesubtypeId,
      pricetypeId,
      buildings: this.#handedOver,
      startdate: pickedDay(startdate),
      enddate: pickedDay(enddate),
    });
    injectRateChoices().loadBilling();
    // Loading comes after the patch, so that a template that is applied automatically is laid over
    // the filter's values and not the other way round.
    for (const list of [this.templates, this.buildings, this.discounts]) list.load();
  }

  /**
   * A missing sub type is left out of the request instead of being sent as null. The room type has
   * no control and comes from the filter. The buildings and both dates must be set by now, because
   * nothing here handles empty ones.
   */
  #rateOf({ startdate, enddate, buildings, ratesubtypeId, ...values }: ReturnType<typeof this.form.getRawValue>) {
    return {
      ...values,
      ...(ratesubtypeId && { ratesubtypeId }),
      buildings: buildings!,
      roomTypeId: this.#filter.roomTypeId,
      startdate: dayText(startdate!),
      enddate: dayText(enddate!),
    };
  }

  /**
   * Looks for stored rates of the same types in the chosen buildings and period. The company is
   * left open in that search. Each unit found is then paired with the chosen company and the new
   * period.
   */
  #mayBeReplaced(rate: Rate & Pick<RateFilter, 'buildings' | 'startdate' | 'enddate'>): Promise<boolean> {
    const { ratetypeId = null, ratesubtypeId = null, pricetypeId = null, buildings, startdate, enddate } = rate;
    const types = { ratetypeId, ratesubtypeId, pricetypeId, roomTypeId: this.#filter.roomTypeId };
    const anywhere = { state: null, cities: [], countryId: null, companyId: null, baseroom: false };
    // The text "12" becomes 12, while null, an empty text and 0 all become null.
    const companyId = Number(rate.companyId) || null;
    return this.#mayReplace({ ...types, ...anywhere, buildings, startdate, enddate }, (stored) =>
      stored.map(({ unitId }) => ({ unitId, companyId, startdate: startdate!, enddate: enddate! })),
    );
  }

  /**
   * If no loaded template has the chosen id, the form stays as it is.
   */
  protected takeTemplate(): void {
    const template = this.templates
      .rows()
      .find(({ ratetemplateId }) => ratetemplateId === this.form.value.ratetemplateId);
    if (template) this.#fill(template);
  }

  /** Fills the form from a rate template. If that names no item template or schedule, those of the existing rate stay. */
  #fill({ ratesubtypeId: _subType, buildings, optional, isExpense, ...template }: RateTemplate): void {
    // The two ids are taken out so that empty ones do not overwrite what the form has. They are
    // also patched last: if the template sets a rate type, the subscription in the constructor
    // replaces both, and the template's own ids must come after that.
    const { invoiceItemTemplateId, invoiceItemScheduleId, ...values } = template;
    // The null description precedes the template's values, so a template without one clears the
    // old text. Fields without a control are ignored by `patchValue`.
    this.form.patchValue({
      description: null,
      ...values,
      optional: Boolean(optional),
      isExpense: Boolean(isExpense),
      buildings: buildings ?? this.#handedOver,
      ...(invoiceItemTemplateId && { invoiceItemTemplateId }),
      ...(invoiceItemScheduleId && { invoiceItemScheduleId }),
    });
  }
}

/**
 * Gives null for a missing id instead of leaving out the key, because `patchValue` skips absent
 * keys and the ids of the previous rate type would stay. Without a rate, both are null.
 */
const billingOf = (rate: Rate = {}) => ({
  invoiceItemTemplateId: rate.invoiceItemTemplateId ?? null,
  invoiceItemScheduleId: rate.invoiceItemScheduleId ?? null,
});
