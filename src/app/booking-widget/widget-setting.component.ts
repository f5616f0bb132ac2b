/*
 * Edits one setting, as a select field, a text field or a number field depending on its type and
 * options. The form has two controls: `ticks` for a guest label list, whose ids are stored as text
 * with commas, and `value` for everything else. `ticksOf` and `shownValue` read the setting, each
 * returning an empty result in the other's case, and saving writes back the one that applies.
 */
import { Component, computed, inject, input, untracked } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../core/notices/notice.service';
import { type ListSource, withRows } from '../core/requests/loaded-list';
import { listedIds } from '../core/stored-values.model';
import { InvoicesService } from '../invoices/invoices.service';
import { optional, preset } from '../shared/forms/controls';
import { asText } from '../shared/forms/draft';
import { FieldEditor } from '../shared/forms/field-editor';
import { formParts } from '../shared/forms/form-parts';
import { ticksDraft } from '../shared/forms/ticks-draft';
import { BookingConfigService } from './booking-config.service';
import type { BookingWidgetOption } from './booking-widget.model';
import { injectLabelChoices } from './label-choices';

type Value = string | number | null;

/**
 * Gives lists with different property names the same shape, so that one select field in the
 * template can show each of them. The rows are computed again when the source list changes.
 */
const choices = <T>(list: ListSource<T>, value: keyof T, text: keyof T) =>
  withRows(
    list,
    computed(() => list.rows().map((row) => ({ value: row[value] as unknown, text: row[text] as unknown }))),
  );

const isList = ({ optionType }: BookingWidgetOption) => optionType === 'guestlabellist';

/** The selected ids. The server may send them as text, separated by commas. */
const ticksOf = (option: BookingWidgetOption) =>
  isList(option) ? listedIds(Array.isArray(option.value) ? option.value.join(',') : asText(option.value)) : [];

/**
 * Text and choices from `options` keep the form in which the server sent them. Other types become
 * numbers, so the text 12 turns into the number 12. Empty text must be handled first, because
 * `Number('')` is 0 and would look like a real value.
 */
function shownValue(option: BookingWidgetOption): Value {
  const text = asText(option.value);
  if (isList(option) || !text) return null;
  return option.optionType === 'text' || option.options?.length ? (option.value as Value) : Number(text);
}

/** A single setting of the widget. Changes are saved immediately. */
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
        [control]="multiple ? fields.ticks : fields.value"
        [multiple]="multiple"
        [none]="multiple ? '' : 'None'"
        [options]="list"
        (finished)="editor.leave()"
      />
    }
    @if (option().options?.length) {
      <app-select-field
        none="None"
        [label]="label"
        [hint]="hint"
        [control]="fields.value"
        [options]="option().options!"
        (finished)="editor.leave()"
      />
    }
    @if (type === 'text' || type === 'number') {
      <app-text-field
        [label]="label"
        [hint]="hint"
        [control]="fields.value"
        [type]="type"
        (finished)="editor.leave()"
      />
    }
    <app-unsaved-entry [editor]="editor" />
  `,
})
export class WidgetSettingComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BookingConfigService);

  readonly option = input.required<BookingWidgetOption>();

  readonly #form = new FormGroup({ value: optional<Value>(), ticks: preset<number[]>([]) });
  protected readonly fields = this.#form.controls;
  protected readonly editor = new FieldEditor({
    form: this.#form,
    derived: ['ticks'],
    drafts: [ticksDraft(this.fields.ticks, ticksOf)],
    values: (option: BookingWidgetOption) => ({ value: shownValue(option) }),
    shown: this.option,
    // `untracked` prevents reactive code that starts the load from depending on `option`.
    load: () => untracked(() => this.#service.newestSetting(this.option())),
    // The stored setting supplies all other properties, and only `value` is replaced. The ticks
    // [3, 8] are sent as the text 3,8, and no ticks as empty text.
    save: ({ value, ticks }, stored) =>
      this.#service.saveBookingConfig({ ...stored!, value: isList(stored!) ? ticks.join(',') : value }),
    saved: () => this.#notices.show('Config Saved'),
  });
  /**
   * The keys are option types. A type without a list, such as `text`, finds nothing here, and the
   * template then omits this select field. The lists must be created in an initializer, because
   * `inject` works only during construction, and below `#service`, because initializers run in
   * order.
   */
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
}
