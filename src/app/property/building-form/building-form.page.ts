/*
 * Loads one building into a form, or starts an empty form when the id is no number, and saves what
 * was entered. The editor drives the flow: its values callback flattens the address into the
 * form's controls, save splits it off again and adds the additional fields held in the details
 * draft. After a save, a stored building is reloaded, while a new one leads to the page of its new
 * id. The id of the stored record also decides whether sync entries are loaded and is passed on
 * when the possible parents are worked out.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { FormGroup } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { Router } from '@angular/router';
import { forkJoin, map, type Observable } from 'rxjs';

import { WidgetLinkComponent } from '../../booking-widget/widget-link.component';
import { possibleParents } from '../../buildings/building-tree';
import type { BuildingRecord } from '../../buildings/building.model';
import { BuildingService } from '../../buildings/building.service';
import { addressControls } from '../../companies/address-controls';
import { ManagementAddressFormComponent } from '../../companies/address-form.component';
import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList, withRows } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { ExpensesListComponent } from '../../expenses/list/expenses-list.component';
import { TaxRatesComponent } from '../../invoices/tax-rates/tax-rates.component';
import { splitAddress } from '../../label-admin/address-values';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { ArchiveFieldsComponent } from '../../labels/history/archive-fields.component';
import { LabelDraft } from '../../labels/label-draft';
import type { SyncEntry } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { injectSyncEntries } from '../../labels/sync-entries';
import { injectClosingCheck } from '../../rooms/closing-check';
import { RoomsService } from '../../rooms/rooms.service';
import { SyncMarkComponent } from '../../shared/fields/sync-mark.component';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { BuildingRoomsComponent } from './building-rooms.component';

type Building = Partial<BuildingRecord>;

/**
 * Takes the place of the stored record when there is none, so save can compare and merge in the
 * same way for new and existing buildings.
 */
const newBuilding: Building = { address: {}, active: 1, additionalInfo: [] };

/** The form for a building. The id "new" creates one. */
@Component({
  selector: 'app-building-form',
  imports: [
    AdditionalFieldsComponent,
    ArchiveFieldsComponent,
    BuildingRoomsComponent,
    ExpensesListComponent,
    formParts,
    ManagementAddressFormComponent,
    MatExpansionModule,
    SyncMarkComponent,
    TaxRatesComponent,
    WidgetLinkComponent,
  ],
  templateUrl: './building-form.page.html',
  styles: 'management-address-form { padding-block: 0.375rem; } .below { margin-top: 1rem; }',
})
export class BuildingFormComponent {
  readonly #labels = inject(LabelsService);
  readonly #mayClose = injectClosingCheck();
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  protected readonly service = inject(BuildingService);
  protected readonly seesMoney = inject(LoginService).may('invoices');
  protected readonly statuses = inject(RoomsService).getActiveFilterOptions();

  readonly id = input.required<string>();

  protected readonly form = new FormGroup({
    valuename: required(),
    parenttagvalueId: optional<number>(),
    active: preset(1),
    ...addressControls(),
  });
  protected readonly details = new LabelDraft((building: Building) => building.additionalInfo ?? undefined);
  protected readonly editor = new Editor({
    form: this.form,
    drafts: [this.details],
    derived: ['zip'],
    // The address is spread first, so a field of the building itself wins over an address field of
    // the same name. For example, { address: { city: 'Graz' }, active: '1' } becomes { city:
    // 'Graz', active: 1 }.
    values: ({ address, active, ...building }: Building) => ({ ...address, ...building, active: Number(active) }),
    load: () => this.#load(),
    problem: () =>
      this.service.lacksLabel() ? 'Building Label Not Defined. Open the page "Buildings" to define it.' : '',
    // Asks for permission just when an active building is about to become inactive: stored 1 with
    // 0 in the form asks, stored 0 with 0 does not. A building that is not stored yet gives
    // Number(undefined), which is NaN, and passes too. So stored is certain to exist where it is
    // asserted.
    prepare: ({ active }, stored): boolean | Promise<boolean> =>
      Boolean(active || !Number(stored?.active)) || this.#mayBecomeInactive(stored!),
    save: (values, stored = newBuilding) => {
      // The form's postal also serves as zip: a postal of '8010' enters splitAddress with zip
      // '8010', whatever zip held before.
      const { own, address } = splitAddress({ ...values, zip: values.postal }, stored.address);
      const additionalInfo = this.details.allValues();
      // The order of the spreads matters. The stored record comes first to keep fields that the
      // form does not have, then the changes, and last the address and additional fields, which
      // replace the stored ones.
      return this.service.saveBuilding({ ...stored, ...changes(own, stored), address, additionalInfo });
    },
    saved: ([saved]) => this.#saved(saved?.tagValueId),
  });
  protected readonly entered = this.editor.values;
  /**
   * The id comes in two spellings, so both are tried. It is undefined until a stored building is
   * there, which is how the other members recognise a new one.
   */
  protected readonly buildingId = computed(() => this.editor.stored()?.tagvalueId ?? this.editor.stored()?.tagValueId);
  /**
   * Follows the name while it is typed. Without a name, "New Building" has to wait until the
   * editor is ready, because a building that is still loading has no id either.
   */
  protected readonly heading = computed(
    () => this.entered().valuename || (this.editor.ready() && !this.buildingId() ? 'New Building' : 'Building'),
  );
  protected readonly sync = injectSyncEntries((control) => this.reload(control));

