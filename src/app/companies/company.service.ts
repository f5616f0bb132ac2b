import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BehaviorSubject, debounceTime, EMPTY, type Observable, Subject, throttleTime } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { type Label, ModuleId } from '../labels/label.model';
import type { CompanyRecord, CompanyType, Country, PaymentTerm } from './company.model';

/**
 * Requests for companies and related lists. Each company page has its own instance, which starts with empty lists. All other
 * components share one.
 */
@Injectable({ providedIn: 'root' })
export class CompanyService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #reload = new Subject<void>();

  readonly companyList = new LoadedList(() => this.#ask<CompanyRecord[]>('/company/getCompanyList/'));
  readonly companies = this.companyList.stream;
  readonly companyTypeList = new LoadedList(() => this.#appServer.getURL<CompanyType[]>('/company/getCompanyType/'));
  readonly paymenttermList = new LoadedList(() => this.#appServer.getURL<PaymentTerm[]>('/company/getpaymentTerm/'));
  readonly CountryList = new LoadedList(() => this.#appServer.getURL<Country[]>('/country/getCountryList/'));
  readonly labels = new BehaviorSubject<Label[]>([]);

  constructor() {
    const ended = takeUntilDestroyed<void>(inject(DestroyRef));
    this.#reload
      .pipe(
        // All pickers of a form ask as they are drawn; one answer serves them, and those of a long form get a few.
        debounceTime(0),
        throttleTime(1000, undefined, { leading: true, trailing: true }),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.companyList.load());
    this.#login.sessionEnded.pipe(ended).subscribe(() => this.labels.next([]));
    this.#login.sessionStarted.pipe(ended).subscribe(() => this.#load());
    this.#load();
  }

  getCompany(): void {
    this.#reload.next();
  }

  /** Requests a company with all details. It is the first entry of the list. */
  getEditCompanyDetails(companyId: number): Observable<CompanyRecord[]> {
    return companyId ? this.#ask('/company/getUpdatedCompany/', { companyId }) : EMPTY;
  }

  getCompanyType(): void {
    this.companyTypeList.loadOnce();
  }

  getpaymentTerm(): void {
    this.paymenttermList.loadOnce();
  }

  getCountryList(): void {
    this.CountryList.loadOnce();
  }

  getCompanyLabels(): void {
    const path = `/management/getAllLabelsForCustomer?customerId=${this.#login.user.customerId}&tagTypeId=3&moduleId=${ModuleId.company}`;
    this.#appServer.getURL<Label[]>(path).subscribe({
      next: (labels) => this.labels.next(labels.filter(({ moduleId }) => moduleId.includes(ModuleId.company))),
      error: (failure: unknown) => console.error(failure),
    });
  }

  /** Creates a company. `insertId` in the reply is its id. */
  createCompany(company: Omit<CompanyRecord, 'companyId'>): Observable<{ insertId: number }> {
    return this.#appServer.post('/company/addCompany/', this.#own(company));
  }

  editCompanyIntern(company: CompanyRecord, companyId: number): Observable<unknown> {
    const changed = this.#own({ ...company, companyId, updateAll: true });
    return this.#appServer.update('/company/editCompanyIntern/', changed, versionOf(company));
  }

  #load(): void {
    if (!this.#login.user.customerId) return;
    this.getCompany();
    this.getCompanyLabels();
  }

  /** Sends a request without blocking the page. */
  #ask<T>(path: string, body: object = {}): Observable<T> {
    return this.#appServer.query<T>(path, this.#own(body));
  }

  #own(body: object): object {
    return { ...body, customerId: this.#login.user.customerId };
  }
}
