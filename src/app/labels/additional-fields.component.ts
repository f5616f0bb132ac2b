import {
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  type OnInit,
  output,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { MatButton } from '@angular/material/button';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatInputModule } from '@angular/material/input';

import { fold } from '../core/fold.model';
import { NoticeService } from '../core/notices/notice.service';
import { LoadedList } from '../core/requests/loaded-list';
import { readStored, store } from '../core/stored-input/preferences';
import { isOn } from '../core/stored-values.model';
import { selectParts } from '../shared/fields/select-parts';
import { FinancialLabelComponent } from './financial-label.component';
import { entryName, type LabelDraft } from './label-draft';
import { LabelFieldComponent } from './label-field.component';
import { drawnNext, grouped, type GuestType, holding, isFor, valued } from './label-values';
import { type Label, type LabelValue, ModuleId, type SyncEntry, type ValuedLabel } from './label.model';
import { LabelsService } from './labels.service';
import { FieldVisibilityService } from './visibility/field-visibility.service';
import type { RuledRecord } from './visibility/visibility.model';

/** The type of record to which the fields belong. "guest" means both stays and contacts. */
export type FieldsType = 'guest' | 'task' | 'room' | 'company' | 'label' | 'option';

const modules: Record<FieldsType, number> = {
  guest: ModuleId.stay,
  task: ModuleId.task,
  room: ModuleId.room,
  company: ModuleId.company,
  label: ModuleId.label,
  option: ModuleId.option,
};

/**
 * The part of a form with the customer's own fields (labels) of a record. It saves nothing itself: the form saves the values of
 * its `LabelDraft`, and is invalid while one of these fields is.
 */
@Component({
  selector: 'app-additional-fields',
  imports: [
    FinancialLabelComponent,
    LabelFieldComponent,
    MatButton,
    MatExpansionModule,
    MatInputModule,
    ReactiveFormsModule,
    selectParts,
  ],
  templateUrl: './additional-fields.component.html',
  styleUrl: './additional-fields.component.scss',
})
export class AdditionalFieldsComponent implements OnInit {
  readonly #destroyed = inject(DestroyRef);
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly #visibility = inject(FieldVisibilityService);

  readonly type = input.required<FieldsType>();
  /** Holds the values. Instead of a draft, the parent can pass `objLabels` and listen to the outputs. */
  readonly draft = input<Pick<LabelDraft<unknown>, 'given' | 'handedOn' | 'mistakes' | 'offered' | 'refusals'>>();
  readonly objLabels = input<LabelValue[] | null>();
  /** The labels to show, instead of the customer's labels for this type of record. */
  readonly inputLabels = input<Label[] | null>();
  readonly guestType = input<GuestType>();
  readonly record = input<RuledRecord | null>();
  /** The contact that is being edited. It is not offered as a value. */
  readonly ActiveGuestMasterId = input<number | null>();
  /** The id of the stored stay that is being edited. The rates of its financial labels can be opened. */
  readonly stayId = input<number | null>();
  /** The id of a record view (a list of stays with its own filter). The labels that this view hides are not shown. */
  readonly activeRecordId = input<number | null>();
  readonly syncLabels = input<SyncEntry[] | null>();
  readonly skipBuilding = input(false);
  readonly sync = input<{ type: 'room' | 'building'; id: number } | null>();

  /** Emits all labels that have a value, including hidden ones. */
  readonly labelChanged = output<ValuedLabel[]>();
  /** Emits the ids of all labels that the form offers. If one of them has no value, the user has cleared it. */
  readonly availableLabels = output<number[]>();
  /** Emits when a value was replaced by that of the original, with the name of its entry in the draft. */
  readonly reloadLabels = output<string | undefined>();

