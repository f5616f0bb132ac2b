/*
 * Lets the user check a stored message, change its recipients, texts and attachments, and send it.
 * The dialog's data fills the form, and the signals derived from the form give the recipient lines
 * and decide whether a reminder applies. On sending, the local checks come first, then the texts
 * are fetched again and merged into what the user typed. Any relevant change stops that attempt,
 * so that the user reads the message before pressing again. Only an unchanged message is turned
 * into a request, which takes one of three forms: bulk, background check or single message.
 */
import { Component, computed, effect, inject, signal, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, Validators } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { catchError, EMPTY, firstValueFrom, from, map, type Observable, of, switchMap } from 'rxjs';

import { failureText } from '../../core/notices/failure-text';
import { NoticeService } from '../../core/notices/notice.service';
import { TranslationService } from '../../core/translation.service';
import { holdsManualTag } from '../../placeholders/placeholder.model';
import { RecordOperationsService } from '../../records/record-operations.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { optional, preset, required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { TaskTemplateService } from '../../tasks/task-template.service';
import { AttachmentManagerComponent } from '../attachments/attachment-manager.component';
import { GuestMessageService } from '../guest-message.service';
import { sentAttachments, sentSender } from '../message-requests';
import {
  type AdditionalRecipient,
  alreadySent,
  type MessagePreview,
  type MessageSendRequest,
  type MessageSendResult,
  type MessageTexts,
  resendQuestion,
} from '../message.model';
import { AddRecipientComponent } from '../recipients/add-recipient.component';
import { additionalLines, previewLines } from '../recipients/recipient-lines';
import { RecipientListComponent } from '../recipients/recipient-list.component';
import { injectSenderChoices } from '../recipients/sender-choices';
import { refill } from '../refill';
import { Sending } from '../sending';
import { NewestTextComponent } from './newest-text.component';

/**
 * A text is required only where its channel is in use, so an empty text of another channel can't
 * block the form.
 */
const text = (isSent: unknown) => (isSent ? required() : optional());

/** The preview of a stored message to one or several stays. Everything in it can be changed before it is sent. */
@Component({
  selector: 'guest-message-preview',
  imports: [
    AddRecipientComponent,
    AttachmentManagerComponent,
    formParts,
    MatExpansionModule,
    MatProgressSpinner,
    NewestTextComponent,
    RecipientListComponent,
  ],
  templateUrl: './guest-message-preview.dialog.html',
  styleUrl: './guest-message-preview.dialog.scss',
})
export class GuestMessagePreviewComponent {
  readonly #dialogs = injectDialogs();
  readonly #messages = inject(GuestMessageService);
  readonly #notices = inject(NoticeService);
  readonly #operations = inject(RecordOperationsService);
  readonly #translate = inject(TranslationService);
  private readonly adding = viewChild(AddRecipientComponent);
  private readonly attaching = viewChild(AttachmentManagerComponent);
  readonly dialog = injectDialog<MessagePreview, MessageSendResult>();
  readonly data = this.dialog.data;

