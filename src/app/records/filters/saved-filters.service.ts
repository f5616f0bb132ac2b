import { inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject, forkJoin, map, type Observable, of, tap } from 'rxjs';

import { AppServerService } from '../../core/app-server.service';
import { LoginService } from '../../core/login.service';
import { NoticeService } from '../../core/notices/notice.service';
import { sendNow } from '../../core/send-now';
import { basedOn, versionOf } from '../../core/version.model';
import type { LabelFilter } from '../../label-filter/label-filter.model';
import { recordAddresses } from '../record-addresses.model';
import type { BuildingTreeNode, GuestFilterMeta } from './filter-meta.model';
import type { RecordFilter } from './record-filters.model';

/** A stay filter that everybody can choose by its name. */
export interface SavedGuestFilter {
  lnksavedguestfilterId: number;
  savedguestfiltername: string;
  /** JSON text of the filter; its `labels` is a whole label filter. */
  savedguestfilterobject: string;
}

/** The saved filter that somebody has loaded, to change it or as it is. */
export interface LoadedFilter {
  guestfilterName?: string;
  lnksavedguestfilterId?: number;
}

/** The first entry of what `setSavedFilter` gives, taken apart. */
export function readSavedFilter([entry]: SavedGuestFilter[]): {
  loaded: LoadedFilter;
  filter: RecordFilter;
  labels: LabelFilter;
} {
  if (!entry) throw new Error('This filter does not exist any more');
  const { labels, ...filter } = JSON.parse(entry.savedguestfilterobject) as Omit<RecordFilter, 'labels'> & {
    labels?: LabelFilter;
  };
  const { savedguestfiltername: guestfilterName, lnksavedguestfilterId } = entry;
  return {
    loaded: basedOn(entry, { guestfilterName, lnksavedguestfilterId }),
    filter,
    labels: labels ?? { labels: [] },
  };
}

const nothingOffered: GuestFilterMeta = { buildingTags: [], customers: [], instanceTypes: [] };

/** Stay filters saved by name, and what a stay filter offers. */
@Injectable({ providedIn: 'root' })
export class SavedFiltersService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #meta = signal(nothingOffered);

  readonly savedFilters = new BehaviorSubject<SavedGuestFilter[]>([]);
  readonly buildingData = new BehaviorSubject<BuildingTreeNode[]>([]);

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.savedFilters.next([]);
      this.#offer(nothingOffered);
    });
  }

  /** Reading it in a template follows its changes. */
  get filterMeta(): GuestFilterMeta {
    return this.#meta();
  }

  /** Both lists anew. */
  load(): Observable<unknown> {
    return forkJoin([this.getSavedFilters(), this.filterMetaData()]);
  }

  getSavedFilters(): Observable<SavedGuestFilter[]> {
    return sendNow(this.#read({}).pipe(tap((filters) => this.savedFilters.next(filters))));
  }

  filterMetaData(): Observable<GuestFilterMeta> {
    const path = `/guestFilter/getGMFilterMetaData/?customerId=${this.#login.user.customerId}`;
    return sendNow(this.#appServer.getURL<GuestFilterMeta>(path).pipe(tap((meta) => this.#offer(meta))));
  }

  /** A list whose first entry is the saved filter. */
  setSavedFilter(lnksavedguestfilterId: number): Observable<SavedGuestFilter[]> {
    return this.#read({ lnksavedguestfilterId });
  }

  /**
   * Saves the filter under its `FilterName`: over the loaded one, when it kept that one's name, else as a new one.
   * Gives the filter with what it is saved with.
   */
  saveGuestFilter(filter: RecordFilter, loaded: LoadedFilter, labels: LabelFilter): Observable<RecordFilter> {
    const { customerId, userId } = this.#login.user;
    const marked = { ...filter, customerId, userId, labels: labels.labels };
    if (loaded.guestfilterName === filter.FilterName) {
      const changed = { ...marked, lnksavedguestfilterId: loaded.lnksavedguestfilterId };
      return this.#appServer.update('/guestFilter/updateGuestFilter', { ...changed, labels }, versionOf(loaded)).pipe(
        tap(() => void this.#notices.show('Guest Filter Updated')),
        map(() => changed),
      );
    }
    if (this.savedFilters.value.some(({ savedguestfiltername }) => savedguestfiltername === filter.FilterName)) {
      void this.#notices.show('Filter Name already exists');
      return of(marked);
    }
    return this.#appServer.post('/guestFilter/saveGuestFilter', { ...marked, labels }).pipe(
      tap(() => void this.#notices.show('Guest Filter Saved')),
      map(() => marked),
    );
  }

  #read(body: object): Observable<SavedGuestFilter[]> {
    return this.#appServer.query(recordAddresses.savedFilters, { ...body, customerId: this.#login.user.customerId });
  }

  #offer(meta: GuestFilterMeta): void {
    this.#meta.set(meta);
    this.buildingData.next(meta.buildingTags ?? []);
  }
}
