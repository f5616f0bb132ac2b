/*
 * Manages the rows of a scale's levels, including those that are switched off. Adding and removing
 * prefer to switch `active` over changing the number of rows, so a stored level keeps its id. A
 * subscription follows these switches and makes the value and description needed only in active
 * rows.
 */
import { FormGroup, Validators } from '@angular/forms';

import { isOn } from '../../../core/stored-values.model';
import { applyIf, optional, preset, required } from '../../../shared/forms/controls';
import { RowList } from '../../../shared/forms/row-list';
import type { ScaleLevel } from '../survey.model';

const fewest = 2;

const levelRow = () =>
  new FormGroup({
    refResponseId: optional<number>(),
    response: required<number>(Validators.min(1)),
    responseDescription: required(),
    responseMedia: optional(),
    active: preset(1),
  });

type LevelRow = ReturnType<typeof levelRow>;

/**
 * `check` compares responses strictly, so they must all be numbers here. `active` becomes 1 or 0,
 * the form in which the rows use it.
 */
export const levelValues = (level: ScaleLevel) => ({
  refResponseId: level.refResponseId,
  response: Number(level.response),
  responseDescription: level.responseDescription,
  responseMedia: level.responseMedia || null,
  active: Number(isOn(level.active)),
});

/** The levels of a scale. Stored levels can only be deactivated, not deleted, because existing answers refer to them. */
export class ScaleLevels extends RowList<LevelRow> {
  constructor() {
    super(levelRow);
    // Subscribed before the reset below, so the rule also applies to the five levels that a new
    // scale starts with.
    this.valueChanges.subscribe(() => {
      for (const { controls } of this.controls) {
        applyIf(controls.active.value, controls.response, controls.responseDescription);
      }
    });
    this.reset(Array.from({ length: 5 }, () => ({ active: 1 })));
  }

  get mayRemove(): boolean {
    // With three active levels one can go, with two none can.
    return this.#inUse.length > fewest;
  }

  addLevel(): void {
    // A deactivated level comes back with its id, value and description before a new one is made.
    const resting = this.controls.find(({ controls }) => !controls.active.value);
    if (resting) return resting.controls.active.setValue(1);
    const added = levelRow();
    // Proposes the next number by the count of rows: after five levels, the new one gets 6.
    added.controls.response.setValue(this.length + 1);
    this.add(added);
  }

  removeLevel(): void {
    if (!this.mayRemove) return;
    // The list can't be empty here, because `mayRemove` has just required more than two active
    // levels.
    const last = this.#inUse.at(-1)!;
    // An id means that the level is stored. A row without one has no answers and can be dropped.
    if (last.controls.refResponseId.value) last.controls.active.setValue(0);
    else this.remove(last);
  }

  /** The error text for the value of a level. The values of deactivated levels can't be used again. */
  check(level: LevelRow): string {
    const { value } = level.controls.response;
    if (!value) return 'No response given';
    const isTaken = this.controls.some((other) => other !== level && other.controls.response.value === value);
    return isTaken ? 'More than one matching response' : '';
  }

  get #inUse(): LevelRow[] {
    return this.controls.filter(({ controls }) => controls.active.value);
  }
}
