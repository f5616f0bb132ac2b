/*
 * Looks up the taxes for an address that the parent passes in as four inputs, and lists them with
 * their places and room types. Changes of the inputs are combined into one address, which is
 * requested after a short pause if it is complete enough. The rows arrive in a list of the shared
 * service, so this component has to empty it when the address becomes incomplete and when it is
 * destroyed itself.
 */
import { Component, computed, DestroyRef, inject, input } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { debounceTime } from 'rxjs';

import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { placeText, rateTitle } from './tax-rate.model';
import { TaxRateService } from './tax-rate.service';

/** Shows the taxes that apply at the address in the form above it. */
@Component({
  selector: 'app-tax-rates',
  imports: [LoadFailureComponent],
  template: `
    @if (list.failure()) {
      <h3>Taxes</h3>
      <app-load-failure what="taxes of this address" [lists]="[list]" />
    } @else if (list.rows().length) {
      <h3>Taxes</h3>
      <ul>
        @for (rate of list.rows(); track rate.taxrateId) {
          <li [class.expired-rate]="rate.expired">
            <strong>{{ rateTitle(rate) }}</strong>
            @if (rate.expired) {
              <span class="badge">Expired</span>
            }
            @for (place of rate.locations; track $index) {
              <div>{{ placeText(place) }}</div>
            }
            <div>{{ rate.roomTypeNames?.join(', ') }}</div>
          </li>
        }
      </ul>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    h3 {
      margin: 1rem 0 0.5rem;
      font: var(--mat-sys-title-small);
    }
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 0.5rem;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      padding: 0.5rem 0.75rem;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.5rem;
    }
    div,
    .expired-rate {
      color: var(--mat-sys-on-surface-variant);
    }
    .expired-rate {
      border-style: dashed;
    }
    .badge {
      margin-inline-start: 0.5rem;
    }
  `,
})
export class TaxRatesComponent {
  readonly #service = inject(TaxRateService);

  readonly city = input<string | null>();
  readonly zip = input<string | null>();
  readonly country = input<number | null>();
  readonly state = input<string | null>();

  /**
   * This list lives in the root service, so two instances of this component at the same time would
   * show the same rows.
   */
  protected readonly list = this.#service.buildingTaxRates;
  protected readonly rateTitle = rateTitle;
  protected readonly placeText = placeText;

  constructor() {
    // One object for all four inputs, so that changing several fields within the pause leads to a
    // single request.
    const address = computed(() => ({
      city: this.city(),
      zip: this.zip(),
      country: this.country(),
      state: this.state(),
    }));
    // takeUntilDestroyed has to come after debounceTime. When its source completes, debounceTime
    // emits the value it still holds, which would start a request for a form that is already gone.
    toObservable(address)
      .pipe(debounceTime(300), takeUntilDestroyed())
      .subscribe((place) => {
        // State and country are needed together with a city or a zip. The last condition also
        // makes getCustomerTaxRates choose buildingTaxRates; without city and zip it would load
        // the list of all the customer's rates instead.
        if (place.state && place.country && (place.city || place.zip)) this.#service.getCustomerTaxRates(place);
        else this.list.clear();
      });
    // Otherwise the next form with this component would begin with the taxes of the previous
    // address.
    inject(DestroyRef).onDestroy(() => this.list.clear());
  }
}
