import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, combineLatest, map, type Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { LoadedList } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { isOn } from '../core/stored-values.model';
import { byCapitals } from '../shared/lists/by-text';
import { LabelChanges } from './label-changes';
import type { Label, LabelView, SystemLabel } from './label.model';

/** 1 fields of the form, 0 chips that are put on records from lists, -1 both. */
export type LabelDisplay = -1 | 0 | 1;

type SyncRequest = { destinationtagIds: number[] } | { interfacefieldIds: number[] };

/** The customer's labels: loaded once per sign-in, shared by every page. */
@Injectable({ providedIn: 'root' })
export class LabelsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** The labels that the customer defined. */
  readonly custom = new LoadedList(() => this.customLabelsOf());
  readonly customerLabelsSub = this.custom.stream;
  readonly system = new LoadedList(() => {
    const { customerId } = this.#login.user;
    return this.#appServer.getURL<SystemLabel[]>(`/tagging/getAllSystemTagsForCustomer?customerId=${customerId}`);
  });
  readonly systemLabelsSub = this.system.stream;
  /** What `filteredLabelsObservable` chooses from. */
  readonly lists = [this.custom, this.system];
  readonly labelViews = new BehaviorSubject<LabelView[]>([]);

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#loadViews());
    this.#login.sessionEnded.subscribe(() => this.labelViews.next([]));
    inject(LabelChanges).subscribe(() => this.lists.forEach((list) => list.clear()));
    if (this.#login.user.userId) this.#loadViews();
  }

  getCustomLabels(): void {
    this.custom.loadOnce();
  }

  getSystemLabels(): void {
    this.system.loadOnce();
  }

  /** The custom labels, asked for anew; with a record view, those that the view shows. */
  customLabelsOf(recordViewId?: number | null): Observable<Label[]> {
    const view = recordViewId ? `&customerrecordviewId=${recordViewId}` : '';
    return this.#appServer.getURL(
      `/management/getAllLabelsForCustomer?customerId=${this.#login.user.customerId}&tagTypeId=3&skipSubLabels=1${view}`,
    );
  }

  /** Straight from the server, labels of list values included. */
  getCustomerLabelsDirect(moduleIds: number[] | string): Observable<Label[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.getURL(
      `/tagging/getAllTagsForCustomer?customerId=${customerId}&moduleIds=[${moduleIds.toString()}]`,
    );
  }

  filteredLabelsObservable(moduleId: number, display: LabelDisplay, withSystemLabels?: false): Observable<Label[]>;
  filteredLabelsObservable(
    moduleId: number,
    display: LabelDisplay,
    withSystemLabels: boolean,
  ): Observable<(Label | SystemLabel)[]>;
  filteredLabelsObservable(
    moduleId: number,
    display: LabelDisplay,
    withSystemLabels = false,
  ): Observable<(Label | SystemLabel)[]> {
    this.getCustomLabels();
    this.getSystemLabels();
    return combineLatest([this.customerLabelsSub, this.systemLabelsSub]).pipe(
      map(([custom, system]) => selected(custom, system, moduleId, display, withSystemLabels)),
    );
  }

  /** The chips that can be put on entities of this kind, asked for anew; a failure is the caller's. */
  getChipLabels(moduleId: number): Observable<Label[]> {
    return this.customLabelsOf().pipe(map((custom) => selected(custom, [], moduleId, 0, false) as Label[]));
  }

  /** The labels of every kind of entity, asked for anew; a failure is the caller's. */
  getAllLabels(): Observable<Label[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.getURL(
      `/management/getAllLabelsForCustomer?customerId=${customerId}&skipSubLabels=1&moduleId=`,
    );
  }

  /** Takes fields of a room back from the account that they come from. */
  syncRoomLabel(request: SyncRequest & { destinationcustomertabletId: number }): Observable<unknown> {
    return this.#appServer.update(
      '/sync/syncRoomLabel',
      {
        ...request,
        destinationcustomerId: this.#login.user.customerId,
      },
      undefined,
    );
  }

  /** The same for a building. */
  syncBuildingLabel(request: SyncRequest & { destinationtagvalueId: number }): Observable<unknown> {
    return this.#appServer.update(
      '/sync/syncBuildingLabel',
      {
        ...request,
        destinationcustomerId: this.#login.user.customerId,
      },
      undefined,
    );
  }

  /** Stores all views at once; the answer is the stored list. */
  saveLabelViews(
    labelViews: (Omit<LabelView, 'labelviewId'> & Partial<LabelView>)[],
    version: number | undefined,
  ): Observable<LabelView[]> {
    return this.#appServer.update(
      '/labelviews/saveLabelViews',
      {
        customerId: this.#login.user.customerId,
        labelViews,
      },
      version,
    );
  }

  #loadViews(): void {
    const { customerId } = this.#login.user;
    this.#appServer.query<LabelView[]>('/labelViews/getLabelViews', { customerId }).subscribe({
      next: (views) => this.labelViews.next(views),
      error: (failure: unknown) => console.error(failure),
    });
  }
}

function selected(
  custom: Label[],
  system: SystemLabel[],
  moduleId: number,
  display: LabelDisplay,
  withSystemLabels: boolean,
): (Label | SystemLabel)[] {
  if (withSystemLabels && !system.length) return [];
  const qualifying = custom.filter(
    (label) =>
      label.moduleId.includes(moduleId) &&
      isOn(label.active) &&
      (display === -1 || display === Number(label.updateGuestDisplay ?? 0)),
  );
  const chosen = withSystemLabels && custom.length ? system.filter((label) => isOn(label.selected)) : [];
  return [...chosen, ...qualifying].sort(byCapitals(({ tagName }) => tagName));
}
