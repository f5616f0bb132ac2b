import { Component, computed, effect, type ElementRef, inject, signal, untracked, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, Validators } from '@angular/forms';
import { MatInputModule } from '@angular/material/input';
import { catchError, of } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { UsersService } from '../../core/users.service';
import { DocumentsService } from '../../documents/documents.service';
import { holdsManualTag } from '../../placeholders/placeholder.model';
import type { JourneyEntry } from '../../records/open-record.model';
import { fullName } from '../../records/record.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { notBlank, optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { ForeignHtmlComponent } from '../../shared/html/foreign-html.component';
import { RichTextComponent } from '../../shared/rich-text/rich-text.component';
import { AttachmentManagerComponent } from '../attachments/attachment-manager.component';
import { GuestMessageService } from '../guest-message.service';
import { sendTime, sentAttachments, sentSender } from '../message-requests';
import type { AdditionalRecipient, CustomMessageData, MessageSendResult } from '../message.model';
import { AddRecipientComponent } from '../recipients/add-recipient.component';
import { additionalLines } from '../recipients/recipient-lines';
import { RecipientListComponent } from '../recipients/recipient-list.component';
import { injectSenderChoices } from '../recipients/sender-choices';
import { Sending } from '../sending';
import { channelParts, longestTextMessage } from '../stored-message.model';
import { asEmailText, Channel, followChannel, messageStart, placeholderList, startChannel } from './message-start';

