/*
 * Supplies the data for the table of a group's units, in which the limits, the price and the
 * discount of each rate can be edited. The component loads nothing itself: the units, the name of
 * the company and the function for loading the newest version come in from the parent, and saving
 * and deleting are reported back through outputs.
 */
import { Component, inject, input, output } from '@angular/core';

import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { FieldHintPipe } from '../../shared/fields/field-hint.pipe';
import { listParts } from '../../shared/lists/list-parts';
import { type Rate, rateLimits } from '../rate.model';
import { RateDiscountComponent } from './rate-discount.component';
import type { NewestRate } from './rate-field';
import { RateNumberComponent } from './rate-number.component';

/**
 * Relies on the order of rateLimits. If that order changes, the headings below would end up on the
 * wrong limits without a type error.
 */
const [earliest, latest, stayLength, downDays] = rateLimits;

/** The units of a group in the grid, with the rate of each. */
@Component({
  selector: 'app-rate-units',
  imports: [FieldHintPipe, listParts, RateDiscountComponent, RateNumberComponent],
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
    app-rate-number {
      min-width: 6rem;
    }
    app-rate-number.price {
      min-width: 8rem;
    }
    app-rate-discount {
      min-width: 9rem;
    }

    /* In a table, the column header already contains the caption. */
    @container (width >= 40rem) {
      .field ::ng-deep .mdc-notched-outline__notch {
        display: none;
      }
    }

    @container (width < 40rem) {
      td.figure {
        flex-basis: 100%;
      }
      /* The group's card, directly above, already shows it. */
      td.named {
        display: none;
      }
    }
  `,
})
export class RateUnitsComponent {
  protected readonly isAdmin = inject(LoginService).may('admin');
  /**
   * The word "Room" is used if the translation is missing, and also if it is empty.
   */
  protected readonly roomWord = inject(TranslationService).items['roomAlt'] || 'Room';

  readonly units = input.required<Rate[]>();
  readonly company = input.required<string>();
  /**
   * Passed on to the editors of the fields, which use it to load the stored rate.
   */
  readonly newest = input.required<NewestRate>();
  readonly saved = output();
  /**
   * Carries the rate to be deleted, because the parent has to know which one is meant, while saved
   * needs no value.
   */
  readonly deleted = output<Rate>();

  /**
   * The columns appear in this order, which puts the stay length before the latest day, unlike
   * rateLimits. Each entry is a copy with a short heading added, so the shared limits stay
   * unchanged and keep their own caption.
   */
  protected readonly limits = [
    { ...earliest, head: 'Min Days' },
    { ...stayLength, head: 'Min Stay' },
    { ...latest, head: 'Max Days' },
    { ...downDays, head: 'Down Days' },
  ];
  /**
   * Templates can't reach global objects such as Math, so the function is offered as a field.
   */
  protected readonly trunc = Math.trunc;
}
