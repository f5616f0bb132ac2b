import { inject, Injectable, signal } from '@angular/core';
import { BehaviorSubject, forkJoin, map, type Observable, of, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { AppServerService } from '../../core/requests/app-server.service';
import { sendNow } from '../../core/requests/send-now';
import { basedOn, versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import type { LabelFilter } from '../../label-filter/label-filter.model';
import { recordAddresses } from '../record-addresses.model';
import type { BuildingTreeNode, GuestFilterMeta } from './filter-meta.model';
import type { RecordFilter } from './record-filters.model';

/** A filter for stays that was saved under a name, and that all users can choose. */
export interface SavedGuestFilter {
  lnksavedguestfilterId: number;
  savedguestfiltername: string;
  /** The filter as JSON text. Its member `labels` holds a complete label filter. */
  savedguestfilterobject: string;
}

/** The saved filter that the user has loaded, possibly to change it. */
export interface LoadedFilter {
  guestfilterName?: string;
  lnksavedguestfilterId?: number;
}

/** Parses the first entry of the reply to `setSavedFilter`. */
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

/** Loads and saves the named filters for stays, and loads the choices that the filter form offers. */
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

  /** The choices that the filter form offers. This is a signal, so templates follow its changes. */
  get filterMeta(): GuestFilterMeta {
    return this.#meta();
  }

  /** Reloads the saved filters and the choices of the filter form. */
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

  /** Loads a saved filter. It is the first entry of the reply. */
  setSavedFilter(lnksavedguestfilterId: number): Observable<SavedGuestFilter[]> {
    return this.#read({ lnksavedguestfilterId });
  }

  /**
   * Saves the filter under its `FilterName`. If this is still the name of the loaded filter, that filter is overwritten.
   * Otherwise a new one is created. Returns the filter with the fields that were added for saving.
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
