import { Directive, inject, output } from '@angular/core';
// eslint-disable-next-line no-restricted-imports -- the selects themselves come from selectParts
import { MatSelect } from '@angular/material/select';

/**
 * Emits when the user has finished choosing: by a click in the open list, or by leaving the field. Material's `selectionChange`
 * is too early for saving, as it also comes with each arrow key.
 */
@Directive({ selector: 'mat-select[finished]', host: { '(focusout)': 'finish()' } })
export class FinishedChoiceDirective {
  readonly finished = output();
  #isNew = false;

  constructor() {
    const select = inject(MatSelect);
    select.selectionChange.subscribe(() => {
      this.#isNew = true;
      // `TypedChoiceDirective` may choose the option only when the user leaves the field.
      if (select.panelOpen || !select.focused) this.finish();
    });
  }

  protected finish(): void {
    if (this.#isNew) this.finished.emit();
    this.#isNew = false;
  }
}
