/*
 * Sends changes of labels, groups and values to the server and holds the lists that the
 * administration pages show. A typical change adds the customer's id with `#own`, goes out through
 * `#add` or `#update`, and patches the matching list once it has succeeded. Both helpers end in
 * `#told`, which signals `LabelChanges` and shows the notice before the caller's own `tap` runs.
 * The returned observables have to be subscribed to for any of this to happen.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, tap, throwError } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { versionOf } from '../core/requests/version.model';
import { LoginService } from '../core/session/login.service';
import { isOn } from '../core/stored-values.model';
import { LabelChanges } from './label-changes';
import type {
  AdditionalInfoField,
  BuildingRoom,
  Label,
  LabelGroup,
  LabelListValue,
  LabelMetadata,
  LabelView,
  SyncEntry,
  SystemField,
  SystemLabel,
} from './label.model';

export interface LabelOrderEntry {
  index: number;
  tagId: number;
  tagGroupId?: number | null;
  isUngrouped?: boolean;
}

interface SavedValues {
  tagId: number;
  values: Partial<LabelListValue>[];
  /**
   * Either 1 or left out; the type has no 0.
   */
  isbuilding?: 1;
  discounttemplateId?: number | null;
}

/** A label that describes the values of another label. New values have no id yet. */
interface DescribingLabel extends Partial<Omit<Label, 'values'>> {
  values?: Partial<LabelListValue>[] | null;
}

/** A value of a list whose `additionalInfo` holds its additional texts. */
type ValueWithTexts = Partial<Omit<LabelListValue, 'additionalInfo'>> & { additionalInfo?: AdditionalInfoField[] };

/**
 * Changes labels, and loads the lists of their administration pages. Each change shows its own notice of success and updates
 * the lists. The subscriber shows errors.
 */
@Injectable({ providedIn: 'root' })
export class LabelAdminService {
  readonly #appServer = inject(AppServerService);
  readonly #changes = inject(LabelChanges);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /**
   * The function runs when the list loads and not at creation, so it uses the customer of the
   * session at that time.
   */
  readonly customList = new LoadedList(() => this.#askCustomLabels());
  readonly groupList = new LoadedList(() => this.#get<LabelGroup[]>('/tagging/getTagGroups/'));
  readonly viewList = new LoadedList(() =>
    this.#appServer.query<LabelView[]>('/labelViews/getLabelViews', this.#own()),
  );
  /** The list has one row, which holds the metadata. */
  readonly metaList = new LoadedList(() =>
    this.#appServer.getURL<LabelMetadata>('/tagging/getTagMetaData').pipe(map((meta) => [meta])),
  );

  get meta(): Partial<LabelMetadata> {
    // Until the metadata has arrived this is an empty object, so readers have to expect that any
    // field is missing.
    return this.metaList.rows()[0] ?? {};
  }

  getCustomLabels(force = false): void {
    // `force` loads even if the list is already there, which `editLabel` needs to see its change.
    if (force) this.customList.load();
    else this.customList.loadOnce();
  }

  /** Loads the labels again. This also updates the list. */
  getNewestLabels(): Observable<Label[]> {
    return this.#askCustomLabels().pipe(tap((labels) => this.customList.set(labels)));
  }

  getCustomLabel(id: number): Observable<Label | undefined> {
    // Updates the whole list as a side effect; `getNewestLabel` avoids that. `Number` also matches
    // ids that come as text. The result is undefined if no active label has the id.
    return this.getNewestLabels().pipe(map((labels) => labels.find(({ tagId }) => Number(tagId) === id)));
  }

  /** Loads one label without changing the list. */
  getNewestLabel(id: number): Observable<Label | undefined> {
    return this.#askCustomLabels().pipe(map((labels) => labels.find(({ tagId }) => tagId === id)));
  }

  getLabelMeta(): void {
    this.metaList.loadOnce();
  }

  getLabelGroups(): void {
    this.groupList.loadOnce();
  }

  getLabelViews(): void {
    // Loads anew at each call, unlike the groups and the metadata, which load once.
    this.viewList.load();
  }

  getSystemLabels(): Observable<SystemLabel[]> {
    // `selected` comes as a stored flag; `isOn` turns it into a real boolean.
    return this.#get<SystemLabel[]>('/tagging/getAllSystemTagsForCustomer').pipe(
      map((labels) => labels.map((label) => ({ ...label, selected: isOn(label.selected) }))),
    );
  }

  getSystemFields(): Observable<SystemField[]> {
    return this.#appServer.getURL('/tag/getSystemFields');
  }

  getValueAdditionalInfo({ tagvalueId }: LabelListValue): Observable<AdditionalInfoField[]> {
    return this.#appServer.getURL(`/tagging/getValueAdditionalInfo?tagvalueId=${tagvalueId}`);
  }

  getBuildingRooms(tagValueId: number): Observable<BuildingRoom[]> {
    return this.#appServer.query('/tagging/getbuildingRooms', this.#own({ tagValueId }));
  }

  getSyncLabels(body: { roomId: number } | { buildingId: number }): Observable<SyncEntry[]> {
    return this.#appServer.query('/tagging/getSyncLabels', body);
  }

  addLabel(label: Partial<Label>): Observable<Label> {
    // `active` is set on the request and again on the added label, so the new row counts as active
    // whatever the reply says about it.
    return this.#add<Label>('addLabel', this.#own({ ...label, active: 1 }), 'Custom Tag Added').pipe(
      tap((added) => this.customList.set([...this.customList.rows(), { ...added, active: 1 }])),
    );
  }

