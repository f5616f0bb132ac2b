/*
 * Loads a customer's building tree and offers it as a form control whose value is a flat list of
 * ids. The form writes into both `#written` and `ticked`, whereas a user's click changes only
 * `ticked` and reports it. `#written` therefore keeps the form's last value, from which the
 * component derives the branches to expand and the selected buildings that the loaded tree lacks.
 * Those get their names through a second list and are shown below the offered buildings.
 */
import { booleanAttribute, Component, computed, forwardRef, inject, input, signal } from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatTreeModule } from '@angular/material/tree';
import { map } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';
import type { BuildingTreeNode, GuestFilterMeta } from './filter-meta.model';
import { injectFormerBuildings } from './former-buildings';

const childrenOf = (node: BuildingTreeNode): BuildingTreeNode[] => node.children ?? [];
/**
 * Lists the parts at all depths, each parent before its own parts: if campus 1 has house 2 with
 * wings 3 and 4, the result for 1 is 2, 3, 4. `withDescendants` may be declared later, because it
 * is read only when this function runs.
 */
const descendantsOf = (node: BuildingTreeNode): BuildingTreeNode[] => childrenOf(node).flatMap(withDescendants);
const withDescendants = (node: BuildingTreeNode): BuildingTreeNode[] => [node, ...descendantsOf(node)];

/** A filter by building: a tree of checkboxes. Its value is the list of the selected ids. */
@Component({
  selector: 'app-building-filter',
  imports: [buttonParts, LoadFailureComponent, MatCheckbox, MatTreeModule],
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => BuildingFilterComponent), multi: true }],
  template: `
    <app-load-failure what="buildings" [lists]="[list, former.list]" />
    @if (shown().length) {
      <span class="caption">Building</span>
      <mat-tree #tree aria-label="Building" [dataSource]="shown()" [childrenAccessor]="childrenOf">
        <mat-tree-node *matTreeNodeDef="let node" matTreeNodePadding matTreeNodePaddingIndent="28">
          <button matIconButton type="button" disabled aria-hidden="true"></button>
          <mat-checkbox [checked]="ticked().has(node.data)" (change)="toggleCheckedBuilding(node)">{{
            node.label
          }}</mat-checkbox>
        </mat-tree-node>
        <mat-tree-node
          *matTreeNodeDef="let node; when: isBranch"
          matTreeNodePadding
          matTreeNodePaddingIndent="28"
          [isExpandable]="true"
          [isExpanded]="opened().has(node)"
        >
          <button matIconButton type="button" matTreeNodeToggle [attr.aria-label]="'toggle ' + node.label">
            <mat-icon [svgIcon]="tree.isExpanded(node) ? 'expand_more' : 'chevron_right'" />
          </button>
          <mat-checkbox
            [checked]="ticked().has(node.data)"
            [indeterminate]="descendantsPartiallySelected(node)"
            (change)="toggleCheckedBuilding(node)"
          >
            {{ node.label }}
          </mat-checkbox>
        </mat-tree-node>
      </mat-tree>
    }
  `,
  styles: `
    .caption {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    mat-tree {
      background: none;

      --mat-tree-node-min-height: 2.25rem;
    }
  `,
})
export class BuildingFilterComponent implements ControlValueAccessor {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);
  readonly childrenOf = childrenOf;
  readonly isBranch = (_index: number, node: BuildingTreeNode): boolean => childrenOf(node).length > 0;

  /** Whether selecting a building also selects all its parts. */
  readonly spreads = input(true);
  /** Whether the filter is for rooms. Then a building is cleared too when its last selected part is cleared. */
  readonly forRooms = input(false, { transform: booleanAttribute });

  protected readonly list = new LoadedList(() =>
    this.#appServer
      .getURL<GuestFilterMeta>(`/guestFilter/getGMFilterMetaData/?customerId=${this.#login.user.customerId}`)
      .pipe(map(({ buildingTags = [] }) => buildingTags)),
  );
  readonly buildings = this.list.rows;
  readonly #all = computed(() => this.buildings().flatMap(withDescendants));
  /** The value that the form has set. */
  readonly #written = signal<readonly number[]>([]);
  /** The selected ids, in the order of selection. */
  readonly ticked = signal<ReadonlySet<number>>(new Set());
  /** The buildings that are expanded at first, so that the selected parts below them are visible. */
  readonly opened = computed(() => {
    const isWritten = ({ data }: BuildingTreeNode) => this.#written().includes(data);
    // With `spreads` off, a written id 3 below 2 below 1 expands 1 and 2, but not 3 itself. Clicks
    // don't change this set, since it depends on `#written` and not on `ticked`.
    return new Set(this.spreads() ? [] : this.#all().filter((node) => descendantsOf(node).some(isWritten)));
  });
  /** Selected buildings that are no longer offered, for example because they were closed. */
  readonly #formerIds = computed(() => {
    const { loading, failure } = this.list;
    const offered = new Set(this.#all().map(({ data }) => data));
    // Without the loaded tree, every written id would look as if it were no longer offered, so the
    // result is empty during loading and after a failure. With 1 to 7 offered and [99, 7] written,
    // it is [99].
    return loading() || failure() ? [] : this.#written().filter((id) => !offered.has(id));
  });
  protected readonly former = injectFormerBuildings(this.#formerIds);
  protected readonly shown = computed(() => [...this.buildings(), ...this.former.nodes()]);
  #report: (ids: number[]) => void = () => undefined;

  constructor() {
    this.list.load();
  }

  /**
   * True only if the building itself isn't selected: with 2 and 3 ticked, campus 1 above them is
   * partially selected, but house 2 isn't, even if its other wing 4 is clear.
   */
  descendantsPartiallySelected(node: BuildingTreeNode): boolean {
    return !this.ticked().has(node.data) && descendantsOf(node).some(({ data }) => this.ticked().has(data));
  }

  /** Selects or clears a building, and with `spreads` also all its parts. */
  toggleCheckedBuilding(node: BuildingTreeNode): void {
    // Works on a copy, because a signal compares by identity: changing the present set in place
    // would not update the view.
    const ticked = new Set(this.ticked());
    // The clicked building alone decides the direction for its parts, so with `spreads` a
    // partially selected one becomes fully selected.
    const ticks = !ticked.has(node.data);
    for (const { data } of this.spreads() ? withDescendants(node) : [node]) {
      if (ticks) ticked.add(data);
      else ticked.delete(data);
    }
    if (this.forRooms() && !ticks) {
      const above = this.#all().filter((each) => descendantsOf(each).includes(node));
      // `#all` lists parents before their parts, so the reversed order goes from the innermost
      // building outwards. If 4 was the last selected part of 2, then 2 must be cleared before 1
      // is checked. Otherwise 2 would still count as a selected part of 1 and keep it selected.
      for (const each of above.reverse())
        if (!descendantsOf(each).some(({ data }) => ticked.has(data))) ticked.delete(each.data);
    }
    this.ticked.set(ticked);
    this.#report([...ticked]);
  }

  writeValue(ids: number[] | null): void {
    // Null keeps the present selection, whereas an empty list clears it.
    if (!ids) return;
    this.#written.set(ids);
    this.ticked.set(new Set(ids));
  }

  registerOnChange(report: (ids: number[]) => void): void {
    this.#report = report;
  }

  registerOnTouched(): void {
    // Required by the interface. This control doesn't use the "touched" state.
  }
}