  readonly #choices = new LoadedList(() => this.service.allBuildings());
  protected readonly parents = withRows(
    this.#choices,
    computed(() => {
      const known = this.service.buildingLabel.values ?? [];
      const offered = this.#choices.rows();
      // The current parent building is always offered, even if it is inactive.
      const parentId = this.editor.stored()?.parenttagvalueId;
      const isIt = ({ tagvalueId }: BuildingRecord) => tagvalueId === parentId;
      // If 9 is the current parent and the loaded choices are 3 and 5, possibleParents receives 9,
      // 3, 5. It also gets the building's own id and the full list of label values.
      return possibleParents(
        this.buildingId(),
        offered.some(isIt) ? offered : [...known.filter(isIt), ...offered],
        known,
      );
    }),
  );

  constructor() {
    this.service.refreshBuildingInfo();
    this.service.getBuildingLabel();
    effect(() => (this.id() === 'new' ? this.#choices.clear() : this.#choices.load()));
    effect(() => {
      const buildingId = this.buildingId();
      // Untracked, so that signals read inside the sync list cannot restart this effect. A change
      // of the building's id is what should trigger it.
      untracked(() => (buildingId ? this.sync.list.load({ buildingId }) : this.sync.list.clear()));
    });
  }

  protected syncRefresh({ interfacefieldId }: SyncEntry, control: string): void {
    // The id can be asserted because sync entries are loaded just for a building that has one, and
    // the list is cleared otherwise.
    const request = { destinationtagvalueId: this.buildingId()!, interfacefieldIds: [interfacefieldId!] };
    this.sync.refresh(this.#labels.syncBuildingLabel(request), control);
  }

  /** After a value was synchronised with its outside source, discards what the user has typed in that field. */
  protected reload(replaced?: string): void {
    // Must come before the refresh, so the typed value is already given up when the stored one
    // arrives. Without an argument, as after a save, nothing is given up.
    if (replaced) this.editor.giveUp([replaced]);
    this.sync.list.retry();
    void this.editor.refresh();
  }

  /**
   * Waits for both requests to complete, and fails if either does. An id that is missing from the
   * label's values gives undefined instead of the record.
   */
  #load(): Observable<Building | undefined> | undefined {
    const id = Number(this.id());
    // The id "new" becomes NaN, so no request is sent.
    if (!id) return undefined;
    // This request returns any label value, not only buildings. So the building's label must be checked.
    return forkJoin([this.service.updateBuildingInfo(id), this.service.labelRequest.newest()]).pipe(
      map(([[building], [label]]) =>
        label?.values?.some(({ tagvalueId }) => Number(tagvalueId) === id) ? building : undefined,
      ),
    );
  }

  #mayBecomeInactive({ tagvalueId, tagValueId, valuename }: Building): boolean | Promise<boolean> {
    const id = tagvalueId ?? tagValueId;
    return !id || this.#mayClose({ tagvalueId: id }, valuename!);
  }

  /**
   * An answer without an id ends here, with no notice and no reload. For a new building the
   * address is replaced in the browser's history, so going back does not lead to the empty form
   * again.
   */
  #saved(id: number | undefined): void {
    if (!id) return;
    void this.#notices.show('Value Saved');
    this.service.getBuildingLabel();
    if (this.buildingId()) this.reload();
    else void this.#router.navigate(['/main/administration/buildings', id], { replaceUrl: true });
  }
}
