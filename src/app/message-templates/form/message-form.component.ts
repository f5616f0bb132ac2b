/*
 * Connects the form of a message with its editor, which loads, tracks and saves it. A loaded
 * message passes through `formValues` into the controls, while its attachments live in a separate
 * draft, because they have no control. Saving first checks the values, then has `saveForm` merge
 * them into the stored message, and finally adds or updates it through the service. Changes that
 * don't come from a field, such as a new e-mail design, go through `#write`, so that they count as
 * input too.
 */
import { Component, computed, inject, input, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { combineLatest, map, type Observable, of } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { AttachmentManagerComponent } from '../../guest-messages/attachments/attachment-manager.component';
import type { MessageAttachment } from '../../guest-messages/message.model';
import {
  channelParts,
  type CustomerMessage,
  CustomerMessageType,
  longestTextMessage,
} from '../../guest-messages/stored-message.model';
import { type Label, ModuleId } from '../../labels/label.model';
import { LabelsService } from '../../labels/labels.service';
import { type OptionBlockUpdate, PlaceholderInsertComponent } from '../../placeholders/placeholder-insert.component';
import { startToday } from '../../shared/dates/passing-days';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { TaskTemplateService } from '../../tasks/task-template.service';
import { CustomerMessageService } from '../customer-message.service';
import { statusChoices } from '../template-lists.model';
import { AttachmentDraft } from './attachment-draft';
import { GuestOptionsComponent } from './guest-options.component';
import { messageForm, type MessageValues, setLimitVal } from './message-controls';
import { MessageScheduleComponent } from './message-schedule.component';
import { failedCheck, formValues, saveForm } from './message-shapes';
import { MessageTryOutComponent } from './message-try-out.component';
import { RecipientSelectComponent } from './recipient-select.component';

/** The designer for e-mails. It is never preloaded, because its code is larger than the rest of the console. */
const messageEmailEditorDialog = () => import('../designer/message-email-editor.dialog');

/** The form of a stored message: its texts, recipients, options and schedule. */
@Component({
  selector: 'message-form',
  imports: [
    AttachmentManagerComponent,
    formParts,
    GuestOptionsComponent,
    MessageScheduleComponent,
    MessageTryOutComponent,
    PlaceholderInsertComponent,
    RecipientSelectComponent,
  ],
  // No button opens the designer. Other code opens it by sending this event.
  host: { '(openEmailEditor)': 'openEmailEditor()' },
  templateUrl: './message-form.component.html',
  styles: `
    app-placeholder-insert {
      margin-bottom: 0.875rem;
    }
    app-attachment-manager {
      margin-top: 1rem;
    }
    mat-checkbox small {
      display: block;
    }
  `,
})
export class MessageFormComponent {
  readonly #dialogs = injectDialogs();
  readonly #labels = inject(LabelsService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #service = inject(CustomerMessageService);
  readonly #taskTemplates = inject(TaskTemplateService);

  /** The request that loads the message with which the form starts. Undefined for an empty form. */
  readonly message = input<Observable<CustomerMessage | undefined>>();
  /** Whether saving creates a new message, even if the form starts with an existing one. */
  readonly isNew = input.required<boolean>();

  readonly form = messageForm();
  protected readonly attachments = new AttachmentDraft();
  protected readonly attachmentManager = viewChild(AttachmentManagerComponent);
  /**
   * The form and the attachments must be declared above this field, because they are passed as
   * they are. The inputs, on the other hand, are read inside functions, since they have no values
   * yet while the fields are initialized.
   */
  readonly editor = new Editor({
    form: this.form,
    drafts: [this.attachments],
    load: () => this.message(),
    values: formValues,
    captions: () => ({ emailText: 'the body', companyFilter: 'the companies', labelRows: 'Labels' }),
    save: (values, stored) => this.#submit(values, stored),
    saved: () => this.#saved(),
  });
  readonly loading = this.editor.loading;
  /**
   * Stays empty while there is no stored message, even if the user has already typed a
   * description. For a stored message it follows the typing.
   */
  readonly name = computed(() => (this.editor.stored() ? this.values().Description : ''));

  protected readonly values = this.editor.values;
  protected readonly channel = computed(() => channelParts(this.values().refNotificationTypeId));
  protected readonly meta = this.#service.meta;
  protected readonly choiceLists = [this.#service.metaData, ...this.#labels.lists];
  /** The labels of stays, followed by those of rooms. */
  protected readonly labelList = toSignal(
    combineLatest([
      this.#labels.filteredLabelsObservable(ModuleId.stay, -1, true),
      this.#labels.filteredLabelsObservable(ModuleId.room, -1),
    ]).pipe(map((lists) => [...new Set(lists.flat())] as Label[])),
    { initialValue: [] },
  );
  /**
   * The values have the form that `saveForm` splits at the colon: an entry of type "user" with the
   * value "u12" becomes "user:12". The map removes entries with equal values; the last one wins,
   * but takes the place of the first.
   */
  protected readonly senders = withRows(
    this.#service.metaData,
    computed(() => [
      { value: '', text: 'Default' },
      { value: 'sender', text: 'Sender' },
      { value: 'guest', text: 'Guest' },
      ...new Map(
        this.meta()
          .ccbccRecipients.filter(({ isdeal }) => !isdeal)
          .map(({ type, value, title }) => [value, { value: `${type}:${value.slice(1)}`, text: title }]),
      ).values(),
    ]),
  );
  /**
   * Warns if another message already uses the chosen mark. The message itself is excluded by its
   * id, because otherwise each stored message would collide with its own mark.
   */
  protected readonly slotHint = computed(() => {
    const [slot, id] = [this.values().workflowId, this.editor.stored()?.customerMessageId];
    const other = this.#service.workFlowList
      .rows()
      .find((entry) => entry.workflowId === slot && entry.customerMessageId !== id);
    return other ? `The message "${other.Description}" has the same mark` : '';
  });

  protected readonly kinds = CustomerMessageType;
  protected readonly longestText = longestTextMessage;
  protected readonly statusChoices = statusChoices;
  /**
   * The value comes from the position, so "Room ready" is 2. Inserting or reordering entries would
   * give existing numbers another meaning.
   */
  protected readonly slots = ['Welcome', 'Room ready', 'Overall satisfaction', 'Thank you'].map((about, index) => ({
    value: index + 1,
    text: `Tool tip ${index + 1}: ${about}`,
  }));
  protected readonly setLimitVal = setLimitVal;

  constructor() {
    this.#service.getMetadata();
    this.#service.getRateCodeList();
    this.#service.getMessageInterval();
    this.#taskTemplates.get();
    startToday(this.form.controls.timeframeStartDate);
  }

  /**
   * An update without a block type or without a text to replace is ignored.
   */
  templateOptionBlockUpdation({ blockUpdationData: block, placeholderFinal }: OptionBlockUpdate): void {
    if (!block?.blockType || !block.replaceBlock) return;
    // The new text is passed as a function, because `replace` would interpret a "$" in a text.
    this.#write({ emailText: this.values().emailText?.replace(block.replaceBlock, () => placeholderFinal) });
  }

  /**
   * The designer works on the MJML, not on the HTML. Without a result, the form stays as it was.
   * Otherwise both texts are written together, so that the HTML belongs to the MJML from which it
   * was created.
   */
  async openEmailEditor(): Promise<void> {
    const content = this.values().mjmlText;
    const design = await this.#dialogs.open(messageEmailEditorDialog, { content });
    if (design) this.#write({ emailText: design.htmlTemplate, mjmlText: design.mjmlTemplate });
  }

  protected setAttachments(list: MessageAttachment[]): void {
    // The copy gives the signal a new reference. If it got the same array again, it would report
    // no change, even if the content differs.
    this.attachments.list.set([...list]);
    this.form.markAsDirty();
  }

  /** Removes recipients that the list for faxes doesn't contain, because the user couldn't see them any more. */
  protected keepFaxRecipients(): void {
    // For channels without fax, the recipients stay untouched.
    if (!this.channel().fax) return;
    const faxable = this.meta().faxRecipients.map(({ value }) => value);
    this.#write({ messageRecipients: this.values().messageRecipients.filter((value) => faxable.includes(value)) });
  }

  /**
   * Angular marks a form as dirty when the user edits a field, but not when code sets a value.
   * Therefore it is done here. Controls that aren't named in `values` keep theirs.
   */
  #write(values: Partial<MessageValues>): void {
    this.form.markAsDirty();
    this.form.patchValue(values);
  }

  #submit(values: MessageValues, stored: CustomerMessage | undefined): Observable<unknown> {
    // The first text wins. The attachments are only asked if the values are fine, and if their
    // manager is currently shown.
    const objection = failedCheck(values) || this.attachmentManager()?.unfinished();
    if (objection) {
      void this.#notices.show(objection);
      return of(false);
    }
    // The stored message is the base, so that its fields without a control are sent back
    // unchanged. A form without one starts from an empty message.
    const body = saveForm(stored ?? emptyMessage(), values, this.attachments.list(), this.labelList());
    // This depends on `isNew` and not on `stored`, because a new message can start as a copy of an
    // existing one.
    return this.isNew() ? this.#service.addMessage(body) : this.#service.updateMessage(body);
  }

  #saved(): void {
    // Without this, the next save would send the removed attachments and the marks of new ones
    // again.
    this.attachments.settle();
    void this.#notices.show(this.isNew() ? 'Message Added' : 'Message Updated');
    if (this.isNew()) void this.#router.navigateByUrl('/main/manage/messages');
  }
}

/**
 * A function, so that each message gets its own lists and the current time as its start.
 */
const emptyMessage = (): Partial<CustomerMessage> => ({
  messageRecipients: [],
  messageCC: [],
  messageBCC: [],
  notificationRecipients: [],
  dateSelectorStartDate: new Date().toISOString(),
});
