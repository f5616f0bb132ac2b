import { Component, computed, inject, input, output } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatTooltip } from '@angular/material/tooltip';

import { LoginService } from '../../core/login.service';
import { TranslationService } from '../../core/translation.service';
import { optional } from '../../shared/forms/controls';
import { formParts } from '../../shared/forms/form-parts';
import { listParts } from '../../shared/lists/list-parts';
import { DiscountService } from '../discount.service';
import { limitControls, unitPrice } from '../rate-controls';
import { RateTemplateService } from '../rate-template.service';
import { type Rate, type RateLimit, rateLimits } from '../rate.model';
import { ConfirmButtonComponent } from './confirm-button.component';
import { areRight, injectRateChange } from './rate-changes';

function unitRow(rate: Rate) {
  const form = new FormGroup({ price: unitPrice(), ...limitControls(), discounttemplateId: optional<number>() });
  form.patchValue({ ...rate, discounttemplateId: rate.discountTemplate?.discounttemplateId ?? null });
  if (!rate.rateId) form.controls.discounttemplateId.disable();
  return { rate, fields: form.controls };
}

type UnitRow = ReturnType<typeof unitRow>;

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
  readonly #rate = inject(RateTemplateService);
  protected readonly isAdmin = inject(LoginService).may('admin');
  protected readonly discounts = inject(DiscountService).templateList;
  protected readonly roomWord = inject(TranslationService).items['roomAlt'] || 'Room';

  readonly units = input.required<Rate[]>();
  readonly company = input.required<string>();
  /** What the grid shows is out of date. */
  readonly changed = output();
  readonly deleted = output<number[]>();

  protected readonly rows = computed(() => this.units().map(unitRow));
  protected readonly limits = [
    { ...earliest, head: 'Min Days' },
    { ...stayLength, head: 'Min Stay' },
    { ...latest, head: 'Max Days' },
    { ...downDays, head: 'Down Days' },
  ];
  protected readonly trunc = Math.trunc;

  protected async updateRate({ rate, fields: { price } }: UnitRow): Promise<void> {
    if (!rate.rateId || !areRight(price)) return;
    const request = this.#rate.updateRate({ ...rate, price: price.value, mode: 'noOverlap' });
    if (await this.#change(request, 'Rate Grid Updated')) this.changed.emit();
  }

  protected async updateMinMaxDayDown({ rate, fields }: UnitRow, { name, sentAs }: RateLimit): Promise<void> {
    if (!rate.rateId || !areRight(fields[name])) return;
    const request = this.#rate.updateMinMaxDayDown({ rateIds: [rate.rateId], [sentAs]: fields[name].value });
    if (!(await this.#change(request, 'Rates Updated'))) return;
    fields[name].markAsPristine();
    // The page isn't loaded again, and this table is drawn from it each time that it opens.
    rate[name] = fields[name].value;
  }

  protected async linkDiscountTemplate({ rate, fields }: UnitRow): Promise<void> {
    const discounttemplateId = fields.discounttemplateId.value;
    const body = { ...rate, discounttemplateId, discountTemplate: { discounttemplateId } };
    const isStored = await (discounttemplateId
      ? this.#change(this.#rate.addDiscountToRate(body), 'Discount Template Updated')
      : this.#change(this.#rate.deleteDiscountFromRate(body), 'Discount Template Deleted'));
    if (isStored) this.changed.emit();
    else fields.discounttemplateId.reset(rate.discountTemplate?.discounttemplateId);
  }
}
