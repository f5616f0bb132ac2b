/*
 * Keeps the list of saved views, applies a chosen one to the dashboard and stores the choice on
 * the device. A view is a text with a configuration and usually a filter; it is parsed first, then
 * its configuration is saved, and only after that succeeds does it become the current view. Two
 * ids track this: the selected one changes at once, the current one only on success. Saving a view
 * loads the list again and then applies a view from it, so both ids always refer to rows of that
 * list.
 */
import { computed, DestroyRef, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, firstValueFrom, type Observable, skip, tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { forget, readStored, store } from '../../core/stored-input/preferences';
import type { DashboardConfigurationOption, DashboardPreset, DashboardRoomFilter } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { withDefaults } from '../room-filter';

const currentKey = 'currentDashboardPreset';

export type ViewOptions = Pick<DashboardPreset, 'savedguestfiltername' | 'readOnly'>;

interface ViewContent {
  config: DashboardConfigurationOption[];
  filter?: Partial<DashboardRoomFilter>;
}

/** Parses a saved view. Undefined if the text is invalid. */
export function readView(text: string): ViewContent | undefined {
  try {
    const stored: unknown = JSON.parse(text);
    // The text may also be a bare list, which is then the configuration of a view without a
    // filter. Values of another shape make the destructuring or the call of every() throw, which
    // the catch turns into undefined.
    const { config, filter } = (Array.isArray(stored) ? { config: stored } : stored) as ViewContent;
    // Each entry needs a property name, but an empty list passes. A missing filter is fine.
    const isSound = config.every(({ propertyName }) => propertyName) && typeof (filter ?? {}) === 'object';
    return isSound ? { config, filter } : undefined;
  } catch {
    return undefined;
  }
}

/** Loads and saves views of the timeline, and remembers which one is in use on this device. */
@Injectable()
export class SavedViews {
  readonly #dashboard = inject(DashboardService);
  readonly #destroyed = inject(DestroyRef);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  /**
   * The view whose configuration was last applied successfully. It is private, so that only
   * loading and deleting can change it.
   */
  readonly #currentId = signal<number | undefined>(undefined);

  readonly availablePresets = new LoadedList(() => this.#dashboard.getDashboardConfigPresets());
  readonly selectedId = signal<number | undefined>(undefined);
  /** The view that is selected in the menu. It differs from the current view if it couldn't be loaded. */
  readonly selected = computed(() => this.#withId(this.selectedId()));
  readonly current = computed(() => this.#withId(this.#currentId()));
  /**
   * A view without an owner counts as one's own. Both ids are converted, so that a number and a
   * numeric text compare as equal.
   */
  readonly isOthers = computed(() => {
    const owner = this.selected()?.userId;
    return Boolean(owner) && Number(owner) !== Number(this.#login.user.userId);
  });

  /** Loads the list of views, and then the view with this name. Without a name, the last used view is loaded. */
  async refreshPresets(name?: string): Promise<void> {
    // The subscription has to exist before the list is loaded, and the first emission is skipped,
    // so that the wait is for a later one. If the service is destroyed meanwhile, the default
    // value ends the wait without an error.
    const answer = this.availablePresets.stream.pipe(skip(1), takeUntilDestroyed(this.#destroyed));
    const listed = firstValueFrom(answer, { defaultValue: undefined });
    this.availablePresets.load();
    const [views, stored] = [await listed, await readStored<DashboardPreset>(currentKey)];
    if (!views || (name === undefined && !stored)) return;
    // The stored view serves only for its id. Its content is taken from the new list, so changes
    // made elsewhere are picked up and a deleted view is noticed.
    const wanted = name === undefined ? this.#withId(stored!.lnksavedguestfilterId) : this.named(name);
    if (wanted) return this.loadSelectedPreset(wanted.lnksavedguestfilterId);
    // An unknown name ends quietly and keeps the remembered view. Only a remembered view that is
    // gone is reported and forgotten.
    if (name !== undefined) return;
    void this.#notices.show('Preset can not be loaded');
    await forget(currentKey);
  }

  named(name: string): DashboardPreset | undefined {
    return this.availablePresets.rows().find(({ savedguestfiltername }) => savedguestfiltername === name);
  }

  /** Loads a view. It replaces the configuration and the filter, but not the period. */
  loadSelectedPreset(id: number): void {
    // This has to come first, because the next line finds the view through the selected id. If the
    // view can't be read, the id stays selected, so the view can still be deleted in the menu.
    this.selectedId.set(id);
    const view = this.selected();
    const content = view && readView(view.savedguestfilterobject);
    if (!content) return void this.#notices.show('Preset can not be loaded');
    this.#dashboard.saveDashboardConfig(content.config).subscribe({
      next: () => {
        this.#currentId.set(id);
        void store(currentKey, view);
        // The location filter isn't taken from the view; the present one stays. A view without a
        // filter leaves the whole filter as it is.
        const { locationFilter } = this.#dashboard.roomViewFilter();
        if (content.filter) this.#dashboard.roomViewFilter.set(withDefaults({ ...content.filter, locationFilter }));
        this.#dashboard.reload();
      },
      // The configuration wasn't saved, so the selection returns to the view still in use.
      error: (failure: unknown) => {
        this.selectedId.set(this.#currentId());
        this.#notices.failed(failure);
      },
    });
  }

  /** Saves the present configuration and filter as a view. Without an id, a new view is created. */
  saveDashboardPreset(options: ViewOptions, id?: number): Observable<unknown> {
    // Deferred, so that configuration and filter are read at the time of subscribing, and a
    // missing configuration arrives as an error of the observable instead of an exception at the
    // call.
    return defer(() => {
      const configuration = this.#dashboard.configuration.rows();
      if (!configuration.length) throw new Error("The configuration hasn't been loaded, so no view can be saved.");
      return this.#dashboard.saveDashboardPreset(configuration, this.#dashboard.roomViewFilter(), options, id);
    }).pipe(
      tap(() => {
        void this.#notices.show('View Saved');
        // A new view is found by its name, because its id isn't known here. After a change to an
        // existing view, the remembered view is loaded again.
        void this.refreshPresets(id ? undefined : options.savedguestfiltername);
      }),
    );
  }

  deletePreset({ lnksavedguestfilterId: id }: DashboardPreset): void {
    this.#dashboard.deleteDashboardPreset(id).subscribe({
      next: () => {
        // If the current view is deleted, it must also be forgotten on the device, or the next
        // visit would look for it in vain. The configuration and filter it has set remain.
        if (id === this.#currentId()) {
          this.#currentId.set(undefined);
          void forget(currentKey);
        }
        this.selectedId.set(this.#currentId());
        this.availablePresets.load();
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  #withId(id: number | undefined): DashboardPreset | undefined {
    return this.availablePresets.rows().find(({ lnksavedguestfilterId }) => lnksavedguestfilterId === id);
  }
}
