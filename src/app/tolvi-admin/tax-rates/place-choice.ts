import { inject } from '@angular/core';
import { firstValueFrom, map, type Observable, of, tap } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { optional } from '../../shared/forms/controls';
import { placeLevels } from '../tolvi-admin.model';
import { nextPlace, type PlacePath } from './place-walk';
import { TaxRatesAdminService } from './tax-rates-admin.service';

/** The four select fields for a place. Each offers the places within the choice above it. */
export class PlaceChoice {
  readonly #service = inject(TaxRatesAdminService);
  readonly #known = new Map<string, string[]>();

  readonly levels = ['State', 'County', 'City', 'Zip Code'].map((label) => ({
    label,
    control: optional(),
    names: new LoadedList((above: readonly (string | null)[]) => this.#namesIn(above)),
  }));

  constructor() {
    this.#show([]);
  }

  get path(): PlacePath {
    return this.levels.flatMap(({ control }) => control.value ?? []);
  }

  /** Call it after a choice at this level. It clears the choices at the levels below. */
  chosenAt(level: number): void {
    this.#show(this.levels.slice(0, level + 1).flatMap(({ control }) => control.value ?? []));
    if (!this.path.length) this.levels[1]!.names.load([null]);
  }

  /** Selects the next place. Returns false if there is none; then the selection is empty. */
  async walkOn(): Promise<boolean> {
    const next = await nextPlace(this.path, (above) => firstValueFrom(this.#namesIn(above)));
    this.#show(next ?? []);
    return next !== undefined;
  }

  #show(path: PlacePath): void {
    for (const [level, { control, names }] of this.levels.entries()) {
      control.setValue(path[level] ?? null);
      names.clear();
      if (level <= path.length) names.load(path.slice(0, level));
    }
  }

  #namesIn(above: readonly (string | null)[]): Observable<string[]> {
    const key = JSON.stringify(above);
    const known = this.#known.get(key);
    if (known) return of(known);
    return this.#service
      .getTaxRateLocations(Object.fromEntries(above.map((name, level) => [placeLevels[level]!, name])))
      .pipe(
        map((rows) => [...new Set(rows.flatMap((row) => row[placeLevels[above.length]!] ?? []))]),
        tap((names) => this.#known.set(key, names)),
      );
  }
}
