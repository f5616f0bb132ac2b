import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import type { ConfigKey } from '../../core/config-keys.model';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import { readStored, store } from '../../core/preferences';
import type { Right } from '../../core/rights.model';
import { PanelVisibilityService } from '../../labels/visibility/panel-visibility.service';
import type { PanelRule } from '../../labels/visibility/visibility.model';
import { OpenRecordService } from '../../records/open-record.service';

export const sideSlots = ['slot1', 'slot2', 'slot3', 'slot4', 'slot5', 'slot6', 'slot7'] as const;
const slots = [...sideSlots, 'primary'] as const;
export type SlotName = (typeof slots)[number];

export interface PanelSlot {
  /** Names the panel. */
  type: string;
  /** Open. */
  state: boolean;
}
export type PanelSlotLayout = Record<SlotName, PanelSlot>;

/** A slot as the open record shows it. */
export interface ShownSlot extends PanelSlot {
  /** The panel is not for this user, or not for this record. */
  disabled: boolean;
  /** Where the panel stands in the stored layout. */
  place: SlotName;
}

const layoutKey = 'journeySlotLayout123';

/** What a panel needs to be shown; one that isn't named here needs nothing. */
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

/** Which panel stands where on the record page, as the user arranged it on this device. */
@Injectable({ providedIn: 'root' })
export class SlotLayoutService {
  readonly #login = inject(LoginService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #visibility = inject(PanelVisibilityService);
  readonly #config = toSignal(inject(ConfigService).settingUpdate);
  /** Until they have been answered, no panel is shown: one may be hidden from this record. */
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

  /** Disabled panels stand behind the others; a disabled primary panel makes room for the first of them. */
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

  readonly #enabled = computed(() => sideSlots.filter((slot) => !this.#shown()[slot].disabled).length);

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.#rules.set(undefined));
  }

  // Reading these in a template follows their changes.

  get slotLayout(): Record<SlotName, ShownSlot> {
    return this.#shown();
  }

  /** How many side slots have something to show: they are the first ones. */
  get enabledSlots(): number {
    return this.#enabled();
  }

  /** Reads the device's layout and the customer's rules; called whenever a record is opened. Waits for the layout only. */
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

  /** The panels that the user keeps open and has the right to; a record's rules may still hide them. */
  openPanels(): string[] {
    const stored = this.#stored();
    const types = slots.filter((slot) => slot === 'primary' || stored[slot].state).map((slot) => stored[slot].type);
    return types.filter((type) => !needs[type]?.right || this.#login.may(needs[type].right));
  }

  /** Whether user, record, rules and settings admit the panel. */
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

  /** Opens or closes a slot. */
  toggle(slot: SlotName): void {
    const { place } = this.#shown()[slot];
    this.#change((stored) => ({ [place]: { ...stored[place], state: !stored[place].state } }));
  }

  /** Exchanges the panels of two slots. */
  swap(one: SlotName, other: SlotName): void {
    const [from, to] = [this.#shown()[one].place, this.#shown()[other].place];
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

/** Rules know the options by another name, and "Payment" the payments. */
const isPanel = (name: string, type: string): boolean => (name === 'deals' ? type === 'options' : type.includes(name));
