/*
 * Derives five label lists from the one list of the configuration service, each limited to a
 * module and partly to a value type, sorted by type and then by name.
 */
import { computed, inject } from '@angular/core';

import { withRows } from '../core/requests/loaded-list';
import { type Label, LabelValueType as type, ModuleId } from '../labels/label.model';
import { BookingConfigService } from './booking-config.service';

const byTypeAndName = (a: Label, b: Label) =>
  a.tagValueTypeId - b.tagValueTypeId || (a.tagName ?? '').localeCompare(b.tagName ?? '');

/** The lists of labels that the widget's settings choose from. */
export function injectLabelChoices() {
  const all = inject(BookingConfigService).configLabels;
  const of = (module: number, valueType?: number) => {
    // Without a value type the second test is skipped, so `room` and `building` contain labels of
    // mixed types.
    const fits = ({ moduleId, tagValueTypeId }: Label) =>
      moduleId.includes(module) && (!valueType || tagValueTypeId === valueType);
    // `filter` returns a new array, so sorting it in place doesn't reorder the shared rows.
    return withRows(
      all,
      computed(() => all.rows().filter(fits).sort(byTypeAndName)),
    );
  };
  return {
    guest: of(ModuleId.stay, type.text),
    guestContact: of(ModuleId.stay, type.contact),
    room: of(ModuleId.room),
    building: of(ModuleId.label),
    buildingYesNo: of(ModuleId.label, type.yesNo),
  };
}
