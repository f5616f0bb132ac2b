/*
 * Builds one short text for each narrowing field that the parent passes in and joins them into a
 * line. The filter mostly holds ids, so the names are looked up in lists that several services
 * share. An effect requests the lists that the current fields need, while the texts are computed
 * from whatever has arrived. Until a name can be found, "…" takes its place, and the text is
 * computed again when a list signal changes.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { CompanyService } from '../../companies/company.service';
import { TranslationService } from '../../core/translation.service';
import { UsersService } from '../../core/users.service';
import { labelFilterText } from '../../label-filter/label-filter-text';
import type { ValueField } from '../../label-filter/label-filter.model';
import { contactName } from '../../records/contact-field/contact-option.model';
import { ContactOptionsService } from '../../records/contact-field/contact-options.service';
import type { BuildingTreeNode } from '../../records/filters/filter-meta.model';
import { injectFormerBuildings } from '../../records/filters/former-buildings';
import type { NarrowingField } from '../../records/filters/narrowing-fields';
import type { RecordFilter } from '../../records/filters/record-filters.model';
import { SavedFiltersService } from '../../records/filters/saved-filters.service';
import { GuestStatusService } from '../../records/guest-status.service';
import { RecordTypesService } from '../../records/record-types.service';
import { RoomsService } from '../../rooms/rooms.service';
import { shownDate } from '../../shared/dates/shown-date.model';

/** Describes in words which stays a filter lists. */
@Component({
  selector: 'app-filter-summary',
  template: `{{ texts().join(' · ') }}`,
})
export class FilterSummaryComponent {
  /**
   * With requireSync, toSignal throws if the source doesn't emit immediately on subscription. Each
   * stream used this way must therefore already hold a value, and in return the signals are never
   * undefined for lack of a first value.
   */
  readonly #companies = toSignal(inject(CompanyService).companies, { requireSync: true });
  readonly #contactOptions = inject(ContactOptionsService);
  readonly #contacts = toSignal(this.#contactOptions.getGuestForContactdd, { requireSync: true });
  readonly #instanceTypes = toSignal(inject(RecordTypesService).instanceTypes, { requireSync: true });
  readonly #rooms = inject(RoomsService);
  readonly #saved = inject(SavedFiltersService);
  readonly #statuses = toSignal(inject(GuestStatusService).customerStatuses, { requireSync: true });
  readonly #translate = inject(TranslationService);
  readonly #usersService = inject(UsersService);
  readonly #users = toSignal(this.#usersService.userList, { requireSync: true });

