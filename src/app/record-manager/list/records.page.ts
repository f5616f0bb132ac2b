import { ChangeDetectionStrategy, Component, effect, inject, input, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { RecordsService } from '../../records/records.service';
import { PageComponent } from '../../shared/page.component';

/** The stays of one record view, or the contacts. */
@Component({
  selector: 'app-records',
  imports: [PageComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-page [heading]="records.contacts ? 'Contact List' : 'Guest List'" [loading]="records.loading">
      @for (record of list(); track $index) {
        <p>{{ record.firstName }} {{ record.lastName }}</p>
      }
    </app-page>
  `,
})
export class RecordsComponent {
  readonly records = inject(RecordsService);
  readonly type = input<string>();
  readonly id = input<string>();
  readonly list = toSignal(this.records.records, { requireSync: true });

  constructor() {
    effect(() => {
      const contacts = this.type() === 'contacts';
      const view = this.id();
      untracked(() => {
        this.records.contacts = contacts;
        this.records.activeRecordViewId = view;
        this.records.getRecords(view ? { customerrecordviewId: Number(view) } : {});
      });
    });
  }
}
