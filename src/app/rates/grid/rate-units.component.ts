import { Component, inject, input, linkedSignal, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatTooltip } from '@angular/material/tooltip';
import type { Observable } from 'rxjs';

import { LoginService } from '../../core/login.service';
import { injectOnNewest } from '../../core/newest';
import { TranslationService } from '../../core/translation.service';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { checkSeen } from '../../shared/forms/saved-meanwhile';
import { listParts } from '../../shared/lists/list-parts';
import { DiscountService } from '../discount.service';
import { limitControls, unitPrice } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import { type Rate, type RateLimit, rateLimits } from '../rate.model';
import { ConfirmButtonComponent } from './confirm-button.component';
import { areRight, injectRateChange, keepTyped, whenStored } from './rate-changes';

const unitForm = () =>
  new FormGroup({ price: unitPrice(), ...limitControls(), discounttemplateId: optional<number>() });

interface UnitRow {
  rate: Rate;
  fields: ReturnType<typeof unitForm>['controls'];
}

function unitRow(rate: Rate, before?: UnitRow): UnitRow {
  const form = unitForm();
  form.patchValue({ ...rate, discounttemplateId: rate.discountTemplate?.discounttemplateId ?? null });
  if (!rate.rateId) form.controls.discounttemplateId.disable();
  for (const [name, control] of Object.entries(form.controls))
    keepTyped<unknown>(control, before?.fields[name as keyof typeof form.controls]);
  return { rate, fields: form.controls };
}

const [earliest, latest, stayLength, downDays] = rateLimits;

/** The units of one group of the grid, each with its own rate. */
@Component({
  selector: 'app-rate-units',
  imports: [ConfirmButtonComponent, formParts, listParts, MatTooltip],
  templateUrl: './rate-units.component.html',
  styles: `
    @use 'cells';

    :host {
      display: block;
    }
    app-table {
      --cell-padding: 0.375rem;
    }
    tbody {
      background: var(--mat-sys-surface-container-lowest);
    }
    app-text-field {
      min-width: 6rem;
    }
    app-text-field.price {
      min-width: 8rem;
    }
    app-select-field {
      min-width: 9rem;
    }

    /* In a table the head of the column names the field. */
    @container (width >= 40rem) {
      .field ::ng-deep .mdc-notched-outline__notch {
        display: none;
      }
    }

    @container (width < 40rem) {
      td.figure {
        flex-basis: 100%;
      }
      /* It stands in the group's card, just above. */
      td.named {
        display: none;
      }
    }
  `,
})
export class RateUnitsComponent {
  readonly #change = injectRateChange();
  readonly #onNewest = injectOnNewest();
  readonly #rate = inject(RateTemplateService);
  protected readonly isAdmin = inject(LoginService).may('admin');
  protected readonly discounts = inject(DiscountService).templateList;
  protected readonly roomWord = inject(TranslationService).items['roomAlt'] || 'Room';

  readonly units = input.required<Rate[]>();
  readonly company = input.required<string>();
  /** Gives a unit's rate as it is stored now. */
  readonly newest = input.required<(rateId: number) => Observable<Rate | undefined>>();
  /** What the grid shows is out of date. */
  readonly changed = output();
  /** The same, where a colleague may have been quicker: it is asked for quietly. */
  readonly refused = output();
  readonly deleted = output<Rate>();

  protected readonly rows = linkedSignal<Rate[], UnitRow[]>({
    source: this.units,
    computation: (units, before) =>
      units.map((rate) =>
        unitRow(
          rate,
          before?.value.find((row) => row.rate.rateId && row.rate.rateId === rate.rateId),
        ),
      ),
  });
  protected readonly limits = [
    { ...earliest, head: 'Min Days' },
    { ...stayLength, head: 'Min Stay' },
    { ...latest, head: 'Max Days' },
    { ...downDays, head: 'Down Days' },
  ];
  protected readonly trunc = Math.trunc;

  protected async updateRate({ rate, fields: { price } }: UnitRow): Promise<void> {
    if (!rate.rateId || !areRight(price)) return;
    const [entered, settle] = [{ price: price.value }, whenStored(price)];
    const request = this.#onNewest(this.newest()(rate.rateId), (stored) => {
      checkSeen('Price', entered, rate, stored);
      return this.#rate.updateRate({ ...stored, ...entered, mode: 'noOverlap' });
    });
    if (!(await this.#change(request, 'Rate Grid Updated'))) return this.refused.emit();
    settle();
    Object.assign(rate, entered);
    this.changed.emit();
  }

  protected async updateMinMaxDayDown({ rate, fields }: UnitRow, { name, sentAs, caption }: RateLimit): Promise<void> {
    if (!rate.rateId || !areRight(fields[name])) return;
    const { value } = fields[name];
    const settle = whenStored(fields[name]);
    const request = this.#onNewest(this.newest()(rate.rateId), (stored) => {
      checkSeen(caption, { [name]: value }, rate, stored);
      return this.#rate.updateMinMaxDayDown({ rateIds: [rate.rateId!], [sentAs]: value });
    });
    if (!(await this.#change(request, 'Rates Updated'))) return this.refused.emit();
    settle();
    // The page isn't loaded again, and this table is drawn from it each time that it opens.
    for (const unit of [rate, ...this.units()]) if (unit.rateId === rate.rateId) unit[name] = value;
  }

  protected async linkDiscountTemplate({ rate, fields }: UnitRow): Promise<void> {
    const discounttemplateId = fields.discounttemplateId.value;
    const discountTemplate = { discounttemplateId };
    const request = this.#onNewest(this.newest()(rate.rateId!), (stored) => {
      checkSeen('Discount Template', { discountTemplate }, rate, stored);
      const body = { ...stored, discounttemplateId, discountTemplate };
      return discounttemplateId ? this.#rate.addDiscountToRate(body) : this.#rate.deleteDiscountFromRate(body);
    });
    const notice = discounttemplateId ? 'Discount Template Updated' : 'Discount Template Deleted';
    if (await this.#change(request, notice)) {
      fields.discounttemplateId.markAsPristine();
      this.changed.emit();
    } else {
      fields.discounttemplateId.reset(rate.discountTemplate?.discounttemplateId);
      this.refused.emit();
    }
  }
}
