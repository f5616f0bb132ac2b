import { Directive, input, output } from '@angular/core';

import type { Label } from '../../labels/label.model';
import type { DashboardConfigurationOption } from '../dashboard.model';

/** What the editors of one record of the configuration have in common. They change its `options` in place. */
@Directive()
export abstract class OptionEditor {
  readonly record = input.required<DashboardConfigurationOption>();
  /** Those that this record can name. */
  readonly labels = input.required<Label[]>();
  readonly changed = output();
}
