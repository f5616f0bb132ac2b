/*
 * Turns calls from the rate pages into requests to the app server and returns their replies as
 * observables. Reads go through `#ask`. Changes to rates go through `#change`, which completes the
 * body and hands it to `#update`, where the version is added. A few methods subscribe themselves
 * through `#tell` and report the outcome as a notice, so their callers get nothing to wait for.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { map, type Observable } from 'rxjs';

import type { Country } from '../companies/company.model';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { basedOn, versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import type { LabelListValue } from '../labels/label.model';
import type { Rate, RateFilter, RateLimit, RateLocation, RatePage, RateTemplate, SavedRateFilter } from './rate.model';

export const rateTemplateListAddress = '/main/invoices/rates-templates/list';

const savedfiltertypeId = 4;

interface Structure {
  buildings?: number[];
  units?: number[];
}

/** Requests for the units' rates, rate templates, and saved filters. The service stores nothing. */
@Injectable({ providedIn: 'root' })
export class RateTemplateService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);

  /** Requests all rate templates, or those of one rate type. */
  getRateTemplate(ratetypeId?: number): Observable<RateTemplate[]> {
    return this.#ask('/rateTemplate/getRateTemplates', { ratetypeId });
  }

  /** Emits the text of the notice, as `backToList` needs it. So does the update. */
  addRateTemplate({ rate }: { rate: RateTemplate }): Observable<string> {
    // The customer's id goes into the nested `rate`, not beside it. The server's reply is dropped
    // in favour of the notice text.
    return this.#appServer
      .post('/rateTemplate/addRateTemplate', basedOn(rate, { rate: this.#own(rate) }))
      .pipe(map(() => 'Rate Template created'));
  }

  updateRateTemplate({ rate }: { rate: RateTemplate }): Observable<string> {
    // `#update` reads the version from the body it is given. That body is a new object around the
    // template, so `basedOn` relates it to the template first.
    return this.#update('updateRateTemplate', basedOn(rate, { rate: this.#own(rate) })).pipe(
      map(() => 'Rate Template updated'),
    );
  }

  /**
   * Starts the navigation and the notice without waiting for either, so the notice doesn't depend
   * on how the navigation ends.
   */
  backToList(notice: string): void {
    void this.#router.navigateByUrl(rateTemplateListAddress);
    void this.#notices.show(notice);
  }

  /**
   * `items` is the size of the page and `offset` its start. A caller that needs the rates in one
   * reply, such as the question before replacing rates, asks for a large page at offset 0.
   */
  groupRates(filter: RateFilter & { items: number; offset: number }): Observable<RatePage> {
    return this.#ask('/rateTemplate/groupRates', filter);
  }

  saveRate(rate: Rate): Observable<unknown> {
    return this.#appServer.post('/rateTemplate/addRates', this.#own(rate));
  }

  updateRate(body: Rate): Observable<unknown> {
    const { startdate, enddate } = body;
    // Cuts "2027-01-10T12:00:00.000Z" to "2027-01-10", but only if both dates are given. Otherwise
    // `days` is an empty value, spreading it adds nothing, and the dates in the body go out
    // unchanged.
    const days = startdate && enddate && { startdate: startdate.slice(0, 10), enddate: enddate.slice(0, 10) };
    return this.#change('updateRates', { ...body, ...days });
  }

  updatePrice(body: Rate): Observable<unknown> {
    return this.#change('updatePrice', body);
  }

  /**
   * The request uses the `sentAs` names of the limits, which differ from those in `Rate`:
   * `maxDownDays` is sent as `maxdaysdown`.
   */
  updateMinMaxDayDown(body: Rate & Partial<Record<RateLimit['sentAs'], number | null>>): Observable<unknown> {
    return this.#change('updateMinMaxDayDown', body);
  }

  deleteRates(body: Rate): Observable<unknown> {
    return this.#change('deleteRates', body);
  }

  addDiscountToRate(body: Rate): Observable<unknown> {
    return this.#change('addDiscountToRate', body);
  }

  deleteDiscountFromRate(body: Rate): Observable<unknown> {
    return this.#change('deleteDiscountFromRate', body);
  }

  /** Adds or removes a rate's discount without blocking the page. */
  setDiscount(rate: Rate): Observable<unknown> {
    // Null, an empty text and a missing id all mean "no discount" and lead to the delete request.
    const operation = rate.discounttemplateId ? 'addDiscountToRate' : 'deleteDiscountFromRate';
    return this.#appServer.updateBeside(`/rateTemplate/${operation}`, this.#own(listOfItself(rate)), versionOf(rate));
  }

  /** @public Use a `companyId` of null to remove the company. Not used by any page. */
  addCompanyToRate(body: Rate): Observable<unknown> {
    return this.#change('addCompanyToRate', body);
  }

  /** @public Not used by any page. */
  deleteCompanyFromRate(body: Rate): Observable<unknown> {
    return this.#change('deleteCompanyFromRate', body);
  }

  /** @public Not used by any page. */
  linkDiscountTemplate(structures: (Structure & { discounttemplateId: number })[]): void {
    this.#tell('addLinkedStructure', { structures }, 'Discount template saved');
  }

  /** @public Not used by any page. */
  deleteLinkedStructure(body: Structure): void {
    this.#tell('deleteLinkedStructure', body, 'Discount template saved');
  }

  /** @public Not used by any page. */
  updateCompany(body: Pick<Rate, 'rateIds' | 'companyId'>): void {
    this.#tell('updateCompany', body, 'Company added successfully');
  }

  getSavedRateFilters(): Observable<SavedRateFilter[]> {
    return this.#ask('/guestFilter/getGuestFilter', { savedfiltertypeId });
  }

  saveRateFilter(filter: RateFilter): Observable<unknown> {
    // The name goes out twice: as `savedguestfiltername` from the filter itself, and as
    // `FilterName`.
    const body = { ...filter, savedfiltertypeId, FilterName: filter.savedguestfiltername };
    return this.#appServer.post('/guestFilter/saveGuestFilter', this.#own(body));
  }

  /** The server finds the stored filter by its name. */
  updateRateFilter(filter: RateFilter): Observable<unknown> {
    const body = { ...filter, FilterName: filter.savedguestfiltername };
    return this.#appServer.update('/guestFilter/updateGuestFilter', this.#own(body), versionOf(filter));
  }

  getLocations(): Observable<{ locations?: RateLocation[] }> {
    return this.#ask('/rateTemplate/getLocations');
  }

  getBuildings(): Observable<LabelListValue[]> {
    return this.#ask('/tagging/getBuildingsFromBuildingStructureExtern');
  }

  /**
   * Sends no customer id, unlike the other lists requested here.
   */
  getCountries(): Observable<Country[]> {
    return this.#appServer.getURL('/country/getCountryList');
  }

  /**
   * Returns a copy, so the caller's object stays as it was. The id comes last and therefore wins
   * over a `customerId` in the body. It is read for each request, not kept from the time when the
   * service was created.
   */
  #own(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }

  #ask<T>(path: string, body: object = {}): Observable<T> {
    return this.#appServer.query(path, this.#own(body));
  }

  #update(operation: string, body: object): Observable<unknown> {
    return this.#appServer.update(`/rateTemplate/${operation}`, body, versionOf(body));
  }

  /**
   * A body with `rateIds` changes all of those rates at once; one with only `rateId` 6 is sent
   * with the list [6]. One of the two must be set, or the list would contain undefined.
   */
  #change(operation: string, body: Rate): Observable<unknown> {
    return this.#update(operation, this.#own(listOfItself(body)));
  }

  /**
   * Subscribes here, so the request is not left to the caller, who can't cancel it or react to its
   * end.
   */
  #tell(operation: string, body: object, notice: string): void {
    this.#update(operation, body).subscribe(this.#notices.outcome(notice));
  }
}

/** The server expects a list of ids in `rateIds`, even for a single rate. */
const listOfItself = (rate: Rate): Rate => ({ ...rate, rateIds: rate.rateIds ?? [rate.rateId!] });
