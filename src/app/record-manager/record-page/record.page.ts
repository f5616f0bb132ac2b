import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { MatMenuModule } from '@angular/material/menu';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { catchError, map, of, switchMap } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { failureText } from '../../core/notices/failure-text';
import { type NavigationInfo, navigationInfo } from '../../core/routing/navigation-info';
import { LoginService } from '../../core/session/login.service';
import { readStored, store } from '../../core/stored-input/preferences';
import { stayWordIn, type TranslationEntry } from '../../core/translation.service';
import { recordKey } from '../../records/open-record.model';
import { OpenRecordService } from '../../records/open-record.service';
import { RecordOperationsService } from '../../records/record-operations.service';
import { titleCase } from '../../records/record-form/record-labels';
import { fullName, type StayRecord } from '../../records/record.model';
import { RecordsService } from '../../records/records.service';
import { buttonParts } from '../../shared/page/button-parts';
import { EmptyStateComponent } from '../../shared/page/empty-state.component';
import { injectNarrowScreen } from '../../shared/page/narrow-screen';
import { showAsTitle } from '../../shared/page/page-title';
import { ProgressComponent } from '../../shared/page/progress.component';
import { RecordSearchBarComponent } from '../list/record-search-bar.component';
import { RecordDisplay } from '../list/record-display.service';
import { alertMarks, type Mark } from '../list/rows/record-marks';
import { GuidedTourComponent, type TourStep } from './guided-tour.component';
import { RecordHeaderComponent } from './header/record-header.component';
import { staySummary } from './header/stay-summary';
import { RecordBlockComponent } from './record-block.component';
import { RecordPanels } from './record-panels';
import { sideSlots, SlotLayoutService } from './slot-layout.service';

const tourKey = 'viewedRecordTour';

/** The page of a stay or a contact. Its content is created anew for each record. */
@Component({
  selector: 'app-record',
  imports: [
    buttonParts,
    EmptyStateComponent,
    GuidedTourComponent,
    RouterLink,
    MatMenuModule,
    NgTemplateOutlet,
    ProgressComponent,
    RecordBlockComponent,
    RecordHeaderComponent,
    RecordSearchBarComponent,
  ],
  providers: [RecordPanels],
  templateUrl: './record.page.html',
  styleUrl: './record.page.scss',
})
export class RecordComponent {
  readonly #display = inject(RecordDisplay);
  readonly #login = inject(LoginService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #operations = inject(RecordOperationsService);
  readonly #panels = inject(RecordPanels);
  readonly #records = inject(RecordsService);
  readonly #page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #route = inject(ActivatedRoute);
  readonly #router = inject(Router);
  private readonly tour = viewChild.required(GuidedTourComponent);
  #tourTimer: ReturnType<typeof setTimeout> | undefined;

