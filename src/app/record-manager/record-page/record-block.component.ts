import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, resource } from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatTooltip } from '@angular/material/tooltip';

import { OpenRecordService } from '../../records/open-record.service';
import { titleCase } from '../../records/record-form/record-labels';
import { type SlotName, SlotLayoutService } from '../../records/slot-layout.service';
import { EmptyStateComponent } from '../../shared/empty-state.component';
import { MarkComponent } from '../../shared/mark.component';
import { panels } from './panels';

/** One block of the record page: its panel, and the bar with which the user opens, closes and moves it. */
@Component({
  selector: 'app-record-journey-block',
  imports: [EmptyStateComponent, MarkComponent, MatButton, MatIcon, MatIconButton, MatTooltip, NgComponentOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './record-block.component.html',
  styleUrl: './record-block.component.scss',
  host: { '[class.open]': 'isOpen()', '[class.primary]': 'isPrimary()', '[hidden]': 'entry()?.disabled' },
})
export class RecordBlockComponent {
  readonly #layout = inject(SlotLayoutService);
  readonly #openRecord = inject(OpenRecordService);

  readonly titleCase = titleCase;
  /** The example is the one that the guided tour explains; it has no panel. */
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
  readonly panel = computed(() => (this.isOpen() || this.isPrimary() ? panels[this.type()] : undefined));
  readonly content = resource({
    params: () => this.panel()?.load,
    loader: ({ params: load }) => load(),
  });

  readonly #number = computed(() => Number(this.slot().slice(4)));
  readonly canMoveUp = computed(() => !this.entry() || this.#number() > 1);
  readonly canMoveDown = computed(() => !this.entry() || this.#number() < this.#layout.enabledSlots);
  readonly alert = computed(() => {
    const { chatAlert, guestAlert } = this.#openRecord.activeRecord.data;
    return (this.type() === 'chat' && chatAlert) || (this.type() === 'journey' && guestAlert);
  });

  toggle(): void {
    const slot = this.slot();
    if (slot !== 'example') this.#layout.toggle(slot);
  }

  swapTo(direction: 'up' | 'down' | 'primary'): void {
    const slot = this.slot();
    if (slot === 'example') return;
    const neighbour = `slot${this.#number() + (direction === 'up' ? -1 : 1)}` as SlotName;
    this.#layout.swap(slot, direction === 'primary' ? 'primary' : neighbour);
  }
}