  readonly sending = new Sending();
  readonly senders = injectSenderChoices({ value: 'sender', text: 'Sender' }, { value: 'guest', text: 'Guest' });
  /**
   * Email and fax share the subject and text fields, so either flag makes both fields required.
   */
  readonly hasLetter = Boolean(this.data.sendEmailMessage || this.data.sendFaxMessage);
  readonly letter = this.data.sendEmailMessage ? 'Email' : 'Fax';
  /**
   * Each name is a key both of the form and of the filled-in texts, which lets one loop compare
   * and update all four. `isSent` only decides whether the user is told about a change; texts that
   * aren't sent are kept up to date as well.
   */
  readonly #texts = [
    { name: 'messageText', caption: 'SMS Message', isSent: this.data.sendTextMessage, format: 'text' },
    { name: 'emailSubject', caption: `${this.letter} Subject`, isSent: this.hasLetter, format: 'text' },
    { name: 'emailText', caption: `${this.letter} Text`, isSent: this.hasLetter, format: 'html' },
    { name: 'conciergeText', caption: 'Push Message', isSent: this.data.sendConciergeMessage, format: 'text' },
  ] as const;
  /**
   * A message with its own task template can have a reminder at once. Otherwise this is undefined
   * until the default template has been asked for, and undefined counts as no. An `err` reply or a
   * failed request gives false, so the message can still be sent without a reminder.
   */
  readonly mayRemind = toSignal(
    this.data.tasktemplateId
      ? of(true)
      : inject(TaskTemplateService)
          .getDefaultTaskTemplate()
          .pipe(
            map((reply) => !('err' in reply)),
            catchError(() => of(false)),
          ),
  );
  readonly messageRecipient = {
    customerGuestInstanceId: this.data.isBackgroundCheck
      ? Number(this.data.customerguestinstanceId)
      : this.data.guestId,
    guestMasterId: this.data.guestMasterId,
  };

  /**
   * The stored recipients and those added here stay in separate lists because a single message
   * sends them as separate fields. The texts start empty and are filled in by the constructor.
   */
  readonly form = new FormGroup({
    setRecipients: preset(this.data.setRecipients ?? []),
    recipients: preset<AdditionalRecipient[]>([]),
    messageText: text(this.data.sendTextMessage),
    emailFrom: preset(this.data.emailFrom ?? ''),
    emailSubject: text(this.hasLetter),
    emailText: text(this.hasLetter),
    conciergeText: text(this.data.sendConciergeMessage),
    attachmentList: preset(this.data.attachmentList ?? []),
    reminder: preset(Boolean(this.data.tasktemplateId || this.data.reminder)),
    dueAfter: required<number>(Validators.min(0), Validators.max(3650)),
  });
  readonly editor = new Editor({
    form: this.form,
    // `lines` is initialised further down. Reading it inside this function puts that off until the
    // check runs; reading it directly here would fail.
    problem: (): string => (this.lines().length ? '' : 'This message has no recipient'),
    prepare: () => this.sendMessage(),
  });
  /** The texts as the server filled them in last. */
  #filled: MessageTexts = this.data;
  /** The newest texts of those fields where the user's text may contain outdated data. They are shown for comparison. */
  readonly newest = signal<MessageTexts>({});
  /**
   * Serves only as a trigger: a form is no signal, so without this the computed values below would
   * never be worked out again.
   */
  readonly #changes = toSignal(this.form.valueChanges);
  /**
   * The raw value includes disabled controls, so `dueAfter` stays present while the reminder is
   * off. The emitted value would leave it out.
   */
  readonly values = computed(() => (this.#changes(), this.form.getRawValue()));
  /**
   * Stored recipients come first, then the added ones. `removeRecipient` counts positions in this
   * order, so both must change together.
   */
  readonly lines = computed((): string[][] => [
    ...this.values().setRecipients.map((recipient) => previewLines(recipient, this.data, this.#translate.guestWord)),
    ...this.values().recipients.map(additionalLines),
  ]);
  readonly reminds = computed(() => this.mayRemind() && this.values().reminder);

  constructor() {
    const { messageText, emailSubject, emailText, conciergeText, dueAfter } = this.data;
    this.form.patchValue({ messageText, emailSubject, emailText, conciergeText, dueAfter });
    // A disabled control isn't validated, so a number of days outside 0 to 3650 can't block a
    // message without a reminder. Switching the control changes the form's value, but `reminds`
    // keeps its result, so the effect doesn't set itself off again.
    effect(() => this.form.controls.dueAfter[this.reminds() ? 'enable' : 'disable']());
  }

  /**
   * Setting values from code leaves a form pristine, so changes that don't come from a bound field
   * must mark it as dirty here.
   */
  change(values: Parameters<typeof this.form.patchValue>[0]): void {
    this.form.markAsDirty();
    this.form.patchValue(values);
  }

  addRecipient(added: AdditionalRecipient): void {
    this.change({ recipients: [...this.values().recipients, added] });
  }

  /**
   * The position counts through both lists as `lines` shows them. With two stored recipients,
   * position 3 matches no stored one and removes the added one at 3 - 2 = 1. Position 1 removes
   * the second stored one, and 1 - 2 = -1 matches no added one.
   */
  removeRecipient(position: number): void {
    const { setRecipients, recipients } = this.values();
    this.change({
      setRecipients: setRecipients.filter((_one, index) => index !== position),
      recipients: recipients.filter((_one, index) => index !== position - setRecipients.length),
    });
  }

  /** Sends the message. It always returns false, because either the dialog closes or the input is still unsent. */
  async sendMessage(): Promise<false> {
    const { sendTextMessage, sendEmailMessage, sendConciergeMessage, sendBulk } = this.data;
    const { messageText, emailText, conciergeText } = this.values();
    const sent = [
      sendTextMessage ? messageText : '',
      sendEmailMessage ? emailText : '',
      sendConciergeMessage ? conciergeText : '',
    ];
    // Either child may be absent from the view, hence the optional calls. If both have unfinished
    // input, the recipient's notice is shown first.
    const unfinished = this.adding()?.unfinished() || this.attaching()?.unfinished();
    // The checks that need no server come first. The last one may rewrite the texts, so it runs
    // only when nothing else holds the message up.
    if (sent.some(holdsManualTag)) void this.#notices.show('Please replace all [manual] tags', 'Dismiss', 2000);
    else if (unfinished) void this.#notices.show(unfinished, 'Dismiss');
    else if (await this.#isUpToDate()) {
      // Without `mayGo` the message goes ahead with nothing to add. A falsy answer ends the
      // attempt silently, while an object may carry fields for the request.
      const known = this.data.mayGo ? await this.data.mayGo() : {};
      if (known) await this.sending.send(this.#request(known), sendBulk ? 'Messages Sent' : 'Message Sent');
    }
    return false;
  }

  /**
   * Checks for changes since the dialog was opened. For example, a colleague may have moved the guest to another room, and the
   * message must not name the old one.
   */
  async #isUpToDate(): Promise<boolean> {
    const { newest } = this.data;
    const before = this.#filled;
    // Falls back to the last known texts when there is no way to fetch newer ones or the answer is
    // empty. The comparison then finds no difference.
    const fill = async () => (newest && (await firstValueFrom(newest(), { defaultValue: undefined }))) ?? before;
    try {
      const now = await fill();
      const isSame = this.#texts.every(({ name }) => now[name] === before[name]);
      // The second fetch happens only after a difference. Whatever differs between two fetches in
      // a row, such as a link made anew for each answer, is no news to the user.
      const news = [isSame ? '' : this.#refill(before, now, await fill()), await this.attaching()?.outdated()];
      // The next attempt compares with these texts. If a room changed from 12 to 14, the first
      // press reports it; the second finds 14 on both sides and can send. Without this line the
      // same news would stop every attempt.
      this.#filled = now;
      this.sending.failure.set(news.filter(Boolean).join(' '));
      return !this.sending.failure();
    } catch (failure) {
      // A failed check holds the message back too, since nobody knows then whether its data is
      // still right.
      this.sending.failure.set(failureText(failure));
      return false;
    }
  }

  /**
   * Updates the data in the user's texts. Returns a text about the changes, which the user must read before the message is
   * sent.
   */
  #refill(before: MessageTexts, now: MessageTexts, again: MessageTexts): string {
    // Suppose "Room 12 is ready" became "Hi! Room 12 is ready" by the user's hand, and the server
    // now fills in "Room 14 is ready". The field then gets "Hi! Room 14 is ready", and the news is
    // that "12" is now "14". A text that the user left alone is replaced as a whole.
    const sent = this.#texts.flatMap(({ name, caption, isSent, format }) => {
      const field = this.form.controls[name];
      const [typed, ...filled] = [field.value, before[name], now[name], again[name]].map((text) => text ?? '');
      const { text, ...rest } = refill(typed!, filled, format);
      field.setValue(text);
      return isSent ? { name, caption, ...rest } : [];
    });
    // The set names a change once, even if it occurs in several texts.
    const news = new Set(sent.flatMap((refill) => refill.news));
    // The fields may have been updated even so, for example with a fresh link, but that needs no
    // second reading.
    if (!news.size) return '';
    const outdated = sent.filter((refill) => refill.isOutdated);
    // Replaces the whole object, so a comparison from an earlier attempt disappears once its field
    // is no longer outdated.
    this.newest.set(Object.fromEntries(outdated.map(({ name }) => [name, now[name]])));
    const captions = outdated.map(({ caption }) => `"${caption}"`).join(' and ');
    const compare = captions && ` Compare your text in ${captions} with the new text below it.`;
    return `Some data in this message has changed since you opened it: ${[...news].join(', ')}. Please read the message again before you send it.${compare}`;
  }

  #request(known: Partial<MessageSendRequest>): Observable<MessageSendResult> {
    const { data } = this;
    const { recipients, ...values } = this.values();
    const attachmentList = sentAttachments(values.attachmentList);
    // Where no reminder can be offered, or that isn't known yet, the form's answer is passed over
    // for the one that came with the data.
    const reminder = this.mayRemind() ? values.reminder : data.reminder;
    const dueAfter = this.reminds() ? values.dueAfter : data.dueAfter;
    if (data.sendBulk) {
      const emailFrom = values.emailFrom || undefined;
      // The form's values follow the data and so win over it. The last four win over both, which
      // turns an empty sender into undefined.
      return this.#messages.sendBulkMessages({ ...data, ...values, emailFrom, attachmentList, reminder, dueAfter });
    }
    const edits = {
      emailTextEdited: values.emailText,
      emailSubjectEdited: values.emailSubject,
      messageTextEdited: values.messageText,
      conciergeTextEdited: values.conciergeText,
      attachmentList,
      reminder,
      ...sentSender(values.emailFrom || undefined),
    };
    if (data.isBackgroundCheck) {
      // Here the days are left out when there is no reminder, rather than taken from the data as
      // in the other requests.
      const days = this.reminds() ? { dueAfter } : {};
      const application = { ...data.backgroundCheckPayload!, ...edits, ...days };
      return this.#operations.newBackgroundCheck(application) as Observable<MessageSendResult>;
    }
    // `known` comes last, so what `mayGo` returned overrides the edits and the ids of the stay.
    const request = {
      customerGuestInstanceId: data.guestId,
      guestMasterId: data.guestMasterId,
      customerTabletId: data.customerTabletId,
      customerMessageId: data.customerMessageId,
      messageSentOn: data.messageSentOn,
      overrideRecipients: values.setRecipients,
      additionalRecipients: recipients,
      invoiceId: data.invoiceId,
      tasktemplateId: data.tasktemplateId,
      dueAfter,
      ...edits,
      ...known,
    };
    // The first attempt keeps the limit setting of the data. Only a confirmed resend passes true,
    // with the same request otherwise.
    const send = (overrideSendLimit = data.overrideSendLimit) =>
      this.#messages.sendMessageToGuest({ ...request, overrideSendLimit });
    return send().pipe(
      catchError((failure: unknown) => {
        // `alreadySent` is recognised by identity, and any other failure goes on to the caller. If
        // the user declines, the stream completes without a result. A failure of the resend isn't
        // caught here, so the question comes up once at most.
        if (failure !== alreadySent) throw failure;
        // A colleague has sent the message since the dialog was opened.
        return from(this.#dialogs.confirm(resendQuestion)).pipe(switchMap((isMeant) => (isMeant ? send(true) : EMPTY)));
      }),
    );
  }
}
