/*
 * Offers the buildings by name in a picker. The fields share the service's list `choosable`, which
 * the constructor loads. If the chosen id isn't in that list, for example because the building is
 * inactive, an effect requests this building separately and remembers it, so that its name can be
 * shown.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { withRows } from '../core/requests/loaded-list';
import { injectSetUpAddress } from '../record-views/set-up-address';
import { byText } from '../shared/lists/by-text';
import { Picker } from '../shared/pickers/picker';
import { PickerComponent } from '../shared/pickers/picker.component';
import type { BuildingRecord } from './building.model';
import { BuildingService } from './building.service';

/** Selects a building. The value is its `tagvalueId`. */
@Component({
  selector: 'app-building-select',
  imports: [PickerComponent],
  template: `
    <app-picker
      offersAll
      noneText="--"
      icon="apartment"
      [picker]="this"
      [label]="label().tagName || 'Building'"
      [hint]="isUndefined() ? 'Building Label Not Defined' : ''"
      [link]="addressOf(row()?.tagvalueId)"
    />
  `,
})
export class BuildingSelectComponent extends Picker<BuildingRecord> {
  readonly #service = inject(BuildingService);
  readonly #all = this.#service.choosable;
  protected readonly addressOf = injectSetUpAddress('buildings');
  /**
   * The source is a `BehaviorSubject`, which emits at once, as `requireSync` demands. The label is
   * therefore never undefined, but it can be an empty object.
   */
  protected readonly label = toSignal(this.#service._buildingLabel, { requireSync: true });

  readonly list = withRows(
    this.#all,
    computed(() => this.#all.rows().toSorted(byText(({ valuename }) => valuename))),
  );
  /**
   * The label is also empty before it has loaded, so the hint additionally waits for a list that
   * has finished loading without any building.
   */
  protected readonly isUndefined = computed(
    () => !this.label().tagId && !this.list.loading() && !this.list.rows().length,
  );

  constructor() {
    super();
    // While the list is loading, another field doesn't cause a second request. Otherwise a new
    // field loads the list again.
    if (this.#all.loading()) this.#all.loadOnce();
    else this.#all.load();
    effect((onCleanup) => {
      const id = Number(this.value());
      // Only a loaded list can show that the building is missing. `row` is read untracked, so the
      // effect depends on the value and the loading state, not on what `remember` changes.
      if (!id || this.#all.loading() || untracked(this.row)) return;
      const request = this.#service.getBuildings([id]).subscribe({
        next: ([building]) => building && this.remember(building),
        error: console.error,
      });
      // Runs when the value changes or the field is destroyed, so a late reply for an earlier id
      // is dropped.
      onCleanup(() => request.unsubscribe());
    });
  }

  protected choiceOf({ tagvalueId, valuename }: BuildingRecord) {
    return { id: tagvalueId, text: valuename ?? '' };
  }

  /** Buildings that are only for options appear in the full list, but not in search results. */
  protected override offers({ active }: BuildingRecord): boolean {
    return !this.typed() || Number(active) === 1;
  }
}