  editLabel(label: Partial<Label>): Observable<unknown> {
    // The list is loaded again and not patched, so the row shows what the server stored and not
    // what was sent.
    return this.#update('editLabel', this.#own(label), 'Custom Tag Edited').pipe(tap(() => this.getCustomLabels(true)));
  }

  /** Loads the names of messages and other texts that contain the label's placeholder. */
  getTextsNaming(tagId: number): Observable<string[]> {
    return this.#appServer.blocking(this.#appServer.query('/tagging/getTextsNamingLabel', { tagId }));
  }

  /** Counts the guests whose stays have different values of this label. */
  countGuestsWithSeveralValues(tagId: number): Observable<{ count: number }> {
    return this.#appServer.blocking(this.#appServer.query('/tagging/countGuestsWithSeveralValues', { tagId }));
  }

  deleteLabel(tagId: number): Observable<unknown> {
    return this.#update('deleteLabel', this.#own({ tagId }), 'Deleted Label').pipe(
      tap(() => this.customList.set(this.customList.rows().filter((label) => label.tagId !== tagId))),
    );
  }

  setBuildingStructure(tagId: number): Observable<unknown> {
    // Only one label can be the building structure, so the others lose the mark in the same step.
    // With labels 3, 5 and 8, a `tagId` of 5 gives 0, 1 and 0.
    const flagged = (label: Label) => ({ ...label, buildingstructure: Number(label.tagId === tagId) });
    return this.#update('setBuildingStructure', this.#own({ tagId }), 'Set Building Structure').pipe(
      tap(() => this.customList.set(this.customList.rows().map(flagged))),
    );
  }

  removeBuildingStructure(tagId: number): Observable<unknown> {
    // Here only one label changes, so `keep` is enough and the other rows stay untouched.
    return this.#update('removeBuildingStructure', this.#own({ tagId }), 'Removed Building Structure').pipe(
      tap(() => this.keep(tagId, () => ({ buildingstructure: 0 }))),
    );
  }

  editSystemLabels(body: { tags: { tagId: number; color: string | null }[] }): Observable<unknown> {
    return this.#update('saveCustomerTagLinks', this.#own(body), 'SUCCESSFULLY EDITED');
  }

  addLabelGroup({ tagGroupName }: Pick<LabelGroup, 'tagGroupName'>): Observable<LabelGroup> {
    // Both checks fail through the observable, before a request is made, so the subscriber handles
    // them like errors from the server.
    if (!tagGroupName) return throwError(() => 'Label Group Name is required');
    // Compares the exact name with the groups in `groupList`, so that list should be loaded before
    // a group is added.
    if (this.groupList.rows().some((group) => group.tagGroupName === tagGroupName)) {
      return throwError(() => 'This group already exists');
    }
    return this.#add<LabelGroup>('addTagGroup/', this.#own({ tagGroupName }), `${tagGroupName} Created`).pipe(
      tap((added) => this.groupList.set([...this.groupList.rows(), added])),
    );
  }

  /** Saves the order of the groups. A group without an id stands for the labels without a group. */
  reorderTagGroups(groups: { tagGroupId: number | null }[], version: number | undefined): Observable<unknown> {
    // The body is a list of groups without a version of its own, so the caller passes the version,
    // and it travels beside the body.
    return this.#told(
      this.#appServer.updateBeside('/tagging/setTagGroupOrder', { groups }, version),
      'Groups Reorderd',
    );
  }

  saveLabelOrder(orderedLabelList: LabelOrderEntry[], version: number | undefined): Observable<unknown> {
    return this.#told(
      this.#appServer.updateBeside('/tagging/setLabelOrder', { orderedLabelList }, version),
      'Label Order Saved',
    );
  }

  saveValue(body: SavedValues): Observable<LabelListValue[]> {
    return this.#add('saveValue/', { ...body, asOf: versionOf(body.values[0]) });
  }

  /** Saves the values of a list. The page of a building uses it too. */
  saveValues(body: SavedValues): Observable<LabelListValue[]> {
    // The version of the first value goes along as `asOf` for the whole list. No notice is passed,
    // so the caller has to report success; `LabelChanges` is still signalled.
    return this.#add('saveValue', { ...body, asOf: versionOf(body.values[0]) });
  }

  /** @public No page asks for this. */
  submitAddValue(value: ValueWithTexts & { tagId: number }): Observable<LabelListValue> {
    return this.#add('saveValue/', value, 'Value Added');
  }

  submitEditValue(value: ValueWithTexts): Observable<AdditionalInfoField[]> {
    return this.#update('editValue/', value, 'Value Edited');
  }

  setBuildingBaseRoom(room: { tagValueId: number; customertabletId: number | null }): Observable<BuildingRoom[]> {
    // Doesn't go through `#told`, so it neither shows a notice nor signals `LabelChanges`.
    return this.#appServer.update('/tagging/saveBuildingBaseRoom', this.#own(room), versionOf(room));
  }

  addAdditionalInfo(field: AdditionalInfoField & { tagId: number }): Observable<AdditionalInfoField> {
    // A label without additional fields may have no `addInfo` yet; the new field then starts the
    // list.
    return this.#add<AdditionalInfoField>('addAdditionalInfo/', this.#own(field), 'Additional Info added').pipe(
      tap((added) => this.keep(field.tagId, ({ addInfo }) => ({ addInfo: [...(addInfo ?? []), added] }))),
    );
  }

  editAdditionalInfo(field: AdditionalInfoField & { tagId: number }): Observable<unknown> {
    // Puts the field as the caller sent it in place of the stored one with the same link id. The
    // server's reply isn't used, so the caller has to pass the complete field.
    const edited = (stored: AdditionalInfoField) =>
      stored.lnktagadditionalinfoId === field.lnktagadditionalinfoId ? field : stored;
    return this.#update('editAdditionalInfo/', this.#own(field), 'Additional Info Edited').pipe(
      tap(() => this.keep(field.tagId, ({ addInfo }) => ({ addInfo: addInfo?.map(edited) }))),
    );
  }

  saveAdditionalInfo(body: { tagId: number; additionalInfo: DescribingLabel[] }): Observable<Label[]> {
    return this.#add('saveAdditionalInfo', { ...this.#own(body), asOf: versionOf(body.additionalInfo[0]) });
  }

  /** Updates a label in the list after it has been saved. */
  keep(tagId: number, stored: (label: Label) => Partial<Label>): void {
    // `stored` returns only the fields that change, and the rest of the label is kept:
    // `buildingstructure` 0 leaves its name and values alone. The changed label is a new object in
    // a new array, and the other rows remain the same objects. An unknown id changes no row.
    const kept = (label: Label) => (label.tagId === tagId ? { ...label, ...stored(label) } : label);
    this.customList.set(this.customList.rows().map(kept));
  }

  #askCustomLabels(): Observable<Label[]> {
    return this.#get('/management/getAllLabelsForCustomer', '&active=1&skipSubLabels=1&tagTypeId=3');
  }

  #get<T>(path: string, more = ''): Observable<T> {
    // The customer's id opens the query string, so `more` has to start with an ampersand.
    return this.#appServer.getURL<T>(`${path}?customerId=${this.#login.user.customerId}${more}`);
  }

  #own(body: object = {}): object {
    // The customer's id is spread in last, so it replaces one that the body may already carry.
    return { ...body, customerId: this.#login.user.customerId };
  }

  #add<T>(operation: string, body: object, notice?: string): Observable<T> {
    return this.#told(this.#appServer.post(`/tagging/${operation}`, body), notice);
  }

  #update<T>(operation: string, body: object, notice: string): Observable<T> {
    // The version is read from the same body that is sent, so a caller that has one must leave it
    // in.
    return this.#told(this.#appServer.update(`/tagging/${operation}`, body, versionOf(body)), notice);
  }

  #told<T>(request: Observable<T>, notice?: string): Observable<T> {
    return request.pipe(
      tap(() => {
        // Runs for a successful reply only; an error passes by to the subscriber. The notice isn't
        // awaited, so it doesn't hold up the reply.
        this.#changes.next();
        if (notice) void this.#notices.show(notice);
      }),
    );
  }
}
