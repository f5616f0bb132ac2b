import { inject, Injectable } from '@angular/core';
import { fromEvent, Subject } from 'rxjs';

import { AppServerService } from '../core/app-server.service';
import { AudioService } from '../shared/sound/audio.service';
import { EventSocket } from '../core/event-socket';
import { LoginService } from '../core/login.service';
import { NoticeService } from '../core/notices/notice.service';
import { GuestsService } from './guests.service';
import { type GuestChatDraft, type GuestChatMessage, isSameRecord, recordKey } from './open-record.model';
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

  /** The message is shown when the server sends it back. */
  sendChat(message: GuestChatDraft): void {
    const { customerId } = this.#login.user;
    this.#appServer.emitSocket('customermessage', { ...message, customerId }, (answer) =>
      this.#notices.refused(answer),
    );
  }

  #receive(messages: GuestChatMessage[]): void {
    const newest = messages.at(-1);
    const stayId = Number(newest?.customerguestinstanceId);
    if (!newest || !stayId) return;
    this.#guests.getChatStatus(stayId);
    this.#guests.getSingleGuest(stayId).chatmessages = messages;
    this.guestMessage.next(newest);
    this.#audio.playAudio('assets/poper.wav');

    const stay = recordKey('stay', stayId);
    if (!isSameRecord(stay, this.#openRecord.record())) return;
    this.#openRecord.change(stay, (active) => withChatMessage(active, newest));
    this.setReadMessage(stayId);
  }
}
