/*
 * Keeps the building list's filter in a signal and searches with it. Every change, whether from
 * storage, the dialog or clearing, goes through apply, which merges it, stores the result and
 * starts the search. The service holds the found buildings, and the list view sorts them, with
 * parents sorted by name and not by id.
 */
import { Component, computed, inject, signal } from '@angular/core';

import type { BuildingRecord, BuildingSearchFilter } from '../../buildings/building.model';
import { BuildingService } from '../../buildings/building.service';
import { readStored, store } from '../../core/stored-input/preferences';
import { RoomsService } from '../../rooms/rooms.service';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { ListView } from '../../shared/lists/list-view';
import { buildingFilterKey, emptyBuildingFilter } from './building-filter';

const buildingStructureFilterDialog = lazyDialog(() => import('./building-structure-filter.dialog'));

/** Lists the buildings that match the filter. The filter is stored on this device. */
@Component({
  selector: 'app-building-structure',
  imports: [listParts],
  templateUrl: './building-structure.page.html',
})
export class BuildingStructureComponent {
  readonly #dialogs = injectDialogs();
  protected readonly service = inject(BuildingService);
  readonly #states = inject(RoomsService).getActiveFilterOptions();
  /**
   * Looks up names by id for parentOf. While the label is not loaded the map is empty, and it is
   * rebuilt when the values arrive.
   */
  readonly #names = computed(
    () => new Map(this.service.buildingLabel.values?.map(({ tagvalueId, valuename }) => [tagvalueId, valuename])),
  );

  protected readonly statuses = this.#states.map(({ value, label }) => [value, label]);
  /**
   * The first visit shows buildings without groups, unlike the empty filter. A stored filter
   * replaces this as soon as it is read.
   */
  protected readonly filter = signal({ ...emptyBuildingFilter(), onlyShowBuildings: true });
  protected readonly list = new ListView(this.service.found, {
    sortValues: {
      parent: (building) => this.parentOf(building),
      street: ({ address }) => address?.streetAddress1,
      city: ({ address }) => address?.city,
    },
  });
  protected readonly hasNone = computed(() => !this.service.buildingLabel.values?.length);
  /**
   * Conditions that are not in use give false, 0 or undefined and are dropped before joining. Two
   * chosen buildings and a city give "Filtered by building · Filtered by address". Name and active
   * are left out.
   */
  protected readonly filteredBy = computed(() => {
    const { onlyShowBuildings, buildings, labels, address } = this.filter();
    return [
      onlyShowBuildings && 'Only buildings, no groups of buildings',
      buildings.length && 'Filtered by building',
      labels.labels?.length && 'Filtered by labels',
      Object.values(address).some(Boolean) && 'Filtered by address',
    ]
      .filter(Boolean)
      .join(' · ');
  });

  constructor() {
    this.service.getBuildingLabel();
    // With nothing stored, the change is {}, so the first search still runs, with the initial
    // filter.
    void readStored<BuildingSearchFilter>(buildingFilterKey).then((stored = {}) => this.apply(stored));
  }

  protected apply(change: BuildingSearchFilter): void {
    // Has to come first, since storing and searching both read the merged filter. Keys missing
    // from the change keep their value.
    this.filter.update((filter) => ({ ...filter, ...change }));
    void store(buildingFilterKey, this.filter());
    this.service.searchBuildings(this.filter());
  }

  protected async openFilter(): Promise<void> {
    const chosen = await this.#dialogs.open(buildingStructureFilterDialog, this.filter());
    // Closing the dialog without a result leaves the filter alone and starts no search.
    if (chosen) this.apply(chosen);
  }

  /**
   * Keeps the name and the active states and empties the rest, so groups of buildings appear again
   * because onlyShowBuildings becomes false.
   */
  protected clearFilter(): void {
    const { name, active } = this.filter();
    this.apply({ ...emptyBuildingFilter(), name, active });
  }

  /**
   * A building without a parent looks up 0. An id that is not among the label's values gives
   * undefined.
   */
  protected parentOf({ parenttagvalueId }: BuildingRecord): string | undefined {
    return this.#names().get(parenttagvalueId ?? 0);
  }

  protected stateOf({ active }: BuildingRecord): string | undefined {
    // Converts the state first, so that a stored '1' also finds the option with the value 1.
    return this.#states.find(({ value }) => value === Number(active))?.label;
  }
}
