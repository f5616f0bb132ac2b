import { inject, Injectable } from '@angular/core';
import { filter, fromEvent, map, type Observable, Subject } from 'rxjs';

import { type NotifyItem, NotifyService } from '../core/notices/notify.service';
import { AppServerService } from '../core/requests/app-server.service';
import { injectAsk } from '../core/requests/ask';
import { EventSocket } from '../core/requests/event-socket';
import { UnsavedForms } from '../core/requests/unsaved-forms';
import { LoginService } from '../core/session/login.service';
import { TranslationService } from '../core/translation.service';
import { isSameText } from '../shared/html/same-text';
import { asTyped } from '../shared/html/typed-text';
import { AudioService } from '../shared/sound/audio.service';
import { GuestsService } from './guests.service';
import { type GuestChatDraft, type GuestChatMessage, isSameRecord, recordKey } from './open-record.model';
import { OpenRecordService } from './open-record.service';
import { withChatMessage } from './record-parts';

/** A chat message that could not be sent, with all that is needed to send it again. */
export interface UnsentMessage {
  draft: GuestChatDraft;
  file: File | undefined;
  newest: number | undefined;
  sending: Observable<GuestChatMessage>;
}

/** Sends and receives the chat messages between staff and guests, for all stays. */
@Injectable({ providedIn: 'root' })
export class GuestChatService {
  readonly #appServer = inject(AppServerService);
  readonly #ask = injectAsk();
  readonly #audio = inject(AudioService);
  readonly #guests = inject(GuestsService);
  readonly #login = inject(LoginService);
  readonly #notify = inject(NotifyService);
  readonly #openRecord = inject(OpenRecordService);
  readonly #translate = inject(TranslationService);
  readonly #cards = new Map<number, NotifyItem>();

  readonly #messages = fromEvent(inject(EventSocket), 'message') as Observable<GuestChatMessage[]>;

  /**
   * Messages that could not be sent and whose page was closed, by the id of the stay. The chat shows them again when it is
   * opened.
   */
  readonly unsent = new Map<number, UnsentMessage>();
  /** Emits the newest message whenever messages arrive for a stay. */
  readonly guestMessage = new Subject<GuestChatMessage>();

  constructor() {
    this.#messages.subscribe((messages) => this.#receive(messages));
    this.#login.sessionEnded.subscribe(() => this.unsent.clear());
    // An attached file exists only in this tab, so the user is warned before the tab is closed.
    inject(UnsavedForms).add(() => this.unsent.size > 0 && 'A message to a guest is not sent yet.');
  }

  /** Asks whether the guest has the chat open. The answer arrives in the open record's `online`. */
  getGuestStatus(customerguestinstanceId: number): void {
    this.#appServer.emitSocket('gueststatusrequest', { customerguestinstanceId });
  }

  /** Marks a stay's chat as read up to this message. Without one, it is marked up to the newest message that has arrived. */
  setReadMessage(
    stayId: number,
    communicationId = this.#guests.getSingleGuest(stayId).chatmessages.at(-1)?.communicationId,
  ): void {
    if (communicationId !== undefined) this.#openRecord.markChatRead(stayId, communicationId);
  }

  /**
   * Sends a message and emits it when the server has sent it back. `newest` is the id of the last message before it. To retry,
   * subscribe again: the message is sent again only if the server doesn't have it yet.
   */
  sendChat(draft: GuestChatDraft, newest?: number): Observable<GuestChatMessage> {
    const find = map((messages: GuestChatMessage[]) => sentMessage(messages, draft, newest));
    const answer = this.#messages.pipe(
      find,
      filter((sent) => sent !== undefined),
    );
    const look = () => this.#openRecord.getChat(draft.customerguestinstanceId).pipe(find);
    return this.#ask('customermessage', { ...draft, customerId: this.#login.user.customerId }, { answer, look });
  }

  #receive(messages: GuestChatMessage[]): void {
    const newest = messages.at(-1);
    const stayId = Number(newest?.customerguestinstanceId);
    if (!newest || !stayId) return;
    this.#guests.getChatStatus(stayId);
    this.#guests.getSingleGuest(stayId).chatmessages = messages;
    this.guestMessage.next(newest);
    this.#audio.playAudio('assets/poper.wav');

    // Only messages of the guest cause an alert. They stay unread until a user sees them.
    const isGuest = newest.senderActorId !== 2;
    const stay = recordKey('stay', stayId);
    if (isGuest && !isSameRecord(stay, this.#openRecord.record())) this.#tell(stayId, newest);
    this.#openRecord.change(stay, (active) => ({
      ...withChatMessage(active, newest),
      ...(isGuest && active.journey && { data: { ...active.data, chatAlert: 1 } }),
    }));
  }

  /**
   * Shows a notify card for a new message. It replaces the former card of the same stay, so that a talkative guest doesn't fill
   * the screen.
   */
  #tell(stayId: number, { firstname, lastname, message }: GuestChatMessage): void {
    const before = this.#cards.get(stayId);
    if (before) this.#notify.remove(before);
    const card = this.#notify.add({
      icon: 'chat',
      title: `${[firstname, lastname].filter(Boolean).join(' ') || this.#translate.guestWord} wrote`,
      body: asTyped(message) || 'File',
      action: ['/main/records', 'guest', stayId],
    });
    this.#cards.set(stayId, card);
  }
}

/** Finds the message that was created from a draft, if it has been sent. */
export const sentMessage = (
  messages: GuestChatMessage[],
  { customerguestinstanceId, message: text, attachment }: GuestChatDraft,
  newest = 0,
): GuestChatMessage | undefined =>
  messages.find(
    (message) =>
      Number(message.customerguestinstanceId) === customerguestinstanceId &&
      message.communicationId > newest &&
      (attachment ? message.attachment === attachment : isSameText(message.message, text)),
  );
