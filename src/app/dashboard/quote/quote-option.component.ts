/*
 * Edits one option of a quote in its own form. The `deal` input gives the row to the editor, which
 * fills the form through `formValues` and saves through the deals service. The chosen room is kept
 * beside the form, because the type of the room and the heading depend on it before anything is
 * stored. Labels are edited in a separate draft that belongs to the same editor. The surrounding
 * dialog reads the editor's state to learn about unsaved input.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { ConfigService } from '../../core/config.service';
import { TranslationService } from '../../core/translation.service';
import { AdditionalFieldsComponent } from '../../labels/additional-fields.component';
import { LabelDraft } from '../../labels/label-draft';
import { DealsService } from '../../records/deals.service';
import type { Deal } from '../../records/open-record.model';
import { RoomSelectComponent } from '../../rooms/room-select.component';
import type { RoomRecord } from '../../rooms/room.model';
import { RoomsService } from '../../rooms/rooms.service';
import { pickedDay } from '../../shared/dates/days';
import { optional, required } from '../../shared/forms/controls';
import { shownRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { changes } from '../../shared/forms/sent-values';
import { amountFormat } from '../../shared/money/amount-rules';

/**
 * The date field works with a `DateTime`, while the record holds text. Filling and saving both use
 * this conversion, so an untouched date is compared with a value of the same kind.
 */
const formValues = (deal: Deal) => ({ ...deal, expirationDate: pickedDay(deal.expirationDate) });

/** The terms of an option in a quote. Unsaved input is kept when the list is reloaded. */
@Component({
  selector: 'app-quote-option',
  imports: [AdditionalFieldsComponent, formParts, RoomSelectComponent],
  template: `
    @let fields = form.controls;
    <form [formGroup]="form" [appForm]="editor">
      <div class="field-row">
        <app-room-select
          filter="options"
          [formControl]="fields.customerTabletId"
          (roomChanged)="updateRoomType($event)"
        />
        @if (config.isOn('UI_GUESTMANAGER_ROOMTYPE')) {
          <app-text-field readonly label="{{ words['roomAlt'] || 'Room' }} Type" [control]="roomTypeName" />
        }
      </div>
      <div class="field-row">
        <app-select-field
          none="--"
          label="Lease Rate Type"
          optionValue="leaseratetypeId"
          optionText="leaseratetypeName"
          [control]="fields.leaseratetypeId"
          [options]="leaseRateTypes"
        />
        <app-text-field type="amount" prefix="$" label="Lease Rate " [control]="fields.estimatedSize" />
        <app-date-field coming label="Expiration Date" [control]="fields.expirationDate" />
        <app-text-field class="wide" lines="6" label="Notes" [control]="fields.notes" />
      </div>
      <app-additional-fields type="option" [draft]="labels" />
      <footer>
        <app-clash [editor]="editor" />
        <button matButton="filled" [disabled]="editor.saving()">Submit</button>
      </footer>
    </form>
  `,
  styles: `
    footer {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: end;
      gap: 0 1rem;
    }
  `,
})
export class QuoteOptionComponent {
  readonly #deals = inject(DealsService);
  /** Created now, because the list may hold the options of another stay when this one is saved. */
  readonly #newest = this.#deals.list.newest();
  /**
   * Stays undefined until the room field reports a room. Until then, the stored record supplies
   * the number and the type.
   */
  readonly #room = signal<RoomRecord | undefined>(undefined);
  protected readonly config = inject(ConfigService);
  protected readonly leaseRateTypes = inject(RoomsService).leaseRateTypes;
  protected readonly words = inject(TranslationService).items;

  readonly deal = input.required<Deal>();

  /**
   * The names of the controls match the fields of `Deal`, because `save` spreads the changed
   * values over the stored record.
   */
  protected readonly form = new FormGroup({
    customerTabletId: required<number>(),
    leaseratetypeId: optional<number>(),
    estimatedSize: optional<number>(amountFormat()),
    notes: optional(),
    expirationDate: optional<DateTime>(),
  });
  /**
   * Kept out of the form group, so it isn't among the values passed to `save`. It only displays
   * the type of the chosen room.
   */
  protected readonly roomTypeName = optional();
  protected readonly labels = new LabelDraft((deal: Deal) => deal.labelValues);
  /**
   * Public, because the surrounding dialog asks each form for `changed()` and `isSent()`. The
   * initial value reads `form`, `labels` and `deal`, so those fields have to be declared above.
   */
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.labels],
    ...shownRow<Deal>(this.deal, 'dealId', () => this.#newest),
    values: formValues,
    captions: () => ({ customerTabletId: 'Room' }),
    // The order of the spreads matters: the stored record comes first, so that fields without a
    // control are kept, then the changes replace their old values. The room type and the labels
    // come last, because they live outside the form.
    save: (values, stored) =>
      this.#deals.saveDeal({
        ...stored,
        ...(changes(values, formValues(stored!)) as Deal),
        roomTypeName: this.#room()?.roomTypeName ?? stored!.roomTypeName,
        labels: this.labels.allValues(),
      }),
  });

  /** The unit's number and type. They follow the chosen unit, also before it is saved. */
  readonly heading = computed(() => {
    const [room, stored] = [this.#room(), this.editor.stored()];
    // Missing parts are dropped together with the dash: "101" and "Suite" give "101 - Suite", but
    // "101" alone gives "101". Number and type come from the same source, so a new number never
    // appears with the former type.
    const parts = room ? [room.LocationNumber, room.roomTypeName] : [stored?.label, stored?.roomTypeName];
    return parts.filter(Boolean).join(' - ');
  });

  /**
   * Called when the room field reports a room. The signal feeds the heading and the saved record,
   * the control feeds the read-only field. An absent type becomes null, which empties that field.
   */
  protected updateRoomType(room: RoomRecord): void {
    this.#room.set(room);
    this.roomTypeName.setValue(room.roomTypeName ?? null);
  }
}
