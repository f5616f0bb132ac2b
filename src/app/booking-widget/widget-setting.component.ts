import type { Subscription } from 'rxjs';
import { Component, computed, effect, inject, input, linkedSignal } from '@angular/core';

import { type ListSource, withRows } from '../core/loaded-list';
import { withTicks } from '../core/newest';
import { NoticeService } from '../core/notices/notice.service';
import { listedIds } from '../core/stored-values.model';
import { InvoicesService } from '../invoices/invoices.service';
import { optional } from '../shared/forms/controls';
import { asText } from '../shared/forms/draft';
import { formParts } from '../shared/forms/form-parts';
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

/** Ticks are laid over those that are stored now. */
function newValue(stored: BookingWidgetOption, before: Value, value: Value): Value {
  if (!Array.isArray(value)) return value;
  return withTicks(shownValue(stored) as number[], before as number[], value).join(',');
}

/** One setting of the widget, saved as soon as it has changed. */
@Component({
  selector: 'app-widget-setting',
  imports: [formParts],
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
        (chosen)="save()"
      />
    }
    @if (option().options?.length) {
      <app-select-field
        none="None"
        [label]="label"
        [hint]="hint"
        [control]="control"
        [options]="option().options!"
        (chosen)="save()"
      />
    }
    @if (type === 'text' || type === 'number') {
      <app-text-field [label]="label" [hint]="hint" [control]="control" [type]="type" (change)="save()" />
    }
  `,
})
export class WidgetSettingComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BookingConfigService);
  #saving: Subscription | undefined;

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
  readonly #stored = linkedSignal(() => shownValue(this.option()));

  constructor() {
    // Newer settings leave alone what the user is typing.
    effect(() => {
      const stored = this.#stored();
      if (this.control.pristine) this.control.reset(stored);
    });
  }

  protected save(): void {
    if (this.control.invalid) return;
    const [option, before, value] = [this.option(), this.#stored(), this.control.value];
    // A newer value holds what this one has changed.
    this.#saving?.unsubscribe();
    this.#saving = this.#service
      .saveBookingConfig(option, (stored) => newValue(stored, before, value))
      .subscribe({
        next: (saved) => {
          const isSame = this.control.value === value;
          this.#stored.set(shownValue({ ...option, value: saved }));
          // With what a colleague has ticked meanwhile.
          if (isSame) this.control.reset(this.#stored());
          if (!option.lnkbookingwidgetconfigcustomerId) this.#service.getBookingWidgetConfig();
          void this.#notices.show('Config Saved');
        },
        error: (failure: unknown) => {
          this.control.reset(this.#stored());
          this.#notices.failed(failure);
        },
      });
  }
}