  readonly titleCase = titleCase;
  readonly layout = inject(SlotLayoutService);
  /** Whether the screen is narrow. Phones show no search bar above the record, because the list has one. */
  readonly narrow = injectNarrowScreen();
  /** Whether the side panels are shown. On phones, they replace the primary panel. */
  readonly sideOpen = signal(!this.narrow());
  readonly sideBlocks = computed(() => sideSlots.map((slot) => ({ slot, type: this.layout.slotLayout[slot].type })));
  /**
   * The open record as a list with at most one entry. With `@for`, the content is created anew when another record is opened.
   */
  readonly opened = computed(() => [this.#openRecord.record()].filter((record) => record !== undefined));
  readonly loaded = computed(() => Object.keys(this.#openRecord.activeRecord.data).length > 0);
  /** The marks that lead to an entry of the journey. */
  readonly marks = computed(() =>
    alertMarks(this.#openRecord.activeRecord.data as StayRecord).filter(
      ({ isAbout }) => isAbout && this.layout.hasJourney(),
    ),
  );
  readonly name = computed(() => fullName(this.#openRecord.activeRecord.data));
  /** What a phone shows below the name while the side panels are closed: a stay in short, or the status of a contact. */
  readonly summary = computed(() => {
    const data = this.#openRecord.activeRecord.data as StayRecord;
    return this.#openRecord.record()?.kind === 'stay'
      ? staySummary(data, this.#display.today(), this.#display.words().room)
      : data.statusFlagDesc;
  });
  readonly failure = computed(() => {
    const failure = this.#openRecord.failure();
    return failure ? failureText(failure) : '';
  });
  /** The address of the stay into which this one has been merged, if any. */
  readonly mergedInto = toSignal(
    toObservable(this.failure).pipe(
      switchMap((failure) => {
        const stayId = failure && this.#openRecord.record()?.stayId;
        return stayId ? this.#operations.mergedInto(stayId).pipe(catchError(() => of(undefined))) : of(undefined);
      }),
      map((found) => found?.guestId && `/main/records/${this.#route.snapshot.params['type']}/${found.guestId}`),
    ),
  );

  /** Whether the guided tour has been completed. Until then, the page shows the example block that the tour explains. */
  readonly viewedTour = signal(true);
  readonly tourSteps: TourStep[] = [
    {
      anchor: 'block',
      title: 'Content Blocks',
      content: 'These are content blocks',
      hint: 'Each block shows one part of the stay, like its tasks or its chat.',
    },
    { anchor: 'toggle-visible', title: 'Visibility', content: 'Content blocks can be expanded or minimized' },
    { anchor: 'move-up', title: 'Move Up', content: 'You can move them up the list' },
    { anchor: 'move-down', title: 'Move Down', content: 'Or down the list' },
    { anchor: 'move-primary', title: 'Primary View', content: 'And you can switch them out with the primary view' },
  ];

  constructor() {
    inject(ConfigService).get();
    showAsTitle(() => this.name() || 'Record');
    this.#route.params.pipe(takeUntilDestroyed()).subscribe(({ type, id }) => this.#show(type as string, id as string));
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.#tourTimer);
      this.#openRecord.close();
    });
    const unseen = signal(false);
    void readStored(tourKey).then((viewed) => unseen.set(viewed !== true));
    effect(() => {
      if (!unseen() || !this.loaded()) return;
      unseen.set(false);
      untracked(() => this.startTour());
    });
  }

  retry(): void {
    this.#openRecord.refresh();
  }

  toggleSide(): void {
    this.sideOpen.update((isOpen) => !isOpen);
    if (this.narrow()) this.#page.scrollIntoView();
  }

  /** Scrolls to the journey entry that explains a mark. */
  show({ isAbout }: Mark): void {
    if (this.narrow()) this.sideOpen.set(false);
    const { slotLayout } = this.layout;
    const closed = sideSlots.find((slot) => slotLayout[slot].type === 'journey' && !slotLayout[slot].state);
    if (closed) this.layout.toggle(closed);
    this.#panels.sought.set(isAbout);
  }

  /** Starts the guided tour, after the example block has had time to appear. */
  startTour(): void {
    this.sideOpen.set(true);
    this.viewedTour.set(false);
    clearTimeout(this.#tourTimer);
    this.#tourTimer = setTimeout(() => this.tour().start(), 750);
  }

  endTour(): void {
    this.viewedTour.set(true);
    this.sideOpen.set(!this.narrow());
    // On phones, the tour has scrolled the page, so it returns to the record's name.
    this.#page.scrollIntoView();
    void store(tourKey, true);
  }

  #show(type: string, id: string): void {
    const stayWord = stayWordIn(this.#route.snapshot.data['translateItems'] as TranslationEntry[]);
    if (type !== stayWord && type !== 'contact') {
      const corrected = ['/main/records', stayWord, id];
      const info: NavigationInfo = { ...navigationInfo(this.#router), isByUser: true };
      void this.#router.navigate(corrected, { replaceUrl: true, info });
      return;
    }
    // If no list has been open before, for example after a reload, the link back leads to the record's own list. Users without
    // access to the contacts get back to the stays.
    if (!this.#records.begun) this.#records.contacts = type === 'contact' && this.#login.may('contactManager');
    this.#openRecord.open(recordKey(type === 'contact' ? 'contact' : 'stay', id));
  }
}
