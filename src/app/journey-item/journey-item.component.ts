/*
 * Shows one journey entry as a card and lets the user resolve it, countersign its document, close
 * its task, edit its note or write a reply. The input feeds a local copy, and the texts and
 * conditions for the template are mostly computed from that copy. An action first waits for the
 * actions service and changes the copy only if the result is truthy, so the card is up to date
 * before the list is reloaded. In the other direction, the card tells its parent when it holds
 * unfinished work and when a saved note calls for a reload.
 */
import { Component, computed, effect, inject, input, linkedSignal, output, signal } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { shownFileName } from '../core/requests/upload.service';
import { LoginService } from '../core/session/login.service';
import { injectDownloadFile } from '../documents/document-files';
import type { JourneyEntry } from '../records/open-record.model';
import { OpenRecordService } from '../records/open-record.service';
import { shownDate } from '../shared/dates/shown-date.model';
import { ShownDatePipe } from '../shared/dates/shown-date.pipe';
import { injectDialogs } from '../shared/dialogs/dialogs';
import { keepUnsaved } from '../shared/dialogs/may-leave';
import { FieldsToComeComponent } from '../shared/forms/fields-to-come.component';
import { MarkupDirective } from '../shared/html/markup.directive';
import { MoneyPipe } from '../shared/money/money.pipe';
import { CounterSignatureComponent } from '../shared/signature/counter-signature.component';
import { EntryMenuComponent } from './card/entry-menu.component';
import { MessageBodyComponent } from './card/message-body.component';
import { NoteEditComponent } from './card/note-edit.component';
import { ChatBubblesComponent } from './chat/chat-bubbles.component';
import { RecordChatComponent } from './chat/record-chat.component';
import { JourneyActionsService } from './journey-actions.service';
import { deviceWord, dueText, entryKinds, isOpen, toBR, withBoldStart } from './journey-entry';

/**
 * Taken from the signature of `counterSign`, so the signal below and the service can't drift
 * apart.
 */
type Pad = Parameters<JourneyActionsService['counterSign']>[1];

/**
 * Shared by all cards of the module and never reset, so two cards never get the same heading id.
 */
let count = 0;

/**
 * The values of the buttons decide in `toggleReply`: the empty string is falsy and keeps the reply
 * open, `true` closes it.
 */
const discardReply = {
  title: 'Discard your reply?',
  message: 'It has not been sent yet.',
  buttons: [
    { label: 'Keep editing', value: '' },
    { label: 'Discard', value: true },
  ],
};

/**
 * The card of a journey entry, with its actions. If the list tracks entries by `entryKey`, unsent text is kept after a reload.
 */
@Component({
  selector: 'app-journey-item',
  imports: [
    ChatBubblesComponent,
    CounterSignatureComponent,
    EntryMenuComponent,
    FieldsToComeComponent,
    RouterLink,
    MarkupDirective,
    MatIcon,
    MessageBodyComponent,
    MoneyPipe,
    NoteEditComponent,
    RecordChatComponent,
    ShownDatePipe,
  ],
  templateUrl: './journey-item.component.html',
  styleUrl: './journey-item.component.scss',
  host: {
    role: 'article',
    '[class]': 'entry().type',
    '[class.open]': 'isOpen()',
    '[attr.aria-label]': 'kind()?.title',
  },
})
export class JourneyItemComponent {
  readonly #dialogs = injectDialogs();
  readonly #openRecord = inject(OpenRecordService);
  protected readonly actions = inject(JourneyActionsService);
  protected readonly login = inject(LoginService);
  protected readonly downloadFile = injectDownloadFile();
  protected readonly shownFileName = shownFileName;

  /**
   * The id of the heading. It tells screen readers to which entry the buttons belong, because all cards have the same buttons.
   */
  protected readonly headId = `journey-entry-${++count}`;

  readonly journey = input.required<JourneyEntry>();
  /** Emits when the note was saved, so that the list can be reloaded. */
  readonly editNoteEvent = output<JourneyEntry>();
  /** Emits whether the card contains unsaved text or a signature, which would be lost with the card. */
  readonly inUse = output<boolean>();

  /** The entry with the user's changes, until the list is reloaded. */
  protected readonly entry = linkedSignal(this.journey);
  /**
   * While this is true, the card counts as in use. `noteEdited` sets it back.
   */
  protected readonly editing = signal(false);
  protected readonly reply = signal(false);
  protected readonly hasUnsent = signal(false);
  /** The signature pad. Undefined until the user has drawn or typed something. */
  protected readonly signedPad = signal<Pad>(undefined);

