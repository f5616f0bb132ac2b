import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import type { ConfigKey } from '../../core/config-keys.model';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/session/login.service';
import type { Right } from '../../core/session/rights.model';
import { readStored, store } from '../../core/stored-input/preferences';
import { PanelVisibilityService } from '../../labels/visibility/panel-visibility.service';
import type { PanelRule } from '../../labels/visibility/visibility.model';
import { OpenRecordService } from '../../records/open-record.service';

export const sideSlots = ['slot1', 'slot2', 'slot3', 'slot4', 'slot5', 'slot6', 'slot7'] as const;
const slots = [...sideSlots, 'primary'] as const;
export type SlotName = (typeof slots)[number];

export interface PanelSlot {
  /** The name of the panel, see `panels.ts`. */
  type: string;
  /** Whether the panel is open. */
  state: boolean;
}
export type PanelSlotLayout = Record<SlotName, PanelSlot>;

/** A slot with the panel that the open record shows there. */
export interface ShownSlot extends PanelSlot {
  /** Whether the panel is hidden for this user or this record. */
  disabled: boolean;
  /** The panel's slot in the stored layout. */
  place: SlotName;
}

const layoutKey = 'journeySlotLayout123';

/** The conditions for showing a panel. Panels that are missing here are always shown. */
const needs: Record<string, { right?: Right; setting?: ConfigKey; stayOnly?: boolean }> = {
  journey: { right: 'recordJourney' },
  details: { right: 'updateRecord' },
  labels: { right: 'recordLabels' },
  tasks: { right: 'recordTasks' },
  options: { right: 'recordDeals', stayOnly: true },
  payments: { right: 'invoices' },
  expenses: { right: 'invoices' },
  chat: { right: 'recordChat', setting: 'SETTINGS_GUESTCHAT', stayOnly: true },
  background: { setting: 'SETTINGS_AIG_TOKEN' },
};

/** The layout of the record page: which panel is in which slot. Users arrange it on each device. */
@Injectable({ providedIn: 'root' })
export class SlotLayoutService {
  readonly #login = inject(LoginService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #visibility = inject(PanelVisibilityService);
  readonly #config = toSignal(inject(ConfigService).settingUpdate);
  /** The customer's rules that hide panels from some records. No panel is shown until they are loaded. */
  readonly #rules = signal<PanelRule[] | undefined>(undefined);

  readonly defaultLayout: PanelSlotLayout = {
    slot1: { type: 'details', state: false },
    slot2: { type: 'tasks', state: false },
    slot3: { type: 'options', state: false },
    slot4: { type: 'payments', state: false },
    slot5: { type: 'background', state: false },
    slot6: { type: 'expenses', state: false },
    slot7: { type: 'documents', state: false },
    primary: { type: 'journey', state: true },
  };
  readonly #stored = signal(this.defaultLayout);

  /**
   * The layout for the open record. Hidden panels come last. If the primary panel is hidden, the first visible panel takes its
   * place.
   */
  readonly #shown = computed(() => {
    const stored = this.#stored();
    const all = [...slots].map((place): ShownSlot => ({
      ...stored[place],
      place,
      disabled: !this.slotSecurity(stored[place].type),
    }));
    const primary = all.pop()!;
    const ordered = [...all.filter(({ disabled }) => !disabled), ...all.filter(({ disabled }) => disabled)];
    if (primary.disabled && !ordered[0]!.disabled) ordered.push(primary);
    else ordered.unshift(primary);
    const [first, ...others] = ordered;
    return Object.fromEntries([
      ['primary', first!],
      ...sideSlots.map((slot, index) => [slot, others[index]!]),
    ]) as Record<SlotName, ShownSlot>;
  });

  /** Whether the user may see the journey of the open record. */
  readonly hasJourney = computed(() => this.slotSecurity('journey'));

  readonly #enabled = computed(() => sideSlots.filter((slot) => !this.#shown()[slot].disabled).length);

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.#rules.set(undefined));
  }

  // These are signals, so templates follow their changes.

  get slotLayout(): Record<SlotName, ShownSlot> {
    return this.#shown();
  }

  /** The number of side slots that show a panel. They are the first ones. */
  get enabledSlots(): number {
    return this.#enabled();
  }

  /** Loads the stored layout and the customer's rules whenever a record is opened. The promise waits only for the layout. */
  getSLotLayout(): Promise<void> {
    this.#visibility.getPanelConditions().subscribe({
      next: (rules) => this.#rules.set(rules),
      error: (failure: unknown) => {
        console.error(failure);
        this.#rules.update((rules = []) => rules);
      },
    });
    return this.#readLayout();
  }

  /** The panels that are open and that the user may see. The rules for a record may still hide them. */
  openPanels(): string[] {
    const stored = this.#stored();
    const types = slots.filter((slot) => slot === 'primary' || stored[slot].state).map((slot) => stored[slot].type);
    return types.filter((type) => !needs[type]?.right || this.#login.may(needs[type].right));
  }

  /** Whether the panel may be shown, by the user's rights, the record, the rules and the settings. */
  slotSecurity(type: string): boolean {
    const rules = this.#rules();
    if (!this.#login.user.security || !rules) return false;
    const { right, setting, stayOnly } = needs[type] ?? {};
    const rule = rules.find(({ guestpanelsname }) => isPanel(guestpanelsname.toLowerCase(), type));
    return (
      (!right || this.#login.may(right)) &&
      (!setting || Boolean(this.#config()?.[setting]?.value)) &&
      (!stayOnly || this.#openRecord.record()?.kind === 'stay') &&
      this.#visibility.dpv(rule, this.#openRecord.activeRecord.data)
    );
  }

  toggle(slot: SlotName): void {
    const { place } = this.#shown()[slot];
    this.#change((stored) => ({ [place]: { ...stored[place], state: !stored[place].state } }));
  }

  swap(a: SlotName, b: SlotName): void {
    const [from, to] = [this.#shown()[a].place, this.#shown()[b].place];
    this.#change((stored) => ({ [from]: stored[to], [to]: stored[from] }));
  }

  saveSlotLayout(): void {
    void store(layoutKey, this.#stored());
  }

  #change(change: (stored: PanelSlotLayout) => Partial<PanelSlotLayout>): void {
    this.#stored.update((stored) => ({ ...stored, ...change(stored) }));
    this.saveSlotLayout();
  }

  async #readLayout(): Promise<void> {
    const stored = await readStored<PanelSlotLayout>(layoutKey);
    const valid = slots.every((slot) => typeof stored?.[slot]?.type === 'string');
    this.#stored.set(valid ? stored! : this.defaultLayout);
    if (!valid) this.saveSlotLayout();
  }
}

/** Whether a rule is about this panel. Rules name the panel "options" "deals", and use "Payment" for "payments". */
const isPanel = (name: string, type: string): boolean => (name === 'deals' ? type === 'options' : type.includes(name));
