import { Component, computed, effect, inject, input, linkedSignal, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';

import { type ListSource, withRows } from '../core/loaded-list';
import { withTicks } from '../core/newest';
import { NoticeService } from '../core/notices/notice.service';
import { listedIds } from '../core/stored-values.model';
import { InvoicesService } from '../invoices/invoices.service';
import { optional } from '../shared/forms/controls';
import { asText } from '../shared/forms/draft';
import { formParts } from '../shared/forms/form-parts';
import { replacesUnseen, SavedMeanwhile } from '../shared/forms/saved-meanwhile';
import { UnsavedEntryComponent } from '../shared/forms/unsaved-entry.component';
import { BookingConfigService } from './booking-config.service';
import type { BookingWidgetOption } from './booking-widget.model';
import { injectLabelChoices } from './label-choices';

type Value = string | number | number[] | null;

const choices = <T>(list: ListSource<T>, value: keyof T, text: keyof T) =>
  withRows(
    list,
    computed(() => list.rows().map((row) => ({ value: row[value] as unknown, text: row[text] as unknown }))),
  );

/** Ids may come as text, several of them joined by commas. */
function shownValue({ optionType, options, value }: BookingWidgetOption): Value {
  const text = asText(Array.isArray(value) ? value.join(',') : value);
  if (optionType === 'guestlabellist') return listedIds(text);
  if (!text) return null;
  return optionType === 'text' || options?.length ? (value as Value) : Number(text);
}

/** One setting of the widget, saved as soon as it has changed. */
@Component({
  selector: 'app-widget-setting',
  imports: [formParts, UnsavedEntryComponent],
  template: `
    @let type = option().optionType;
    @let label = option().bookingwidgetconfigname;
    @let hint = option().bookingwidgetconfigdescription ?? '';
    @if (lists[type ?? '']; as list) {
      @let multiple = type === 'guestlabellist';
      <app-select-field
        [label]="label"
        [hint]="hint"
        [control]="control"
        [multiple]="multiple"
        [none]="multiple ? '' : 'None'"
        [options]="list"
        (chosen)="changed()"
      />
    }
    @if (option().options?.length) {
      <app-select-field
        none="None"
        [label]="label"
        [hint]="hint"
        [control]="control"
        [options]="option().options!"
        (chosen)="changed()"
      />
    }
    @if (type === 'text' || type === 'number') {
      <app-text-field [label]="label" [hint]="hint" [control]="control" [type]="type" (change)="changed()" />
    }
    @if (unsaved()) {
      <app-unsaved-entry (save)="save()" (takeStored)="takeStored()" />
    }
  `,
})
export class WidgetSettingComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BookingConfigService);
  #saving = Promise.resolve();

  readonly option = input.required<BookingWidgetOption>();

  protected readonly control = optional<Value>();
  protected readonly lists: Partial<Record<string, ListSource<{ value: unknown; text: unknown }>>> = {
    document: choices(this.#service.documents, 'customerDocumentId', 'documentName'),
    message: choices(this.#service.messages, 'CustomerMessageId', 'Description'),
    guestlabellist: choices(injectLabelChoices().guest, 'tagId', 'tagName'),
    frequency: choices(
      inject(InvoicesService).invoiceItemSchedules,
      'invoiceitemscheduleId',
      'invoiceitemschedulename',
    ),
  };
  protected readonly unsaved = signal(false);
  readonly #stored = linkedSignal(() => shownValue(this.option()));
  /** The stored value as the user has seen it. */
  #seen: Value = null;

  constructor() {
    // Newer settings leave alone what the user is typing.
    effect(() => {
      const stored = this.#stored();
      if (this.control.pristine) this.#show(stored);
    });
  }

  /** An entry that could not be saved waits for its button. */
  protected changed(): void {
    if (!this.unsaved()) this.save();
  }

  /** One save after the other: what the user has just saved is no colleague's. */
  protected save(): void {
    const { value, valid } = this.control;
    if (valid) this.#saving = this.#saving.then(() => this.#save(value));
  }

  protected takeStored(): void {
    this.#show(this.#stored());
    this.unsaved.set(false);
  }

  #show(stored: Value): void {
    this.#seen = stored;
    this.control.reset(stored);
  }

  async #save(value: Value): Promise<void> {
    const option = this.option();
    try {
      const saving = this.#service.saveBookingConfig(option, (stored) => this.#newValue(shownValue(stored), value));
      const saved = await lastValueFrom(saving, { defaultValue: value });
      const isSame = this.control.value === value;
      this.#seen = shownValue({ ...option, value: saved });
      this.#stored.set(this.#seen);
      // With what a colleague has ticked meanwhile.
      if (isSame) this.#show(this.#seen);
      this.unsaved.set(false);
      if (!option.lnkbookingwidgetconfigcustomerId) this.#service.getBookingWidgetConfig();
      void this.#notices.show('Config Saved');
    } catch (failure) {
      if (failure instanceof SavedMeanwhile) this.unsaved.set(true);
      else this.takeStored();
      this.#notices.failed(failure);
    }
  }

  /** Ticks are laid over those that are stored now. */
  #newValue(stored: Value, value: Value): string | number | null {
    const seen = this.#seen;
    if (Array.isArray(value)) return withTicks(stored as number[], seen as number[], value).join(',');
    if (!replacesUnseen(value, seen, stored)) return value;
    this.#seen = stored;
    this.#stored.set(stored);
    throw new SavedMeanwhile(this.option().bookingwidgetconfigname);
  }
}
