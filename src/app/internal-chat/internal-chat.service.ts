/*
 * Keeps the state of the staff chat in signals and changes it mainly through socket events.
 * Requests go out through one helper that adds the customer, while permanent listeners, set up in
 * the constructor, take in the data that comes back. Sent messages wait in a separate list until
 * an answer, an echo or a loaded conversation confirms them. The conversation page sets the open
 * group and its visibility, and these two decide whether an incoming message counts as unread.
 * Subscribers of topicsReceived hear of changes only after the groups are updated.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { Preferences } from '@capacitor/preferences';
import {
  BehaviorSubject,
  defer,
  filter,
  fromEvent,
  map,
  merge,
  type Observable,
  of,
  Subject,
  type Subscription,
  switchMap,
} from 'rxjs';

import { failureText, refusalText } from '../core/notices/failure-text';
import { NoticeService } from '../core/notices/notice.service';
import { AppServerService } from '../core/requests/app-server.service';
import { type Answer, injectAsk } from '../core/requests/ask';
import { EventSocket } from '../core/requests/event-socket';
import { afterInterruption } from '../core/requests/keep-current';
import { LoginService } from '../core/session/login.service';
import { StoredDrafts } from '../core/session/stored-drafts';
import { AudioService } from '../shared/sound/audio.service';
import type { ChatMessage, ChatMessageDraft, ChatTopic, ChatTopicMember } from './internal-chat.model';
import { isArrived, type OutgoingMessage, OutgoingMessages, type SentMessage } from './outgoing-messages';

/**
 * The value is the group's id as text. It is removed when the user loses the group, but the
 * handler for the end of the session leaves it in place.
 */
const lastChatKey = 'lastChatId';

/**
 * The groups of the staff chat to which the user belongs, and the messages of the group that was opened last. Events keep both
 * up to date.
 */
@Injectable({ providedIn: 'root' })
export class InternalChatService {
  readonly #appServer = inject(AppServerService);
  readonly #ask = injectAsk();
  readonly #audio = inject(AudioService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #socket = inject(EventSocket);

  /**
   * Changes always replace the array and the affected group. A signal doesn't notice a change
   * inside an object, so activeTopic and the pages would keep old values.
   */
  readonly #topics = signal<ChatTopic[]>([]);
  /**
   * Holds messages of the current group only, so it is emptied when another group is opened.
   */
  readonly #messages = signal<ChatMessage[]>([]);
  readonly #currentTopicId = signal<number | undefined>(undefined);

