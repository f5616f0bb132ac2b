/*
 * Shows the journey of the open record, a few entries at a time, and narrows it by the chosen
 * filters. Entries come from the record's parts and pass through a list view, and the cards add
 * back those that the user is working on. Another panel can ask for an entry through the shared
 * "sought" signal, which makes this one draw the list as far as that entry and scroll to it.
 */
import {
  afterNextRender,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  signal,
  untracked,
} from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { JourneyActionsService } from '../../../journey-item/journey-actions.service';
import { entryKey, isOpen } from '../../../journey-item/journey-entry';
import { JourneyItemComponent } from '../../../journey-item/journey-item.component';
import { JourneyToolsComponent } from '../../../journey-item/journey-tools.component';
import { type JourneyEntry, RecordDataType } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { ListEndComponent } from '../../../shared/lists/list-end.component';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { ListView } from '../../../shared/lists/list-view';
import { partList } from '../part-list';
import { RecordPanels } from '../record-panels';
import { filterJourney, journeyToggles } from './journey-filter';

/**
 * The keys are the values that "sought" can hold, and each function recognises a matching entry.
 */
const isAbout = {
  open: isOpen,
  // An entry without a group has no sender to check, so it doesn't match.
  chat: ({ group }: JourneyEntry) => group?.some(({ senderType }) => senderType === 'guest') ?? false,
};

/** The panel with the journey of the open record, newest entry first. Users can add entries to it. */
@Component({
  selector: 'app-record-journey',
  imports: [JourneyItemComponent, JourneyToolsComponent, ListEndComponent, ListStateComponent, MatIcon],
  templateUrl: './record-journey.component.html',
  styleUrl: './record-journey.component.scss',
})
export class RecordJourneyComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly actions = inject(JourneyActionsService);

  readonly entryKey = entryKey;
  readonly toggles = journeyToggles;
  readonly fits = filterJourney;
  readonly #entries = partList(({ journey }) => journey);
  readonly journey = new ListView(this.#entries, {
    filter: { journeyFilters: [] as string[] },
    fits: (entry, { journeyFilters }) => filterJourney(entry, journeyFilters),
    // The number of entries that are drawn at once. Three take no longer than one frame.
    atOnce: 3,
  });
  /**
   * Holds keys and not the entries themselves, so an entry still counts as in use after a reload
   * has replaced its object.
   */
  readonly #inUse = signal<string[]>([]);
  /**
   * The drawn entries. An entry that the user is working on is kept even if a filter excludes it, so that typed text isn't
   * lost.
   */
  readonly cards = computed(() => {
    const [shown, inUse] = [this.journey.shown(), this.#inUse()];
    if (!inUse.length) return shown;
    const drawn = new Set(shown);
    // Filters all rows instead of appending the kept entries, so that each keeps its place in the
    // order and none appears twice.
    return this.#entries.rows().filter((entry) => drawn.has(entry) || inUse.includes(entryKey(entry)));
  });

  constructor() {
    const { sought } = inject(RecordPanels);
    effect(() => {
      // If no row matches yet, the request stays set, and the effect tries again when the rows
      // change. Once found, it is cleared, so that the panel scrolls only once.
      const entry = sought() && this.#entries.rows().find(isAbout[sought()!]);
      if (!entry) return;
      sought.set(undefined);
      // Keeps the signals that #lead reads from becoming dependencies of the effect.
      untracked(() => this.#lead(entry));
    });
    this.actions.reload();
    inject(OpenRecordService).getRecordData(RecordDataType.chat);
  }

  toggle(value: string): void {
    this.journey.filter.journeyFilters.update((chosen) =>
      chosen.includes(value) ? chosen.filter((other) => other !== value) : [...chosen, value],
    );
  }

  keep(entry: JourneyEntry, inUse: boolean): void {
    const key = entryKey(entry);
    // Does nothing if the state is already right, so repeated reports can't add a key twice.
    if (inUse === this.#inUse().includes(key)) return;
    this.#inUse.update((keys) => (inUse ? [...keys, key] : keys.filter((other) => other !== key)));
  }

  /**
   * The list must be opened up first, because the loop ends only when the entry is among the shown
   * ones.
   */
  #lead(entry: JourneyEntry): void {
    this.journey.showAll();
    while (!this.journey.shown().includes(entry)) this.journey.drawMore();
    // Counted in the cards and not in the shown entries, because kept entries take up list items
    // too.
    const index = this.cards().indexOf(entry);
    // Newly drawn cards are in the DOM only after the next render. The injector is passed because
    // this runs outside an injection context.
    afterNextRender(
      () => this.#element.querySelectorAll<HTMLElement>('ol > li')[index]?.scrollIntoView({ block: 'start' }),
      { injector: this.#injector },
    );
  }
}
