/*
 * Edits all mapping entries in one form, with one control per entry under its `propertyname`.
 * Loading creates the control that suits the entry's type, and `heldValue` converts the entry to
 * that control's value. Saving goes the other way: `withHeld` puts each value back into its stored
 * entry, and `flatMapping` turns the entries into the list that the request sends.
 */
import { Component, computed, inject } from '@angular/core';
import { type AbstractControl, type FormControl, FormGroup, FormRecord } from '@angular/forms';
import { tap } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { versionOf } from '../core/requests/version.model';
import { InvoicesService } from '../invoices/invoices.service';
import { LabelRowsComponent } from '../label-filter/label-rows.component';
import { ModuleId } from '../labels/label.model';
import { optional, preset, required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { RowList } from '../shared/forms/row-list';
import { BookingConfigService } from './booking-config.service';
import type { BookingWidgetOption } from './booking-widget.model';
import { injectLabelChoices } from './label-choices';
import { flatMapping, heldValue, withHeld } from './mapping';
import { OrderedLabelsComponent } from './ordered-labels.component';

const iconRows = () =>
  new RowList(() => new FormGroup({ value: required<number>(), description: required(), icon: required() }));
const frequencyRows = () =>
  new RowList(() => new FormGroup({ name: preset(''), invoiceitemscheduleId: required<number>() }));

/**
 * The control must suit what `heldValue` returns for the same type: rows for icons and schedules,
 * a number or null for `label`, and an array for `labellist` and `labelfilter`.
 */
function controlFor({ optionType }: BookingWidgetOption): AbstractControl {
  if (optionType === 'iconlist') return iconRows();
  if (optionType === 'frequency') return frequencyRows();
  return optionType === 'label' ? optional<number>() : preset([]);
}

/** Chooses the labels, filters, icons and schedules that the widget uses. All are saved together. */
@Component({
  selector: 'app-widget-mapping',
  imports: [formParts, LabelRowsComponent, OrderedLabelsComponent],
  templateUrl: './widget-mapping.component.html',
  styles: `
    section {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 1rem;

      > .field,
      > app-ordered-labels {
        max-width: 38.25rem;
      }
    }
    section:has(> :first-child:not(div)) {
      padding-top: 1.125rem;
    }
    h3 {
      margin: 0;
      font: var(--mat-sys-title-small);
    }
    p {
      margin: 0 0 0.875rem;
      color: var(--mat-sys-on-surface-variant);
    }
    app-file-select-upload {
      flex: none;
    }
  `,
})
export class WidgetMappingComponent {
  readonly #notices = inject(NoticeService);
  readonly #service = inject(BookingConfigService);

  protected readonly labels = injectLabelChoices();
  protected readonly roomLabels = computed(() => [...this.labels.room.rows()]);
  protected readonly schedules = inject(InvoicesService).invoiceItemSchedules;
  protected readonly form = new FormRecord<AbstractControl>({});
  /**
   * Filled while loading, from the same entries as the controls, so that each control's name has a
   * readable caption.
   */
  readonly #captions: Record<string, string> = {};
  protected readonly editor = new Editor({
    form: this.form,
    // The controls must exist before the entries reach the editor, because its values are keyed by
    // the same property names.
    load: () => this.#service.getMapping().pipe(tap((entries) => this.#addControls(entries))),
    values: (entries: BookingWidgetOption[]) =>
      Object.fromEntries(entries.map((entry) => [entry.propertyname, heldValue(entry)])),
    captions: () => this.#captions,
    // A `labellist` entry with the ids [7, 12] is sent as two elements, with the `value` 7 and 12
    // and with `values` null. An emptied list sends no element, but an entry whose `values` were
    // null and are still empty is sent as it was.
    save: (held, entries = []) =>
      this.#service.saveBookingMapping(
        flatMapping(entries.map((entry) => withHeld(entry, held[entry.propertyname], this.roomLabels()))),
        versionOf(entries),
      ),
    saved: () => this.#notices.show('Mapping Saved'),
  });

  /**
   * The return types of this method and the next two are casts that nothing checks at run time.
   * The caller must choose by `optionType`, in line with `controlFor`.
   */
  protected controlOf({ propertyname }: BookingWidgetOption): FormControl {
    return this.form.controls[propertyname] as FormControl;
  }

  protected iconsOf({ propertyname }: BookingWidgetOption) {
    return this.form.controls[propertyname] as ReturnType<typeof iconRows>;
  }

  protected frequenciesOf({ propertyname }: BookingWidgetOption) {
    return this.form.controls[propertyname] as ReturnType<typeof frequencyRows>;
  }

  /** The file field and the icon share a control, but Angular doesn't inform one field about a change by the other. */
  protected showIcon(icon: FormControl<string | null>, stored: { fileName: string } | string | null): void {
    // Text is taken as it is, an object gives its `fileName`, and null clears the icon.
    icon.setValue(typeof stored === 'string' ? stored : (stored?.fileName ?? null));
  }

  /**
   * Entries of any module other than stay and room, or of none, get the building labels.
   */
  protected labelsOf({ moduleId }: BookingWidgetOption) {
    if (moduleId === ModuleId.stay) return this.labels.guestContact;
    return moduleId === ModuleId.room ? this.labels.room : this.labels.building;
  }

  #addControls(entries: BookingWidgetOption[]): void {
    for (const entry of entries) {
      this.#captions[entry.propertyname] = entry.bookingwidgetconfigname;
      // An existing control is kept when the entries load again, so fields that are bound to it
      // stay connected. Only the caption is renewed.
      if (!this.form.contains(entry.propertyname)) this.form.addControl(entry.propertyname, controlFor(entry));
    }
  }
}
