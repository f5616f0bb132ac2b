import { inject, Injectable } from '@angular/core';
import { fromEvent, Subject } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { AudioService } from '../shared/sound/audio.service';
import { EventSocket } from '../core/event-socket';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { GuestsService } from './guests.service';
import { type GuestChatDraft, type GuestChatMessage, recordKey } from './open-record.model';
import { OpenRecordService } from './open-record.service';
import { withChatMessage } from './record-parts';

/** The chat between staff and the guests of all stays. */
@Injectable({ providedIn: 'root' })
export class GuestChatService {
  readonly #appServer = inject(AppServerService);
  readonly #audio = inject(AudioService);
  readonly #guests = inject(GuestsService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #openRecord = inject(OpenRecordService);

  /** The newest message of each arrival. */
  readonly guestMessage = new Subject<GuestChatMessage>();

  constructor() {
    fromEvent(inject(EventSocket), 'message').subscribe((messages) => this.#receive(messages as GuestChatMessage[]));
  }

  /** The answer sets the open record's `online`. */
  getGuestStatus(customerguestinstanceId: number): void {
    this.#appServer.emitSocket('gueststatusrequest', { customerguestinstanceId });
  }

  /** Marks a stay's chat as read, up to this message or else to the newest that has arrived. */
  setReadMessage(
    stayId: number,
    communicationId = this.#guests.getSingleGuest(stayId).chatmessages.at(-1)?.communicationId,
  ): void {
    if (communicationId !== undefined) this.#openRecord.markChatRead(stayId, communicationId);
  }

  /** The message is shown when the server sends it back. A refusal is shown, and `refused` gives the input back. */
  sendChat(message: GuestChatDraft, refused?: () => void): void {
    const { customerId } = this.#login.user;
    this.#appServer.emitSocket('customermessage', { ...message, customerId }, (answer) => {
      if (this.#notices.refused(answer)) refused?.();
    });
  }

  #receive(messages: GuestChatMessage[]): void {
    const newest = messages.at(-1);
    const stayId = Number(newest?.customerguestinstanceId);
    if (!newest || !stayId) return;
    this.#guests.getChatStatus(stayId);
    this.#guests.getSingleGuest(stayId).chatmessages = messages;
    this.guestMessage.next(newest);
    this.#audio.playAudio('assets/poper.wav');

    // What the guest writes stays unread until something shows it.
    this.#openRecord.change(recordKey('stay', stayId), (active) => ({
      ...withChatMessage(active, newest),
      ...(newest.senderActorId !== 2 && active.journey && { data: { ...active.data, chatAlert: 1 } }),
    }));
  }
}
