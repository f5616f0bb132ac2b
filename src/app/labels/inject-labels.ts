import { inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';

import type { ListSource } from '../core/loaded-list';
import { byText } from '../shared/lists/by-text';
import { isSet, type Label } from './label.model';
import { LabelsService } from './labels.service';

/** The customer's active labels that pass the test, by name. */
export function injectLabels(test: (label: Label) => boolean): ListSource<Label> {
  const labels = inject(LabelsService);
  labels.getCustomLabels();
  const passing = () =>
    labels.obj.custom.filter((label) => isSet(label.active) && test(label)).sort(byText(({ tagName }) => tagName));
  const rows = toSignal(labels.customerLabelsSub.pipe(map(passing)), { requireSync: true });
  return {
    rows,
    loading: () => false,
    failure: () => (rows().length ? '' : labels.failure()),
    retry: () => labels.reloadCustomLabels(),
  };
}
