import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';

import { type JourneyEntry, RecordDataType } from '../../../records/open-record.model';
import { OpenRecordService } from '../../../records/open-record.service';
import { ListStateComponent } from '../../../shared/lists/list-state.component';
import { ShownDatePipe } from '../../../shared/dates/shown-date.pipe';
import { partList } from '../part-list';

const kinds: Record<string, { title: string; icon: string }> = {
  order: { title: 'Order', icon: 'room_service' },
  chat: { title: 'Chat', icon: 'forum' },
  message: { title: 'Message', icon: 'mail' },
  log: { title: 'Note', icon: 'sticky_note_2' },
  group: { title: 'Survey', icon: 'reviews' },
  invoice: { title: 'Invoice', icon: 'receipt' },
};
const shownAtFirst = 10;

/** What happened with the open record, newest first. */
@Component({
  selector: 'app-record-journey',
  imports: [ListStateComponent, MatButton, MatIcon, ShownDatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './record-journey.component.html',
  styleUrl: './record-journey.component.scss',
})
export class RecordJourneyComponent {
  readonly #openRecord = inject(OpenRecordService);

  readonly journey = partList(({ journey }) => journey);
  readonly all = signal(false);
  readonly entries = computed(() => {
    const entries = this.journey.rows();
    return (this.all() ? entries : entries.slice(0, shownAtFirst)).map((entry) => ({
      entry,
      ...(kinds[entry.type] ?? { title: entry.type, icon: 'event_note' }),
      text: textOf(entry),
      isOpen: String(entry.status) === '0',
    }));
  });

  constructor() {
    this.#openRecord.getRecordData(RecordDataType.journey);
    // The journey shows the chat: asking for it marks it as read.
    this.#openRecord.getRecordData(RecordDataType.chat);
  }
}

function textOf({ subject, name, message, messageText, responses = [] }: JourneyEntry): string {
  const answers = responses.map(
    ({ Description, responseDescription }) => `${Description} ${responseDescription ?? ''}`,
  );
  return [subject ?? name, message, messageText, ...answers].filter(Boolean).join('\n');
}