  /** Emits the groups when the number of unread messages may have changed. */
  readonly topicsReceived = new BehaviorSubject<ChatTopic[]>([]);
  /** Whether the groups are loaded. */
  readonly answered = signal(false);
  /** The error text if the groups or the messages couldn't be loaded. */
  readonly failure = signal('');
  /** Whether the conversation of the current group is visible. Its page sets this. */
  readonly inSight = signal(false);
  /**
   * Undefined if no group is open, and also while the open one isn't in the list, for example
   * before the groups are loaded.
   */
  readonly activeTopic = computed(() => this.#topics().find(isTopic(this.#currentTopicId())));
  /** Emits the id of a group from which the user was removed. */
  readonly removedFrom = new Subject<number>();
  /** Sent messages that the server has not confirmed yet. */
  readonly outgoing = new OutgoingMessages();
  /**
   * Private, so that other code reads the texts through `drafts` and changes them through
   * keepDraft.
   */
  readonly #drafts = new StoredDrafts<string>('chatDrafts');
  /** The unsent text for each group. */
  readonly drafts = this.#drafts.all;
  /** Resolves when the group that was open last has been restored, also after a restart. */
  readonly restored: Promise<void>;

  constructor() {
    this.#on<ChatTopic[]>('sendChatTopics', (topics) => {
      const before = this._topics.map(({ communicationtopicId }) => communicationtopicId);
      // Must run while the old list is still in place, because the comparison finds the groups
      // that are gone. With 12 and 13 known and only 13 received, 12 is left. On the first list
      // nothing is known yet, so no removal is reported.
      for (const id of before) if (!topics.some(isTopic(id))) this.#leave(id);
      // The server doesn't set `alert`, so it is worked out from the ids for each group.
      this.#topics.set(topics.map((topic) => ({ ...topic, alert: this.hasUnread(topic) })));
      this.answered.set(true);
      this.#announce();
    });
    this.#on<ChatMessage[]>('communication', (messages) => {
      // An answer can arrive after the user has opened another group, and its messages must not
      // appear there. An empty list names no group, so it is accepted.
      const late = messages.length && Number(messages[0]!.communicationtopicId) !== this._currentTopicId;
      if (late) return;
      this.#messages.set(messages);
      this.outgoing.settle(messages);
    });
    this.#on<ChatMessage>('newcommunication', (message) => this.#receive(message));
    this.#on<ChatTopic>('newTopic', (topic) => {
      // The event can also concern groups of other users, which must not be listed.
      if (this.#own(topic)) this.#topics.update((topics) => [...topics, topic]);
    });
    // The same event makes the Observable of newTopic emit undefined, so its caller needn't show
    // this error again.
    this.#on('newTopicNameExists', () => void this.#notices.show('Group Name already exists', '', 3000));
    this.#on<ChatTopic>('topicUsersUpdated', (topic) => this.#changeMembers(topic));
    this.#on<{ userId: number; status: number }>('userStatus', ({ userId, status }) => {
      // Other values say nothing about being online, so the last known state stays.
      if (status !== 0 && status !== 1) return;
      this.#topics.update((topics) => topics.map((topic) => withMember(topic, userId, { onlinestatus: status === 1 })));
    });
    this.#on<{ communicationtopicId: number }>('setlastreadcommunicationIdToMax', ({ communicationtopicId }) =>
      this.#markRead(communicationtopicId),
    );
    // The second function tells whether the last loading ended in an error.
    afterInterruption(
      () => this.refresh(),
      () => Boolean(this.failure()),
    );
    // The next user must not see anything of this one. In contrast to #leave, removedFrom doesn't
    // emit, because the user still belongs to the groups.
    this.#login.sessionEnded.subscribe(() => {
      this.outgoing.clear();
      this.#topics.set([]);
      this.answered.set(false);
      this.failure.set('');
      this.#messages.set([]);
      this.#currentTopicId.set(undefined);
      this.topicsReceived.next([]);
    });
    this.restored = this.#restore();
  }

  /**
   * Reads a signal, so a computed value or effect that uses this getter runs again when the groups
   * change.
   */
  get _topics(): ChatTopic[] {
    return this.#topics();
  }

  get _currentTopicId(): number | undefined {
    return this.#currentTopicId();
  }

  /** The messages of the current group, oldest first. */
  get _currentTopicMessages(): ChatMessage[] {
    return this.#messages();
  }

  refresh(): void {
    this.getTopics();
    if (this._currentTopicId) this.getTopicMessages();
  }

  getTopics(): void {
    this.#load('getChatTopics', { userTopics: true }, 'sendChatTopics');
  }

  /**
   * Only chooses the group, so the caller must request its messages afterwards. If the same group
   * is chosen again, its messages stay visible until the new ones arrive.
   */
  setTopicId(id: number | string): void {
    const topicId = Number(id);
    if (topicId !== this._currentTopicId) this.#messages.set([]);
    this.#currentTopicId.set(topicId);
    void Preferences.set({ key: lastChatKey, value: String(topicId) });
  }

  getTopicMessages(): void {
    this.#load('communicationrequest', { communicationtopicId: this._currentTopicId }, 'communication');
  }

  keepDraft(topicId: number, text: string): void {
    this.#drafts.set(topicId, text);
  }

  /** Sends a message. It is added to the conversation when the server has sent it back. */
  sendTopicChat(draft: ChatMessageDraft): void {
    // Without a group in the draft, one must be open.
    const communicationtopicId = draft.communicationtopicId ?? this._currentTopicId!;
    // The newest known id marks the moment of sending. With 40, only a message with a higher id
    // can be this one, so an older message with the same text isn't mistaken for it. An empty or
    // unknown group gives 0.
    const after = this._topics.find(isTopic(communicationtopicId))?.maxcommunicationId ?? 0;
    const sent = { ...draft, communicationtopicId, userId: this.#login.user.userId, after };
    this.#sendNow(sent, this.#sending(sent));
  }

  /**
   * Takes off the fields that belong to the list entry, so that only the message itself is left.
   * The old entry is removed first, or the message would be listed twice.
   */
  sendAgain({ id, failure: _failure, sending, ...sent }: OutgoingMessage): void {
    this.outgoing.remove(id);
    // A message restored after a restart has no Observable any more. It gets a new one that first
    // looks whether the message has arrived.
    this.#sendNow(sent, sending ?? this.#sending(sent, true));
  }

  #sendNow(sent: SentMessage, sending: Observable<unknown>): void {
    // The entry must exist before the subscription, because both handlers need its id.
    const id = this.outgoing.add(sent, sending);
    sending.subscribe({
      next: () => this.outgoing.remove(id),
      error: (failure: unknown) => {
        const reason = refusalText('Not sent:', failure);
        this.outgoing.fail(id, reason);
        const topic = this._topics.find(isTopic(sent.communicationtopicId));
        // The error is shown beside the message in the open conversation, so a notice is needed
        // only if the user can't see it there.
        const isRead = this.inSight() && sent.communicationtopicId === this._currentTopicId;
        // After a sign-out there is no topic any more. The user then sees the failed message when they sign in again.
        if (topic && !isRead) void this.#notices.showUntilSeen(`Your message to ${topic.topicName}: ${reason}`);
      },
    });
  }

  /**
   * Changes nothing here. The group counts as read only when the server sends the event of the
   * same name, which #markRead handles.
   */
  setlastreadcommunicationIdToMax(): void {
    this.#appServer.emitSocket('setlastreadcommunicationIdToMax', { communicationtopicId: this._currentTopicId });
  }

  /** Creates a group and emits its id, or undefined if another group has this name. */
  newTopic(request: { topicName: string }): Observable<number | undefined> {
    // The event also announces groups that others create, so only the one with the requested name
    // counts.
    const made = this.#heard<ChatTopic>('newTopic').pipe(filter(({ topicName }) => topicName === request.topicName));
    const answer = merge(
      made.pipe(map(({ communicationtopicId }) => communicationtopicId)),
      this.#heard('newTopicNameExists').pipe(map(() => undefined)),
    );
    return this.#send('addChatTopic', request, { answer });
  }

  removeUserFromTopic(removeUserId: number, topicId: number): void {
    this.#send('removeUserFromTopic', { topicId, removeUserId }, { isIdempotent: true }).subscribe({
      error: this.#failed,
    });
  }

  /**
   * The member list changes only with the topicUsersUpdated event. The returned subscription lets
   * the caller see when the request has ended.
   */
  addUserToTopic(addUserId: number, topicId: number): Subscription {
    const sending = this.#send('addUserToTopic', { topicId, addUserId }, { isIdempotent: true });
    return sending.subscribe({ error: this.#failed });
  }

  /** Whether the user has unread messages in this group, by the ids that the server has sent. */
  hasUnread(topic: ChatTopic | undefined): boolean {
    // Missing ids count as 0. With newest 5 and last read 4 the group is unread, with 5 and 5 it
    // isn't. A user who isn't a member has nothing unread.
    const newest = topic?.maxcommunicationId ?? 0;
    const own = topic && this.#own(topic);
    return newest > 0 && own !== undefined && (own.lastreadcommunicationId ?? 0) < newest;
  }

  /**
   * An arrow function, so that it keeps `this` when it is passed as a handler.
   */
  readonly #failed = (failure: unknown) => this.#notices.failed(failure);

  #receive(message: ChatMessage): void {
    const { communicationId, communicationtopicId } = message;
    const isCurrent = Number(communicationtopicId) === this._currentTopicId;
    const isSeen = isCurrent && this.inSight();
    if (isCurrent) this.#messages.update((messages) => [...messages, message]);
    if (!isSeen) this.#audio.playAudio('assets/poper.wav');

    const isOwn = Number(message.userId) === this.#login.user.userId;
    // Only the user's own messages can confirm a sent one. The colleague may have written the same
    // text.
    if (isOwn) this.outgoing.settle([message]);
    // Set inside the callback, so it stays false if the group isn't in the list.
    let counted = false;
    this.#change(communicationtopicId, (before) => {
      const topic = { ...before, maxcommunicationId: communicationId, lastMessage: message };
      if (!this.#own(topic)) return topic;
      // Whoever writes in a group has read it up to their own message, so the last read id moves
      // along.
      if (isOwn) {
        return { ...withMember(topic, message.userId, { lastreadcommunicationId: communicationId }), alert: false };
      }
      // The last read id stays behind here. The page notices this through hasUnread and tells the
      // server.
      if (isSeen) return { ...topic, alert: false };
      counted = true;
      return { ...topic, alert: true, unreadCount: (topic.unreadCount ?? 0) + 1 };
    });
    if (counted) this.#announce();
  }

  #markRead(topicId: number): void {
    let counted = false;
    this.#change(topicId, (topic) => {
      const own = this.#own(topic);
      if (!own) return { ...topic, alert: false };
      counted = true;
      // Takes over the newest id, for example 50, so that hasUnread gives false from now on.
      const read = withMember(topic, own.userId, { lastreadcommunicationId: topic.maxcommunicationId });
      return { ...read, alert: false, unreadCount: 0 };
    });
    if (counted) this.#announce();
  }

  #changeMembers(received: ChatTopic): void {
    const isMember = Boolean(this.#own(received));
    // Determined before any change, or a group that was just added would also count as known
    // below.
    const known = this._topics.some(isTopic(received.communicationtopicId));
    if (!known && isMember) this.#topics.update((topics) => [...topics, received]);
    if (known && !isMember) this.#leave(received.communicationtopicId);
    // Takes over only the members, so the unread count, the mark and the last message are kept.
    if (known && isMember)
      this.#change(received.communicationtopicId, (topic) => ({ ...topic, topicUsers: received.topicUsers }));
  }

  #leave(topicId: number): void {
    const id = Number(topicId);
    this.#topics.update((topics) => topics.filter((topic) => !isTopic(id)(topic)));
    if (id === this._currentTopicId) {
      this.#currentTopicId.set(undefined);
      this.#messages.set([]);
      void Preferences.remove({ key: lastChatKey });
    }
    // Comes last, so that subscribers find the group already gone and, if it was open, closed.
    this.removedFrom.next(id);
  }

  #own({ topicUsers }: ChatTopic): ChatTopicMember | undefined {
    // Compares numbers, so an id that arrives as text matches too.
    return topicUsers?.find(({ userId }) => Number(userId) === this.#login.user.userId);
  }

  /**
   * For an unknown id, `change` isn't called and the groups stay as they are.
   */
  #change(topicId: number, change: (topic: ChatTopic) => ChatTopic): void {
    this.#topics.update((topics) => topics.map((topic) => (isTopic(topicId)(topic) ? change(topic) : topic)));
  }

  #announce(): void {
    this.topicsReceived.next(this._topics);
  }

  /**
   * Sends a message. `isKept` means that it was sent before the console was restarted. So it is sent again only if it isn't in
   * the conversation.
   */
  #sending(sent: SentMessage, isKept = false): Observable<unknown> {
    // `after` serves only to recognise the message later, so it isn't sent to the server.
    const { after: _after, ...message } = sent;
    const { communicationtopicId } = sent;
    const answer = this.#heard<ChatMessage[]>('communication');
    const look = () =>
      this.#send('communicationrequest', { communicationtopicId }, { answer, isIdempotent: true }).pipe(
        map((messages) => messages.find((candidate) => isArrived(sent, candidate))),
      );
    // Not marked as idempotent, because a repetition could post the text twice. `look` is passed
    // along to find out whether it has arrived.
    const sending = this.#send('newcommunication', message, { look });
    // `defer` makes the search start with each subscription and not when the Observable is built.
    // A found message is emitted like a confirmation, so the entry is removed without sending.
    return isKept ? defer(look).pipe(switchMap((found) => (found ? of(found) : sending))) : sending;
  }

  /** Requests data. The listener for the answer's event handles the data itself. */
  #load(event: string, payload: object, answer: string): void {
    // An earlier error disappears as soon as a new attempt starts.
    this.failure.set('');
    this.#send(event, payload, { answer: this.#heard(answer), isIdempotent: true }).subscribe({
      error: (failure: unknown) => this.failure.set(failureText(failure)),
    });
  }

  #send<T>(event: string, payload: object, answer?: Answer<T>): Observable<T> {
    // The customer is read at each call, because this service outlives a session and another user
    // may have signed in.
    return this.#ask(event, { ...payload, customerId: this.#login.user.customerId }, answer);
  }

  #heard<T>(event: string): Observable<T> {
    // Each subscription adds a listener of its own and removes it at the end, so waiting for an
    // answer doesn't disturb the permanent listeners. The type is only asserted, not checked.
    return fromEvent(this.#socket, event) as Observable<T>;
  }

  #on<T>(event: string, handle: (payload: T) => void): void {
    this.#heard<T>(event).subscribe(handle);
  }

  async #restore(): Promise<void> {
    const { value } = await Preferences.get({ key: lastChatKey });
    // Reading takes a moment, and a group chosen meanwhile takes precedence. A stored "12" gives
    // 12. Without a stored value, Number(null) is 0, which becomes undefined.
    this.#currentTopicId.update((chosen) => chosen ?? (Number(value) || undefined));
  }
}

/**
 * Without an id, the comparison is with NaN, which equals nothing, so no group matches.
 */
const isTopic = (id: number | undefined) => (topic: ChatTopic) => Number(topic.communicationtopicId) === Number(id);

function withMember(topic: ChatTopic, userId: number, changes: Partial<ChatTopicMember>): ChatTopic {
  // Returns the same object if the user isn't a member, so groups that aren't affected keep their
  // identity.
  if (!topic.topicUsers?.some((member) => Number(member.userId) === Number(userId))) return topic;
  return {
    ...topic,
    topicUsers: topic.topicUsers.map((member) =>
      Number(member.userId) === Number(userId) ? { ...member, ...changes } : member,
    ),
  };
}
