import { Directive, inject, output } from '@angular/core';
// eslint-disable-next-line no-restricted-imports -- it stands at selects that selectParts has brought
import { MatSelect } from '@angular/material/select';

/**
 * Tells when a choice is finished: it is made in the open list, or its field is left. The kit's `selectionChange` comes
 * earlier, with each arrow key that leads from entry to entry.
 */
@Directive({ selector: 'mat-select[finished]', host: { '(focusout)': 'finish()' } })
export class FinishedChoiceDirective {
  readonly finished = output();
  #isNew = false;

  constructor() {
    const select = inject(MatSelect);
    select.selectionChange.subscribe(() => {
      this.#isNew = true;
      // Typed letters may choose only once the field is left.
      if (select.panelOpen || !select.focused) this.finish();
    });
  }

  protected finish(): void {
    if (this.#isNew) this.finished.emit();
    this.#isNew = false;
  }
}
