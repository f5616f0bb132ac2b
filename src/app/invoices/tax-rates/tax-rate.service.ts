import { inject, Injectable } from '@angular/core';
import type { Observable } from 'rxjs';

import type { Country } from '../../companies/company.model';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type { TaxRate } from '../invoice-item.model';
import type { TaxAddress, TaxRateSearch } from './tax-rate.model';

/** Requests for the customer's tax rates and for the taxes at an address. */
@Injectable({ providedIn: 'root' })
export class TaxRateService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #ratesAt = (filter: TaxAddress) => this.#ask('/invoices/getCustomerTaxRates', filter);

  readonly taxRates = new LoadedList(this.#ratesAt);
  readonly buildingTaxRates = new LoadedList(this.#ratesAt);
  readonly countryList = new LoadedList(() => this.#appServer.getURL<Country[]>('/country/getCountryList'));

  /** Creates or changes a tax rate. The result "Message Sent" means that the system's operators will check it first. */
  addTaxRate(rate: Partial<TaxRate>): Observable<{ result?: string }> {
    return this.#appServer.post('/invoices/saveTaxRate', {
      ...rate,
      customerId: this.#login.user.customerId,
      asOf: versionOf(rate),
    });
  }

  getCustomerTaxRates(filter: TaxAddress = {}): void {
    (filter.city || filter.zip ? this.buildingTaxRates : this.taxRates).load(filter);
  }

  getAllCustomerTaxRate(filter: Partial<TaxRateSearch> = {}): Observable<TaxRate[]> {
    return this.#ask('/invoices/getAllCustomerTaxRates', filter);
  }

  /** @public Not used by any page. */
  getTaxRates(body: TaxAddress): Observable<TaxRate[]> {
    return this.#appServer.query('/invoices/getTaxrates', body);
  }

  /** @public Not used by any page. */
  importTaxRates(body: { taxrates: Partial<TaxRate>[] }): Observable<unknown> {
    return this.#appServer.post('/invoices/importTaxrates', body);
  }

  getCountries(): void {
    this.countryList.loadOnce();
  }

  #ask(path: string, filter: TaxAddress | Partial<TaxRateSearch>): Observable<TaxRate[]> {
    return this.#appServer.query(path, { ...filter, customerId: this.#login.user.customerId });
  }
}
