import { LiveAnnouncer } from '@angular/cdk/a11y';
import {
  afterNextRender,
  Component,
  computed,
  DOCUMENT,
  effect,
  type ElementRef,
  EnvironmentInjector,
  inject,
  input,
  linkedSignal,
  resource,
  type Type,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';

import { injectNewerConsole } from '../../core/routing/failed-navigation';
import { OpenRecordService } from '../../records/open-record.service';
import { titleCase } from '../../records/record-form/record-labels';
import { BlockComponent, type BlockMove } from '../../shared/blocks/block.component';
import { type Panel, panels } from './panels';
import { RecordPanels } from './record-panels';
import { type SlotName, SlotLayoutService } from './slot-layout.service';

/** Panels whose code is already loaded. They are drawn in the same frame as the page. */
const loaded = new Map<Panel, Type<unknown>>();

/** A block of the record page. It shows the panel that the layout on this device assigns to this slot. */
@Component({
  selector: 'app-record-journey-block',
  imports: [BlockComponent, MatButton],
  templateUrl: './record-block.component.html',
  styleUrl: './record-block.component.scss',
  host: {
    '[hidden]': 'entry()?.disabled',
    '[attr.data-panel]': 'type()',
    '[attr.tabindex]': 'isPrimary() ? -1 : null',
  },
})
export class RecordBlockComponent {
  readonly #announcer = inject(LiveAnnouncer);
  readonly #document = inject(DOCUMENT);
  readonly #injector = inject(EnvironmentInjector);
  readonly #layout = inject(SlotLayoutService);
  readonly #openNewer = injectNewerConsole();
  readonly #openRecord = inject(OpenRecordService);
  readonly #panels = inject(RecordPanels);

  readonly titleCase = titleCase;
  /** The slot of the block. "example" is an empty block that the guided tour explains. */
  readonly slot = input<SlotName | 'example'>('example');
  readonly tourActive = input(false);

  readonly entry = computed(() => {
    const slot = this.slot();
    return slot === 'example' ? undefined : this.#layout.slotLayout[slot];
  });
  readonly type = computed(() => this.entry()?.type ?? 'example');
  readonly icon = computed(() => panels[this.type()]?.icon ?? 'widgets');
  readonly isPrimary = computed(() => this.slot() === 'primary');
  readonly isOpen = computed(() => Boolean(this.entry()?.state) && !this.entry()?.disabled);
  readonly isShown = computed(() => this.isOpen() || (this.isPrimary() && !this.entry()?.disabled));
  /** Whether the panel has been opened once. It is only hidden when it is closed, so that it keeps unsaved input. */
  readonly #wasShown = linkedSignal<boolean, boolean>({
    source: this.isShown,
    computation: (isShown, before) => isShown || Boolean(before?.value),
  });
  readonly panel = computed(() => (this.#wasShown() ? panels[this.type()] : undefined));
  readonly content = resource({
    params: () => this.panel(),
    loader: async ({ params: panel }) => {
      const component = await panel.load();
      loaded.set(panel, component);
      return component;
    },
  });
  readonly #component = computed(() => {
    const panel = this.panel();
    return this.content.hasValue() ? this.content.value() : panel && loaded.get(panel);
  });
  private readonly place = viewChild.required<ElementRef<HTMLElement>>('place');

  readonly #number = computed(() => Number(this.slot().slice(4)));
  readonly canMoveUp = computed(() => !this.entry() || this.#number() > 1);
  readonly canMoveDown = computed(() => !this.entry() || this.#number() < this.#layout.enabledSlots);
  readonly alert = computed(() => {
    const { chatAlert, guestAlert } = this.#openRecord.activeRecord.data;
    return Boolean((this.type() === 'chat' && chatAlert) || (this.type() === 'journey' && guestAlert));
  });

  constructor() {
    effect(() => {
      const component = this.#component();
      this.place().nativeElement.replaceChildren(...(component ? [this.#panels.element(component)] : []));
    });
  }

  toggle(): void {
    const slot = this.slot();
    if (slot !== 'example') this.#layout.toggle(slot);
  }

  /**
   * Tries to load the panel's code again. Some browsers never load a file again that has failed once. Then the whole page is
   * reloaded, and the browser asks before unsaved input in other blocks is lost.
   */
  tryAgain(): void {
    this.panel()!
      .load()
      .then(() => this.content.reload(), this.#openNewer);
  }

  swapTo(direction: BlockMove): void {
    const slot = this.slot();
    if (slot === 'example') return;
    const place = this.#number() + (direction === 'up' ? -1 : 1);
    const type = this.type();
    this.#layout.swap(slot, direction === 'primary' ? 'primary' : (`slot${place}` as SlotName));
    if (direction !== 'primary') void this.#announcer.announce(`Place ${place} of ${this.#layout.enabledSlots}`);
    afterNextRender({ read: () => this.#focus(type, direction) }, { injector: this.#injector });
  }

  /** Moves the focus together with the panel, so that the user can move it again by keyboard. */
  #focus(type: string, direction: string): void {
    const block = this.#document.querySelector<HTMLElement>(`[data-panel="${type}"]`);
    const button =
      block?.querySelector<HTMLElement>(`header .${direction}`) ?? block?.querySelector<HTMLElement>('header .toggle');
    (button ?? block)?.focus();
  }
}
