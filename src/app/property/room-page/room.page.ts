/*
 * Puts together the page of one room: its form, its other panels and the arrangement of these
 * panels, which the user can change. The `layout` signal controls the arrangement. It starts with
 * the default, is replaced once the stored layout has been read, and changes with each call of
 * `swapPanels`, which also stores it. A render effect then moves the existing panel bodies to
 * their places. Heading and details come from the record that the room form has loaded.
 */
import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  numberAttribute,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { RouterLink } from '@angular/router';

import { LoginService } from '../../core/session/login.service';
import { readStored, store } from '../../core/stored-input/preferences';
import { TranslationService } from '../../core/translation.service';
import { UserConfigService } from '../../core/user-config.service';
import { ExpensesListComponent } from '../../expenses/list/expenses-list.component';
import { injectRoomWord } from '../../rooms/room-word';
import { BlockComponent, type BlockMove } from '../../shared/blocks/block.component';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { buttonParts } from '../../shared/page/button-parts';
import { showAsTitle } from '../../shared/page/page-title';
import { RoomFormComponent } from '../room-form/room-form.component';
import { RoomHistoryComponent } from './room-history.component';
import { defaultLayout, readLayout, type RoomPanelLayout, roomPanels, swapPanels } from './room-layout';
import { RoomMessageComponent } from './room-message.component';
import { RoomRatesComponent } from './room-rates.component';
import { RoomTasksComponent } from './room-tasks.component';

/**
 * The code of the dialog is imported only when this function is called, so it doesn't burden the
 * loading of the page.
 */
const linkedInstancesDialog = lazyDialog(
  () => import('../../record-manager/record-page/header/linked-instances.dialog'),
);

/**
 * Used for both reading and storing. Under another key, layouts that are already stored would no
 * longer be found.
 */
const layoutKey = 'roomPanels822';

/**
 * Gives -1 if the history is in the main place.
 */
const historyPlace = ({ sidePanels }: RoomPanelLayout) => sidePanels.findIndex(({ type }) => type === 'history');

/** The page of a room. */
@Component({
  selector: 'app-room',
  imports: [
    buttonParts,
    BlockComponent,
    ExpensesListComponent,
    RouterLink,
    RoomFormComponent,
    RoomHistoryComponent,
    RoomMessageComponent,
    RoomRatesComponent,
    RoomTasksComponent,
  ],
  templateUrl: './room.page.html',
  styleUrl: './room.page.scss',
})
export class RoomPageComponent {
  readonly #dialogs = injectDialogs();
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  private readonly form = viewChild(RoomFormComponent);
  private readonly history = viewChild(RoomHistoryComponent);
  private readonly bodies = viewChildren<ElementRef<HTMLElement>>('body');
  private readonly places = viewChildren<ElementRef<HTMLElement>>('place');

  /**
   * The id can arrive as text: "12" becomes 12, and anything that is not a number becomes 0.
   */
  readonly roomId = input.required({ transform: (id: unknown) => numberAttribute(id, 0) });

  protected readonly login = inject(LoginService);
  protected readonly words = inject(TranslationService);
  protected readonly word = injectRoomWord();
  protected readonly panels = roomPanels;
  protected readonly layout = signal(defaultLayout);
  /**
   * Undefined until the form exists and has loaded its record, so whatever uses it needs a
   * fallback.
   */
  protected readonly room = computed(() => this.form()?.editor.stored()?.room);
  /**
   * For the word "Room" and the number 12, this is "Room 12". Before the room has loaded, `trim`
   * removes the space left at the end.
   */
  protected readonly heading = computed(() => `${this.word()} ${this.room()?.LocationNumber ?? ''}`.trim());
  protected readonly detail = computed(() =>
    [this.room()?.roomTypeName, this.room()?.buildingName].filter(Boolean).join(' · '),
  );

  constructor() {
    showAsTitle(this.heading);
    inject(UserConfigService).list.load();
    void readStored(layoutKey).then((stored) => this.layout.set(readLayout(stored)));
    // Each panel is created once and then moved to its place in the layout, so that it keeps typed text.
    afterRenderEffect(() => {
      // Read only to make the effect depend on it. The `data-place` attributes are plain DOM, so a
      // change to them alone would not run it again.
      this.layout();
      for (const { nativeElement: place } of this.places()) {
        const body = this.bodies().find(
          ({ nativeElement }) => nativeElement.dataset['body'] === place.dataset['place'],
        );
        // When A and B swap, the first place takes B and thereby drops A. A is still in
        // `bodies()`, so its new place can pick it up. A body that is already in place is left
        // alone, because moving it would lose its focus and scroll position.
        if (body && body.nativeElement.parentElement !== place) place.replaceChildren(body.nativeElement);
      }
    });
  }

  /**
   * `index` refers to the layout before the change, so the type of the panel is taken from
   * `before`. In `after`, another panel can be at that index.
   */
  protected swapPanels(index: number, to: BlockMove | 'toggle'): void {
    const before = this.layout();
    const after = swapPanels(before, index, to);
    const { type } = before.sidePanels[index]!;
    this.layout.set(after);
    void store(layoutKey, after);
    // Moving the history from side place 0 to the main place changes 0 to -1 and reloads it.
    // Toggling a panel, or swapping two others, doesn't.
    if (historyPlace(after) !== historyPlace(before)) this.history()?.reload();
    // The focus has to wait until the new layout is rendered. This runs outside an injection
    // context, so the injector is passed along.
    afterNextRender(() => this.#focus(type, to), { injector: this.#injector });
  }

  protected openInstances(): void {
    void this.#dialogs.open(linkedInstancesDialog, {
      customertabletId: this.roomId(),
      excludestatus: [],
      orderBy: 'arrival',
      orderType: 'DESC',
      closeOnNavigation: true,
    });
  }

  /** Moves the focus together with the panel, so that the user can press the same key again. */
  #focus(type: string, button: string): void {
    const block = this.#element.querySelector<HTMLElement>(`[data-panel="${type}"]`);
    // `:scope > header` finds buttons in the block's own header only, not in headers nested deeper
    // in its content.
    const own = (name: string) => block?.querySelector<HTMLElement>(`:scope > header .${name}`);
    // If the panel has no such button at its new place, the focus goes to its toggle button, or
    // else to the block.
    (own(button) ?? own('toggle') ?? block)?.focus();
  }
}