/** The dialog to write a free message. The user confirms it before it is sent. */
@Component({
  selector: 'guest-message-custom',
  imports: [
    AddRecipientComponent,
    AttachmentManagerComponent,
    ForeignHtmlComponent,
    formParts,
    MatInputModule,
    RecipientListComponent,
  ],
  templateUrl: './guest-message-custom.dialog.html',
  styleUrl: './guest-message-custom.dialog.scss',
})
export class GuestMessageCustomComponent {
  readonly #config = inject(ConfigService);
  readonly #documents = inject(DocumentsService);
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly #translate = inject(TranslationService);
  private readonly adding = viewChild(AddRecipientComponent);
  private readonly attaching = viewChild(AttachmentManagerComponent);
  private readonly richText = viewChild(RichTextComponent);
  private readonly plainText = viewChild<ElementRef<HTMLTextAreaElement>>('plainText');
  private readonly warning = viewChild<ElementRef<HTMLElement>>('warning');
  readonly users = inject(UsersService);
  readonly dialog = injectDialog<CustomMessageData, MessageSendResult>();
  readonly data = this.dialog.data;
  readonly #start = messageStart(this.data, this.#config.check('SETTINGS_CUSTOMMESSAGE_TEMPLATE'), [
    inject(LoginService).user.userName,
    this.#config.check('SETTINGS.GROUPEMAIL'),
  ]);

  readonly longest = longestTextMessage;
  /** Whether the message is about a room. Then it has no guest, even if a record was opened before. */
  readonly isAboutRoom = Boolean(this.data.customerTabletId);
  readonly guestName = this.isAboutRoom ? '' : fullName(this.data.guest);
  readonly sending = new Sending();
  readonly senders = injectSenderChoices({ value: 'sender', text: 'Sender' });
  readonly placeholderList = placeholderList(this.#translate.items['roomAlt'] || 'Room');
  readonly placeholder = optional();
  readonly prepareToSendCheck = signal(false);

  readonly form = new FormGroup({
    messageType: required<number>(),
    subject: preset(this.#start.subject),
    customMessage: preset(this.#start.customMessage, Validators.required, notBlank),
    sendAs: preset(this.#config.isOn('SETTINGS_CUSTOMMESSAGE_SENDASUSER') ? 'sender' : ''),
    toGuest: preset(this.#start.toGuest && !this.isAboutRoom),
    recipients: preset(this.#start.recipients),
    attachmentList: preset(this.data.attachments ?? []),
  });
  readonly editor = new Editor({ form: this.form, prepare: () => this.prepareToSend() });
  readonly #changes = toSignal(this.form.valueChanges);
  readonly values = computed(() => (this.#changes(), this.form.getRawValue()));
  readonly parts = computed(() => channelParts(this.values().messageType));
  readonly isRichText = computed(() => this.values().messageType === Channel.email);
  readonly emailText = computed(() => asEmailText(this.values().customMessage, this.isRichText()));
  readonly attached = computed(() => sentAttachments(this.values().attachmentList));
  readonly addressees = computed(() => [
    ...(this.values().toGuest ? [[this.#translate.guestWord, this.guestName]] : []),
    ...this.values().recipients.map(additionalLines),
  ]);

  constructor() {
    this.#config.get();
    this.users.getNotificationTypes();
    effect(() => {
      const override = this.#config.check('SETTINGS_CUSTOMMESSAGE_CHANNELOVERRIDE');
      const { id, isFixed } = startChannel(this.data, override, this.#start.recipients);
      const { messageType } = this.form.controls;
      untracked(
        () => messageType.pristine && messageType.reset({ value: id, disabled: isFixed || messageType.disabled }),
      );
    });
    const inChannel = followChannel(this.#start.quoted);
    effect(() => {
      const [isRichText, { customMessage }] = [this.isRichText(), this.form.controls];
      untracked(() => customMessage.setValue(inChannel(customMessage.value, isRichText)));
    });
    effect(() => this.warning()?.nativeElement.focus());
    if (this.data.survey) this.#attachSurvey(this.data.survey);
  }

  change(values: Parameters<typeof this.form.patchValue>[0]): void {
    this.form.markAsDirty();
    this.form.patchValue(values);
  }

  addRecipient(added: AdditionalRecipient): void {
    this.change({ recipients: [...this.values().recipients, added] });
  }

  removeRecipients(position: number): void {
    const { toGuest, recipients } = this.values();
    if (toGuest && !position) this.change({ toGuest: false });
    else this.change({ recipients: recipients.toSpliced(position - Number(toGuest), 1) });
  }

  insertPlaceholder(): void {
    const code = this.placeholder.value ?? '';
    this.placeholder.reset();
    const box = this.plainText()?.nativeElement;
    if (!box) return this.richText()?.insertContent(code);
    box.setRangeText(code, box.selectionStart, box.selectionStart, 'end');
    box.dispatchEvent(new Event('input'));
    box.focus();
  }

  /** Shows the confirmation. It always returns false, because the input still counts as unsaved until the message is sent. */
  async prepareToSend(): Promise<false> {
    const { customMessage } = this.values();
    const objections = [
      holdsManualTag(customMessage) && 'Please replace all [manual] tags',
      this.adding()?.unfinished() || (!this.addressees().length && 'Please include at least 1 recipient'),
      this.attaching()?.unfinished(),
      this.placeholder.value && 'Press "Add placeholder" to insert the chosen placeholder, or choose "None"',
    ].filter(Boolean);
    if (objections.length) void this.#notices.show(objections.join('. '), 'Dismiss');
    else {
      const outdated = await this.attaching()?.outdated();
      if (outdated) void this.#notices.showUntilSeen(outdated);
      else this.prepareToSendCheck.set(true);
    }
    return false;
  }

  returnToEdit(): void {
    this.sending.failure.set('');
    this.prepareToSendCheck.set(false);
  }

  sendMessage(): void {
    const { guest, customerTabletId, survey } = this.data;
    const { messageType, subject, customMessage, sendAs, toGuest, recipients } = this.values();
    const request = this.#messages.sendCustomMessageToGuest(
      {
        conciergeText: customMessage,
        messageText: customMessage,
        emailSubject: subject,
        emailText: this.emailText(),
        refNotificationTypeId: messageType!,
      },
      {
        customerMessageId: null,
        customerGuestInstanceId: guest.customerGuestInstanceId,
        guestMasterId: guest.guestMasterId,
        customerTabletId,
        messageSentOn: sendTime(),
        ...sentSender(sendAs),
        additionalRecipients: recipients,
        excludeGuest: !toGuest,
        attachmentList: this.attached(),
        responsegroupId: survey?.responsegroupId,
        responses: survey?.responses,
      },
    );
    void this.sending.send(request);
  }

  #attachSurvey(survey: JourneyEntry): void {
    this.#documents
      .attachSurveyPDF(survey)
      .pipe(
        catchError(() => of(undefined)),
        takeUntilDestroyed(),
      )
      .subscribe((made) => {
        if (!made?.messageAttachmentId)
          return void this.#notices.show('No document is selected for the filled out survey.');
        const { messageAttachmentId, fileName } = made;
        this.form.patchValue({
          attachmentList: [...this.values().attachmentList, { fileName, messageAttachmentId, action: 'add' }],
        });
      });
  }
}
