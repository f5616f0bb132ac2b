import type { FormControl } from '@angular/forms';

import type { Draft } from './draft';

/**
 * A list of check boxes for the option `drafts` of an `Editor`. Each check box is compared separately, so two users can change
 * different ones at the same time. If the control belongs to the form, add its name to the option `derived`.
 */
export function ticksDraft<T>(control: FormControl<number[]>, ticksOf: (record: T) => readonly number[]): Draft<T> {
  const known = new Set<number>();
  const nameOf = (id: number) => `tick ${id}`;
  const texts = (ticks: readonly number[]) => {
    for (const id of ticks) known.add(id);
    return Object.fromEntries([...known].map((id) => [nameOf(id), ticks.includes(id) ? '1' : '']));
  };
  return {
    entered: () => texts(control.value),
    stored: (record) => texts(ticksOf(record)),
    open: (record) => control.reset(record && [...ticksOf(record)]),
    take(record, kept) {
      const [shown, stored] = [control.value, ticksOf(record)];
      const isTicked = (id: number) => (kept.has(nameOf(id)) ? shown : stored).includes(id);
      const taken = [...new Set([...stored, ...shown])].filter(isTicked);
      if (String(taken) !== String(shown)) control.setValue(taken);
    },
    caption: () => undefined,
  };
}
