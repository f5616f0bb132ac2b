import { afterNextRender, Component, computed, ElementRef, inject, Injector, input, output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { MatMenuModule } from '@angular/material/menu';

import { injectDialogs, lazyDialog } from '../../../shared/dialogs/dialogs';
import { orderParts } from '../../../shared/lists/orderable';
import type { Move } from '../../../shared/lists/ordering';
import type { Slice, SliceField, Zone } from '../../pivot.model';
import type { DataField, DataSet } from '../sheet/data-set';
import { aggregationsFor, Measure } from '../sheet/measure';
import { fieldsIn, moved, replaced, zones } from '../sheet/slice';

const membersDialog = lazyDialog(() => import('./members.dialog'));

/** A field as it is shown in a zone, or without a zone in the list of all fields. */
interface Chip {
  /** Identifies the field within its zone. */
  key: string;
  zone?: Zone;
  entry: SliceField;
  /** The data of the field. Undefined if it doesn't exist in the data. */
  field?: DataField;
  caption: string;
  note: string;
}

const zoneNames: Record<Zone, string> = {
  rows: 'Rows',
  columns: 'Columns',
  measures: 'Measures',
  reportFilters: 'Filters',
};

/** The list of all fields and the four zones. Users move fields by dragging them or with the menu of a field. */
@Component({
  selector: 'app-pivot-fields',
  imports: [MatIcon, MatMenuModule, orderParts],
  templateUrl: './pivot-fields.component.html',
  styleUrl: './pivot-fields.component.scss',
})
export class PivotFieldsComponent {
  readonly #dialogs = injectDialogs();
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);

  readonly data = input.required<DataSet>();
  readonly slice = input.required<Slice>();
  readonly changed = output<Slice>();

  protected readonly zones = zones;
  protected readonly zoneNames = zoneNames;
  protected readonly aggregationsFor = aggregationsFor;
  protected readonly lists = computed(() => [
    {
      zone: undefined,
      name: 'Fields',
      chips: this.#chips([...this.data().fields.keys()].map((uniqueName) => ({ uniqueName }))),
    },
    ...zones.map((zone) => ({ zone, name: zoneNames[zone], chips: this.#chips(fieldsIn(this.slice(), zone), zone) })),
  ]);

  /** Handles a dropped field. A field that is dropped on the list of all fields is removed from its zone. */
  protected dropped({ row, shown }: Move<Chip>, zone: Zone | undefined): void {
    if (zone) this.move(row, zone, shown.indexOf(row));
    else if (row.zone) this.change(row);
  }

  protected move({ entry, field, zone }: Chip, to: Zone, place = Infinity): void {
    const taken = fieldsIn(this.slice(), 'measures').filter(({ uniqueName }) => uniqueName === entry.uniqueName);
    const free =
      field && aggregationsFor(field).find(({ key }) => !taken.some(({ aggregation }) => aggregation === key));
    this.changed.emit(moved(this.slice(), entry, zone, to, place, free?.key ?? 'count'));
    if (zone && zone !== to) this.#focus(to, entry);
  }

  /** Changes a field. Without `changes`, it is removed. */
  protected change({ zone, entry }: Chip, changes?: Partial<SliceField>): void {
    const slice = replaced(this.slice(), zone!, entry, changes && { ...entry, ...changes });
    // Removes the sorting by a measure, because it would override the new sorting.
    const sortsLines = changes?.sort && zone === 'rows';
    this.changed.emit(
      sortsLines ? { ...slice, sorting: { ...slice.sorting, column: undefined }, flatSort: [] } : slice,
    );
    if (!changes) this.#focus(undefined, entry);
  }

  protected async chooseMembers(chip: Chip): Promise<void> {
    const filtered = await this.#dialogs.open(membersDialog, { entry: chip.entry, field: chip.field! });
    if (filtered) this.change(chip, { filter: filtered.filter });
  }

  /** Moves the focus to the field in its new zone, because its former button no longer exists. */
  #focus(zone: Zone | undefined, { uniqueName }: SliceField): void {
    const selector = `.${zone ?? 'all'} [data-field="${CSS.escape(uniqueName)}"]`;
    afterNextRender(() => this.#host.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true }), {
      injector: this.#injector,
    });
  }

  #chips(entries: SliceField[], zone?: Zone): Chip[] {
    return entries.map((entry, place) => {
      const field = this.data().fields.get(entry.uniqueName);
      const twins = entries.slice(0, place).filter(({ uniqueName }) => uniqueName === entry.uniqueName);
      const chip = {
        key: `${entry.uniqueName} ${twins.length}`,
        zone,
        entry,
        field,
        caption: entry.uniqueName,
        note: '',
      };
      if (!field) return { ...chip, note: 'not in the data' };
      if (zone === 'measures') return { ...chip, caption: new Measure({ entry, field }).caption };
      const passing = entry.filter && field.passing(entry.filter);
      return { ...chip, note: passing ? `${passing.filter(Boolean).length} of ${passing.length}` : '' };
    });
  }
}
