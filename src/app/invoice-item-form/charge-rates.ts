/*
 * Turns each charge into a JSON string that is both the request and the key of its cached answer.
 * New strings or a retry load what the cache lacks, and each resulting state object makes the
 * signals read the cache again. An instance must be created in an injection context, because it
 * uses `inject` and `takeUntilDestroyed`.
 */
import { computed, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  first,
  firstValueFrom,
  map,
  of,
  startWith,
  switchMap,
  timer,
} from 'rxjs';

import { failureText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import type { Charge, InvoiceItem, TaxedPeriod, TaxRate } from '../invoices/invoice-item.model';
import { InvoicesService } from '../invoices/invoices.service';

/**
 * In milliseconds. A newer set of requests within this time cancels the older one before it is
 * sent.
 */
const typingPause = 150;

/** Loads the tax rates for an item's charges. It loads them again whenever the stay, the period or a payee changes. */
export class ChargeRates {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(InvoicesService);
  readonly #item: Signal<InvoiceItem>;
  /**
   * Needs an initial value, because `combineLatest` emits nothing until each source has emitted.
   */
  readonly #retries = new BehaviorSubject(undefined);
  /** Loaded tax rates by request, so the same request isn't sent twice. */
  readonly #known = new Map<string, TaxRate[]>();

  /**
   * Two charges with the same payee share one request. The custom `equal` stops edits that leave
   * the requests unchanged, such as a new price, from starting a load.
   */
  readonly #requests = computed(
    () => [...new Set(this.#item().charges.flatMap((charge) => this.#requestFor(charge) ?? []))],
    { equal: (a, b) => a.join() === b.join() },
  );
  readonly #state: Signal<{ failure: string }>;

  readonly failure = computed(() => this.#state().failure);
  /**
   * A failure ends the waiting, so `settled` also resolves when loading has failed.
   */
  readonly pending = computed(() => !this.#state().failure && this.#requests().some((asked) => !this.#rates(asked)));
  readonly #pending$;

  constructor(item: Signal<InvoiceItem>) {
    this.#item = item;
    const answers = combineLatest([toObservable(this.#requests), this.#retries]).pipe(
      switchMap(([requests]) => this.#ask(requests.filter((asked) => !this.#known.has(asked)))),
      takeUntilDestroyed(),
    );
    this.#state = toSignal(answers, { initialValue: { failure: '' } });
    this.#pending$ = toObservable(this.pending);
  }

  of(charge: Charge): TaxRate[] {
    return this.#rates(this.#requestFor(charge)) ?? [];
  }

  retry(): void {
    this.#retries.next(undefined);
  }

  /** Waits until the tax rates have been loaded. */
  async settled(): Promise<void> {
    // The observable can replay an outdated value, so the signal itself is checked.
    if (this.pending()) await firstValueFrom(this.#pending$.pipe(first(() => !this.pending())));
  }

  #rates(request: string | undefined): TaxRate[] | undefined {
    // The map isn't a signal. Reading the state makes callers recompute after each load.
    this.#state();
    return request ? this.#known.get(request) : undefined;
  }

  #ask(requests: string[]) {
    // The new state also clears an earlier failure.
    if (!requests.length) return of({ failure: '' });
    const askFor = (request: string) =>
      this.#service
        .getTaxratesForGuest(JSON.parse(request) as TaxedPeriod)
        .pipe(map((rates) => this.#known.set(request, rates)));
    // Each answer is cached on arrival, so after a partial failure a retry asks only for the rest.
    // The error is caught in here, which keeps the outer stream alive for that retry.
    return timer(typingPause).pipe(
      switchMap(() => combineLatest(requests.map(askFor))),
      map(() => ({ failure: '' })),
      catchError((failure: unknown) => {
        this.#notices.failed(failure);
        return of({ failure: failureText(failure) });
      }),
      startWith({ failure: '' }),
    );
  }

  #requestFor({ payeeId }: Charge): string | undefined {
    const item = this.#item();
    // Without a request, `of` returns an empty list and nothing is pending.
    if (!item.taxable || !payeeId || !item.startdate || !item.enddate) return undefined;
    return JSON.stringify({
      // Taxes follow the place where the guest lives, whoever pays.
      customerguestinstanceId: item.assignedguestinstanceId ?? item.customerguestinstanceId,
      startDate: item.startdate,
      endDate: item.enddate,
      payeeId,
      // The last day is billed or not depending on these two fields.
      pricetypeId: item.pricetypeId ?? undefined,
      invoiceenddate: item.invoiceenddate ?? undefined,
    } satisfies TaxedPeriod);
  }
}
