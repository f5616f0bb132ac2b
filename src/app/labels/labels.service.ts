import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, combineLatest, map, type Observable } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoadedList } from '../core/requests/loaded-list';
import { LoginService } from '../core/session/login.service';
import { isOn } from '../core/stored-values.model';
import { byCapitals } from '../shared/lists/by-text';
import { LabelChanges } from './label-changes';
import type { Label, LabelView, SystemLabel } from './label.model';

/** 1: labels that are fields of the form, 0: labels that are chips on records, -1: both. */
export type LabelDisplay = -1 | 0 | 1;

type SyncRequest = { destinationtagIds: number[] } | { interfacefieldIds: number[] };

/** The customer's labels. They are loaded once per session and shared by all pages. */
@Injectable({ providedIn: 'root' })
export class LabelsService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /** The labels that the customer has defined. */
  readonly custom = new LoadedList(() => this.customLabelsOf());
  readonly customerLabelsSub = this.custom.stream;
  readonly system = new LoadedList(() => {
    const { customerId } = this.#login.user;
    return this.#appServer.getURL<SystemLabel[]>(`/tagging/getAllSystemTagsForCustomer?customerId=${customerId}`);
  });
  readonly systemLabelsSub = this.system.stream;
  /** The lists from which `filteredLabelsObservable` chooses. */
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

  /** Loads the custom labels from the server. With a record view, only the labels that it shows. */
  customLabelsOf(recordViewId?: number | null): Observable<Label[]> {
    const view = recordViewId ? `&customerrecordviewId=${recordViewId}` : '';
    return this.#appServer.getURL(
      `/management/getAllLabelsForCustomer?customerId=${this.#login.user.customerId}&tagTypeId=3&skipSubLabels=1${view}`,
    );
  }

  /** Loads the labels from the server, including those of list values. */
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

  /** Loads the chips for this kind of record. The caller handles errors. */
  getChipLabels(moduleId: number): Observable<Label[]> {
    return this.customLabelsOf().pipe(map((custom) => selected(custom, [], moduleId, 0, false) as Label[]));
  }

  /** Loads the labels of all kinds of records. The caller handles errors. */
  getAllLabels(): Observable<Label[]> {
    const { customerId } = this.#login.user;
    return this.#appServer.getURL(
      `/management/getAllLabelsForCustomer?customerId=${customerId}&skipSubLabels=1&moduleId=`,
    );
  }

  /** Replaces changed fields of a shared room by the values of the original. */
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

  /** Replaces changed fields of a shared building by the values of the original. */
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

  /** Saves all views at once and returns the stored list. */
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
