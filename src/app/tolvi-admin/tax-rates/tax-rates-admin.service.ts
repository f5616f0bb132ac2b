/*
 * Requests places and their tax rates, and sends new rates, through the shared operator requests.
 * The matches from `getTaxRates` are what `updateTaxRates` takes as its list of places.
 */
import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import { injectOperatorCalls } from '../operator-calls';
import type { TaxRateDefinition, TaxRateLocation, TaxRateMatch } from '../tolvi-admin.model';

@Injectable({ providedIn: 'root' })
export class TaxRatesAdminService {
  readonly #calls = injectOperatorCalls();

  /** Requests the places one level below the given place. */
  getTaxRateLocations(body: TaxRateLocation): Observable<TaxRateLocation[]> {
    return this.#calls.ask('getTaxRateLocations', body);
  }

  /**
   * `Required` means that each level must be named, so the caller sends null for the levels
   * without a choice.
   */
  getTaxRates(body: Required<TaxRateLocation> & { taxratetypeId: number }): Observable<TaxRateMatch[]> {
    return this.#calls.ask('getTaxRates', body);
  }

  updateTaxRates(
    body: TaxRateDefinition & { taxLocationList: TaxRateMatch[]; taxratetypeId: number },
  ): Observable<unknown> {
    // This goes through `post`, which passes no version along, unlike `update`.
    return this.#calls.post('updateTaxRates', body);
  }
}
