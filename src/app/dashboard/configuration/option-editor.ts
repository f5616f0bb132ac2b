import { Directive, input, output } from '@angular/core';

import type { Label } from '../../labels/label.model';
import type { DashboardConfigurationOption } from '../dashboard.model';

/** The inputs and outputs that all editors of a configuration option share. They edit its `options` in place. */
@Directive()
export abstract class OptionEditor {
  readonly record = input.required<DashboardConfigurationOption>();
  /** The labels that can be chosen for this option. */
  readonly labels = input.required<Label[]>();
  readonly changed = output();
}
