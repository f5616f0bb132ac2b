/*
 * Offers a field and a button that create a report group with a request of their own. After a
 * success the field is emptied, the groups are requested again and a notice appears. After a
 * failure only the notice appears, and the name stays for another try.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';

import { NoticeService } from '../../core/notices/notice.service';
import { TextFieldComponent } from '../../shared/fields/text-field.component';
import { preset } from '../../shared/forms/controls';
import { holdForm } from '../../shared/forms/mistakes';
import { emptyOnceAdded } from '../../shared/forms/next-entry';
import { ReportsService } from '../reports.service';

/**
 * Creates a report group immediately, separately from the surrounding form. That form can't be saved while a typed name isn't
 * added.
 */
@Component({
  selector: 'app-report-groups',
  imports: [MatButton, TextFieldComponent],
  template: `
    <app-text-field
      label="New Group Name"
      [control]="name"
      (keydown.enter)="$event.preventDefault(); addReportGroup()"
    />
    <button matButton="tonal" type="button" [disabled]="!typed()" (click)="addReportGroup()">Add</button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr) auto;
      align-items: center;
      gap: 0.5rem;
    }
  `,
})
export class ReportGroupsComponent {
  readonly #notices = inject(NoticeService);
  readonly #reports = inject(ReportsService);

  /**
   * The rule is reversed: an empty field is valid, and typed text counts as a mistake.
   */
  protected readonly name = preset('', ({ value }) => (value ? { waits: 'Press "Add", or empty this field' } : null));
  /**
   * This is undefined until the first change, which keeps "Add" disabled at the start.
   */
  protected readonly typed = toSignal(this.name.valueChanges);

  constructor() {
    holdForm(this.name);
  }

  addReportGroup(): void {
    // The Enter key gets here even while the button is disabled, so an empty name must be stopped
    // here too.
    if (!this.name.value) return;
    const empty = emptyOnceAdded(this.name);
    this.#reports.addReportGroup({ reportgroupname: this.name.value }).subscribe({
      next: () => {
        empty();
        this.#reports.getReportGroups();
        void this.#notices.show('Group saved successfully');
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }
}