  readonly filter = input.required<RecordFilter>();
  readonly fields = input.required<NarrowingField[]>();
  /**
   * Finds the filter's buildings that the current tree lacks, so that they can still be named. If
   * the filter has 3 and 9 and the tree contains only 3, the lookup gets 9.
   */
  readonly #formerBuildings = injectFormerBuildings(
    computed(() => {
      // The presence of loyalty shows that the meta data has arrived. The building list can't show
      // it, because its default is empty and every id would then look missing.
      const { buildingTags = [], loyalty } = this.#saved.filterMeta;
      // Until the list of buildings is loaded, nobody can tell which ones are missing in it.
      return loyalty ? (this.filter().buildingFilter ?? []).filter((id) => !holds(buildingTags, id)) : [];
    }),
  );
  readonly #buildings = computed(() => [
    ...(this.#saved.filterMeta.buildingTags ?? []),
    ...this.#formerBuildings.nodes(),
  ]);
  readonly texts = computed(() => this.fields().map((field) => this.#text(field, this.filter())));

  constructor() {
    // Only the fields are tracked. Signals that the services read while loading must not start
    // this effect again, hence untracked.
    effect(() => {
      const fields = new Set(this.fields());
      untracked(() => this.#load(fields));
    });
  }

  /** Loads the lists that contain the names for the filter's ids. */
  #load(fields: Set<NarrowingField>): void {
    if (fields.has('roomTypeId')) this.#rooms.get();
    if (fields.has('labels')) this.#usersService.get();
    // A label value can be a contact or a user as well as a company, so a label filter needs these
    // lists too.
    if (fields.has('payeeId') || fields.has('labels')) this.#contactOptions.getGuestForContactField();
    // Loyalty types and buildings come from the same meta data, so one request serves both.
    if (fields.has('loyaltyTypes') || fields.has('buildingFilter')) {
      this.#saved.filterMetaData();
    }
  }

  /**
   * Expects a field only when the filter has a value for it: the "!" assertions and the fixed text
   * for excludeAttention depend on that. There is no default case, so under strict checks a new
   * NarrowingField without a case fails to compile.
   */
  #text(field: NarrowingField, filter: RecordFilter): string {
    const { items } = this.#translate;
    switch (field) {
      case 'filterBy':
        return presetText(String(filter.filterBy));
      case 'guestStatus':
        return names(filter.guestStatus, this.#statuses(), 'statusflag', 'statusFlagDesc');
      case 'excludeAttention':
        return 'Guests who need attention are hidden';
      case 'instanceTypeId':
        return names(filter.instanceTypeId, this.#instanceTypes(), 'refInstanceTypeId', 'instanceTypeName');
      case 'arriveDate':
        return dayText('Arrive', filter.arriveType, filter.arriveDate, filter.arriveDateTo);
      case 'departDate':
        return dayText('Depart', filter.departType, filter.departDate, filter.departDateTo);
      case 'companyId':
        return `Company: ${this.#name('valuecompany', filter.companyId!)}`;
      case 'payeeId':
        return `Payee: ${this.#name('valuecontact', filter.payeeId!)}`;
      case 'loyaltyTypes': {
        const loyalty = names(
          filter.loyaltyTypes,
          this.#saved.filterMeta.loyalty,
          'loyaltyStatusId',
          'loyaltyStatusDescription',
        );
        return `${items['loyaltyAlt'] || 'Loyalty'}: ${loyalty}`;
      }
      case 'roomTypeId':
        return names(filter.roomTypeId, this.#rooms.obj.roomTypes, 'roomTypeId', 'roomTypeName');
      case 'buildingFilter':
        return buildingNames(this.#buildings(), new Set(filter.buildingFilter)).join(', ') || '…';
      case 'labels':
        return labelFilterText(filter.labels!, (value, id) => this.#name(value, id));
    }
  }

  /**
   * Any field other than company and user is looked up as a contact. An unknown contact gives "…",
   * also when the list is loaded.
   */
  #name(field: ValueField, id: number): string {
    if (field === 'valuecompany') return names(id, this.#companies(), 'companyId', 'companyname');
    if (field === 'valueuser') return names(id, this.#users(), 'userId', 'userName');
    const contact = this.#contacts().find(({ guestmasterId }) => guestmasterId === id);
    return contact ? contactName(contact) : '…';
  }
}

/** The names for these ids, or "…" until the list is loaded. */
function names<T>(
  ids: number | number[] | null | undefined,
  list: T[] | undefined,
  id: keyof T,
  name: keyof T,
): string {
  // Brings all forms of ids to one flat array: 5 becomes [5], [5, 6] stays [5, 6] and null becomes
  // []. The names then follow the order of the list, not of the ids, and an id without an entry is
  // left out.
  const wanted = [ids ?? []].flat();
  return (
    (list ?? [])
      .filter((entry) => wanted.includes(Number(entry[id])))
      .map((entry) => entry[name])
      .join(', ') || '…'
  );
}

/**
 * A missing comparison reads as "on", and the second date appears only for "between".
 */
function dayText(name: string, type: RecordFilter['arriveType'], from?: string | null, to?: string | null): string {
  return `${name} ${type ?? 'on'} ${shownDate(from)}${type === 'between' ? ` and ${shownDate(to)}` : ''}`;
}

/** Converts the name of a preset, such as "arrivingToday", into readable words. */
function presetText(preset: string): string {
  if (preset === 'currentlyStaying') return 'Not departed yet';
  // The pattern matches the gap between a small and a capital letter without consuming either:
  // "arrivingToday" becomes "arriving today" and finally "Arriving today".
  const words = preset.replace(/(?<=[a-z])(?=[A-Z])/g, ' ').toLowerCase();
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/**
 * Searches the whole tree, since a selected id can belong to a part at any depth.
 */
const holds = (nodes: BuildingTreeNode[], id: number): boolean =>
  nodes.some(({ data, children }) => data === id || holds(children ?? [], id));

/** The names of the selected buildings. If all parts of a building are selected, only the building is named. */
function buildingNames(nodes: BuildingTreeNode[], ids: ReadonlySet<number>): string[] {
  // A building without parts is whole as soon as its own id is selected, because every() is true
  // for an empty list.
  const isWhole = ({ data, children }: BuildingTreeNode): boolean => ids.has(data) && (children ?? []).every(isWhole);
  // For building 1 with parts 2 and 3, the ids 1, 2, 3 give only the name of 1. The ids 1 and 2
  // give both names, and 2 alone gives just the name of that part.
  return nodes.flatMap((node) => [
    ...(ids.has(node.data) ? [node.label] : []),
    ...(isWhole(node) ? [] : buildingNames(node.children ?? [], ids)),
  ]);
}
