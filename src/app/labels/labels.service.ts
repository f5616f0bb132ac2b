import { inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, combineLatest, map, type Observable } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { CallBlockRegistry } from '../core/call-block-registry';
import type { ListSource } from '../core/loaded-list';
import { LoginService } from '../core/login.service';
import { failureText } from '../core/notices/failure-text';
import { byCapitals } from '../shared/lists/by-text';
import { LabelChanges } from './label-changes';
import { isSet, type Label, type LabelView, type SystemLabel } from './label.model';

/** 1 fields of the form, 0 chips that are put on records from lists, -1 both. */
export type LabelDisplay = -1 | 0 | 1;

type SyncRequest = { destinationtagIds: number[] } | { interfacefieldIds: number[] };

const nothingLoaded = () => ({
  custom: [] as Label[],
  info: [] as Label[],
  system: [] as SystemLabel[],
});

/** The customer's labels: loaded once per sign-in, shared by every page. */
@Injectable({ providedIn: 'root' })
export class LabelsService {
  readonly #appServer = inject(AppServerService);
  readonly #flags = inject(CallBlockRegistry)._labels;
  readonly #login = inject(LoginService);

  obj = nothingLoaded();
  readonly customerLabelsSub = new BehaviorSubject<Label[]>([]);
  readonly systemLabelsSub = new BehaviorSubject<SystemLabel[]>([]);
  readonly labelViews = new BehaviorSubject<LabelView[]>([]);
  /** Why the customer's labels didn't come, as a sentence; empty when they did. */
  readonly failure = signal('');
  /** The customer's labels for a field or a form that says so when they didn't come. */
  readonly customList: ListSource<Label> = {
    rows: toSignal(this.customerLabelsSub, { requireSync: true }),
    loading: () => false,
    failure: this.failure,
    retry: () => this.reloadCustomLabels(),
  };
  readonly #systemFailure = signal('');
  /** The same for the system's own labels. */
  readonly systemList: ListSource<SystemLabel> = {
    rows: toSignal(this.systemLabelsSub, { requireSync: true }),
    loading: () => false,
    failure: this.#systemFailure,
    retry: () => {
      this.#flags.systemCalled = false;
      this.getSystemLabels();
    },
  };
  /** What `filteredLabelsObservable` chooses from. */
  readonly lists = [this.customList, this.systemList];

  constructor() {
    this.#login.sessionStarted.subscribe(() => this.#loadViews());
    this.#login.sessionEnded.subscribe(() => {
      this.obj = nothingLoaded();
      this.customerLabelsSub.next([]);
      this.systemLabelsSub.next([]);
      this.labelViews.next([]);
      this.failure.set('');
      this.#systemFailure.set('');
    });
    inject(LabelChanges).subscribe(() =>
      Object.assign(this.#flags, { getCalled: false, customCalled: false, systemCalled: false }),
    );
    if (this.#login.user.userId) this.#loadViews();
  }

  /** The labels of one kind of entity. */
  get(moduleId?: number, callback?: () => void): void {
    if (this.#flags.getCalled) return;
    this.#flags.getCalled = true;
    this.obj = { ...this.obj, info: [] };
    this.#load<Label[]>(
      `/management/getAllLabelsForCustomer`,
      `&skipSubLabels=1&moduleId=${moduleId ?? ''}`,
      (info) => {
        this.obj = { ...this.obj, info };
        this.customerLabelsSub.next(info);
        callback?.();
      },
    );
  }

  /** The labels that the customer defined; with a record view, those that the view shows. */
  getCustomLabels(recordViewId?: number | null, callback?: () => void): void {
    if (this.#flags.customCalled) return;
    this.#flags.customCalled = true;
    const view = recordViewId ? `&customerrecordviewId=${recordViewId}` : '';
    this.#load<Label[]>(
      '/management/getAllLabelsForCustomer',
      `&tagTypeId=3&skipSubLabels=1${view}`,
      (custom) => {
        this.obj = { ...this.obj, custom };
        this.failure.set('');
        this.customerLabelsSub.next(custom);
        callback?.();
      },
      (failure) => this.failure.set(failureText(failure)),
    );
  }

  /** Asks for them even if that has been done. */
  reloadCustomLabels(recordViewId?: number | null): void {
    this.#flags.customCalled = false;
    this.getCustomLabels(recordViewId);
  }

  getSystemLabels(callback?: () => void): void {
    if (this.#flags.systemCalled) return;
    this.#flags.systemCalled = true;
    this.obj = { ...this.obj, system: [] };
    this.#load<SystemLabel[]>(
      '/tagging/getAllSystemTagsForCustomer',
      '',
      (system) => {
        this.obj = { ...this.obj, system };
        this.#systemFailure.set('');
        this.systemLabelsSub.next(system);
        callback?.();
      },
      (failure) => this.#systemFailure.set(failureText(failure)),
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
    const { customerId } = this.#login.user;
    return this.#appServer
      .getURL<Label[]>(`/management/getAllLabelsForCustomer?customerId=${customerId}&tagTypeId=3&skipSubLabels=1`)
      .pipe(map((custom) => selected(custom, [], moduleId, 0, false) as Label[]));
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
    return this.#appServer.post('/sync/syncRoomLabel', {
      ...request,
      destinationcustomerId: this.#login.user.customerId,
    });
  }

  /** The same for a building. */
  syncBuildingLabel(request: SyncRequest & { destinationtagvalueId: number }): Observable<unknown> {
    return this.#appServer.post('/sync/syncBuildingLabel', {
      ...request,
      destinationcustomerId: this.#login.user.customerId,
    });
  }

  /** Stores all views at once; the answer is the stored list. */
  saveLabelViews(labelViews: (Omit<LabelView, 'labelviewId'> & Partial<LabelView>)[]): Observable<LabelView[]> {
    return this.#appServer.post('/labelviews/saveLabelViews', { customerId: this.#login.user.customerId, labelViews });
  }

  #loadViews(): void {
    const { customerId } = this.#login.user;
    this.#appServer.post<LabelView[]>('/labelViews/getLabelViews', { customerId }).subscribe({
      next: (views) => this.labelViews.next(views),
      error: (failure: unknown) => console.error(failure),
    });
  }

  #load<T>(path: string, more: string, loaded: (reply: T) => void, failed?: (failure: unknown) => void): void {
    this.#appServer.getURL<T>(`${path}?customerId=${this.#login.user.customerId}${more}`).subscribe({
      next: loaded,
      error: (failure: unknown) => {
        console.error(failure);
        failed?.(failure);
      },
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
      isSet(label.active) &&
      (display === -1 || display === Number(label.updateGuestDisplay ?? 0)),
  );
  const chosen = withSystemLabels && custom.length ? system.filter((label) => isSet(label.selected)) : [];
  return [...chosen, ...qualifying].sort(byCapitals(({ tagName }) => tagName));
}