  /** The labels. This component has its own list, because the labels of a record view must not appear on other pages. */
  readonly custom = new LoadedList(() => this.#labels.customLabelsOf(this.activeRecordId()));
  /**
   * Whether the labels are loaded. Until then, no values are reported, because the form would take an empty list for cleared
   * fields.
   */
  readonly #hasLabels = computed(() => Boolean(this.inputLabels()) || this.custom.rows().length > 0);
  readonly failure = computed(() => (this.#hasLabels() ? '' : this.custom.failure()));
  readonly offered = computed(() => {
    const synced = new Map(this.syncLabels()?.map((entry) => [entry.destinationtagId, entry]));
    const labels = this.inputLabels() ?? this.custom.rows().filter((label) => this.#isOffered(label));
    return labels
      .filter((label) => !(this.skipBuilding() && isOn(label.buildingstructure)))
      .map((label): Label => ({ ...synced.get(label.tagId), ...label }));
  });

  /**
   * The values by the label's id. The user's input is kept when the labels are reloaded, and replaced when the form passes new
   * values.
   */
  readonly values = linkedSignal<{ given?: LabelValue[] | null; whose: string }, ReadonlyMap<number, LabelValue>>({
    source: () => ({ given: this.draft()?.given() ?? this.objLabels(), whose: this.#whose() }),
    computation: ({ given, whose }, before) => {
      // The form may pass back the same list that it got from here.
      if (before && given === this.#handedOn && whose === before.source.whose) return before.value;
      return new Map(given?.map((value) => [value.tagId, value]));
    },
  });
  readonly #whose = computed(() => `${this.record()?.customerGuestInstanceId}/${this.record()?.guestMasterId}`);
  #handedOn: ValuedLabel[] | undefined;

  readonly search = new FormControl('', { nonNullable: true });
  readonly #searched = toSignal(this.search.valueChanges, { initialValue: '' });
  readonly #allViews = toSignal(this.#labels.labelViews, { requireSync: true });
  readonly labelViewList = computed(() =>
    this.#allViews().filter(({ moduleIds }) => moduleIds.includes(modules[this.type()])),
  );
  readonly labelViewId = signal<number | null>(null);
  /** The chosen label view. Null if it no longer exists. */
  readonly view = computed(
    () => this.labelViewList().find(({ labelviewId }) => labelviewId === this.labelViewId())?.labelviewId ?? null,
  );

  /** The ids of the fields with invalid text. A search doesn't hide them, because the user couldn't correct them then. */
  readonly mistakes = signal<ReadonlySet<number>>(new Set());
  readonly groups = computed(() => {
    const part = fold(this.#searched());
    const view = this.view();
    const isWanted = (label: Label) =>
      fold(label.tagName).includes(part) && (view === null || label.labelViewIds?.includes(view));
    return grouped(
      this.offered().filter((label) => isOn(label.active) && (isWanted(label) || this.mistakes().has(label.tagId))),
    );
  });
  readonly narrowed = computed(() => this.view() !== null || this.#searched() !== '');
  readonly open = linkedSignal<{ search: string; view: number | null; names: string[] }, ReadonlySet<string>>({
    source: () => ({ search: this.#searched(), view: this.view(), names: this.groups().map(({ name }) => name) }),
    computation: ({ search, view, names }, before) => {
      const searched = before && search !== before.source.search;
      if (search || view !== null || (searched && names.length === 1)) return new Set(names);
      return before && !searched && view === before.source.view ? before.value : new Set();
    },
  });

  /** The number of rendered fields in each group. The others follow step by step, so that the page stays responsive. */
  readonly drawn = signal<ReadonlyMap<string, number>>(new Map());

  constructor() {
    effect((onCleanup) => {
      const next = drawnNext(this.drawn(), this.groups(), this.open());
      if (!next) return;
      const timer = setTimeout(() => this.drawn.set(next));
      onCleanup(() => clearTimeout(timer));
    });
    effect(() => this.draft()?.mistakes.set(this.mistakes()));
    effect(() => {
      if (this.draft()?.refusals()) untracked(() => this.custom.renew());
    });
    effect(() => {
      if (!this.#hasLabels()) return;
      this.draft()?.offered.set(this.offered());
      this.availableLabels.emit(this.offered().map(({ tagId }) => tagId));
    });
    effect(() => {
      const values = this.values();
      if (!this.#hasLabels()) return;
      const handedOn = holding(this.offered(), values);
      this.#handedOn = handedOn;
      this.draft()?.handedOn.set(handedOn);
      this.labelChanged.emit(handedOn);
    });
  }

  ngOnInit(): void {
    this.#visibility
      .getFieldConditions()
      .pipe(takeUntilDestroyed(this.#destroyed))
      .subscribe({ error: (failure: unknown) => console.error(failure) });
    // The cached labels are shown until the new ones are loaded.
    if (!this.activeRecordId()) this.custom.set(this.#labels.custom.rows());
    this.custom.load();
    void readStored<number>(this.#viewKey).then((id) => this.labelViewId.set(Number(id) || null));
  }

  chooseView(id: number | null): void {
    this.labelViewId.set(id);
    void store(this.#viewKey, id);
  }

  change(value: LabelValue): void {
    this.values.update((values) => new Map(values).set(value.tagId, value));
  }

  mark({ tagId }: Label, mistaken: boolean): void {
    this.mistakes.update((ids) => new Set(mistaken ? [...ids, tagId] : [...ids].filter((id) => id !== tagId)));
  }

  toggle(group: string, isOpen: boolean): void {
    if (this.open().has(group) === isOpen) return;
    this.open.update((open) => new Set(isOpen ? [...open, group] : [...open].filter((name) => name !== group)));
  }

  /** A financial label with its value on the stay. Undefined for other labels. */
  protected financial(label: Label): ValuedLabel | undefined {
    if (!isOn(label.isFunctionalLabel) || Number(label.functionallabeltypeId) !== 1) return undefined;
    const stayId = this.stayId();
    const given = (this.draft()?.given() ?? this.objLabels())?.find(({ tagId }) => stayId && tagId === label.tagId);
    return { ...valued(label, given), customerguestinstanceId: stayId ?? null };
  }

  /** Replaces the value of a synced field by that of the original. */
  syncRefresh({ tagId }: Label): void {
    const { type, id } = this.sync() ?? {};
    if (!type || !id) return;
    const destinationtagIds = [tagId];
    const refreshed =
      type === 'room'
        ? this.#labels.syncRoomLabel({ destinationcustomertabletId: id, destinationtagIds })
        : this.#labels.syncBuildingLabel({ destinationtagvalueId: id, destinationtagIds });
    refreshed.subscribe({
      next: () => {
        this.reloadLabels.emit(entryName(tagId));
        void this.#notices.show('Sync complete');
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  get #viewKey(): string {
    return `${this.type()}LabelView`;
  }

  #isOffered(label: Label): boolean {
    const guestType = this.guestType();
    return (
      label.moduleId.includes(modules[this.type()]) &&
      Number(label.updateGuestDisplay) === 1 &&
      isFor(label, guestType) &&
      (!guestType || this.#visibility.dfv(label, this.record() ?? {}))
    );
  }
}