  /**
   * Undefined for types that have no heading, which is why the host binding reads the title with
   * `?.`.
   */
  protected readonly kind = computed(() => entryKinds[this.entry().type]);
  protected readonly isOpen = computed(() => isOpen(this.entry()));
  protected readonly device = computed(() => deviceWord(this.entry()));
  /**
   * An invoice shows its name, other entries their message. Line breaks become `<br>` here, before
   * `what` looks for the end of the first line.
   */
  protected readonly text = computed(() =>
    toBR(this.entry().type === 'invoice' ? this.entry().name : this.entry().message),
  );
  protected readonly what = computed(() => withBoldStart(this.text()));
  /**
   * Three cases: a name in `markedByUser` gives the resolved text, an empty string gives no
   * subtitle, and null or undefined gives the time of the entry.
   */
  protected readonly subtitle = computed(() => {
    const { markedByUser, orderDeliveredOn, timestamp } = this.entry();
    if (markedByUser) return `Resolved by user ${markedByUser} at ${shownDate(orderDeliveredOn, 'shortMoment')}`;
    return markedByUser === '' ? '' : shownDate(timestamp, 'shortMoment');
  });
  protected readonly due = computed(() => dueText(this.entry()));
  protected readonly mayCounterSign = computed(
    () => this.isOpen() && Boolean(this.entry().documentInstanceId) && this.login.may('counterSignDocuments'),
  );
  /**
   * A status of 1 or 2 shows the reminder; 0, a missing status and 3 or more don't. `closeTask`
   * sets 3, which therefore removes it.
   */
  protected readonly hasReminder = computed(() => {
    const { type, maintenancestatusId } = this.entry();
    return type === 'message' && Boolean(maintenancestatusId) && Number(maintenancestatusId) < 3;
  });
  /**
   * True as soon as one thing for the menu exists. A task counts only if the user may use the task
   * manager, and a survey needs a `surveyId`.
   */
  protected readonly hasMenu = computed(() => {
    const { type, media, taskId, documentFile, surveyId } = this.entry();
    const hasTask = taskId && this.login.may('taskManager');
    return Boolean(media || hasTask || documentFile || type === 'order' || (type === 'group' && surveyId));
  });
  protected readonly stayId = computed(() => this.#openRecord.record()?.stayId);
  /**
   * Whether this is the newest entry. New chat messages are added to this card. For an older one, the reply field shows them.
   */
  protected readonly isNewest = computed(() => this.#openRecord.activeRecord.journey?.[0] === this.journey());

  constructor() {
    // A signature counts only while the entry can still be countersigned. After `counterSign` has
    // set the status to 1, the pad that is left in the signal no longer keeps the card in use.
    const inUse = computed(() => this.editing() || this.reply() || Boolean(this.signedPad() && this.mayCounterSign()));
    // Being computed, the value reaches the parent once at the start and then only when it flips,
    // not on each change of a signal behind it.
    effect(() => this.inUse.emit(inUse()));
    // Stricter than `inUse`: a pad that exists but was cleared again is empty and holds nothing to
    // lose. Without a pad, the comparison with `false` fails too.
    keepUnsaved(() => this.mayCounterSign() && this.signedPad()?.isEmpty() === false);
  }

  protected async completeItem(): Promise<void> {
    // Status 1 makes `isOpen` false, which also ends the right to countersign.
    if (await this.actions.completeItem(this.entry())) this.#change({ status: 1 });
  }

  protected async counterSign(): Promise<void> {
    if (await this.actions.counterSign(this.entry(), this.signedPad())) this.#change({ status: 1 });
  }

  protected async closeTask(): Promise<void> {
    if (await this.actions.closeTask(this.entry())) this.#change({ maintenancestatusId: 3 });
  }

  protected async toggleReply(): Promise<void> {
    if (!this.reply()) this.reply.set(true);
    else if (!this.hasUnsent() || (await this.#dialogs.confirm(discardReply))) this.reply.set(false);
  }

  protected noteEdited(): void {
    this.editing.set(false);
    this.editNoteEvent.emit(this.entry());
  }

  /**
   * Builds a new object instead of writing to the old one, so that the computed values notice the
   * change and the parent's entry stays as it is. A new `journey` input discards these changes.
   */
  #change(changes: Partial<JourneyEntry>): void {
    this.entry.update((entry) => ({ ...entry, ...changes }));
  }
}
