/*
 * Derives a filtered and sorted list from the shared custom labels, and has them loaded if need
 * be. Call it in an injection context.
 */
import { computed, inject } from '@angular/core';

import { type ListSource, withRows } from '../core/requests/loaded-list';
import { isOn } from '../core/stored-values.model';
import { byText } from '../shared/lists/by-text';
import type { Label } from './label.model';
import { LabelsService } from './labels.service';

/** The customer's active labels that pass the test, sorted by name. */
export function injectLabels(test: (label: Label) => boolean): ListSource<Label> {
  const { custom } = inject(LabelsService);
  custom.loadOnce();
  // `filter` makes a new array, so sorting leaves the shared rows in their order.
  const passing = computed(() =>
    custom
      .rows()
      .filter((label) => isOn(label.active) && test(label))
      .sort(byText(({ tagName }) => tagName)),
  );
  return withRows(custom, passing);
}
