import { DOCUMENT, effect, inject, Injectable, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { auditTime, fromEvent, startWith, switchMap, tap } from 'rxjs';

import { whenSeen } from '../../core/current/when-seen';
import { EventSocket } from '../../core/requests/event-socket';
import { injectListening } from '../../core/requests/keep-current';
import { LoginService } from '../../core/session/login.service';
import { InternalChatService } from '../../internal-chat/internal-chat.service';
import type { PostComment } from '../../posts/post.model';
import { PostsService } from '../../posts/posts.service';
import { RecordViewService } from '../../record-views/record-view.service';
import type { ViewAlerts } from '../../records/lists/alert-counts';
import { RecordsService } from '../../records/records.service';
import { FilteredRoomsService } from '../../rooms/filtered-rooms.service';
import { TaskService } from '../../tasks/task.service';
import { type BadgeCounts, noCounts } from './badge-counts.model';
import { countedTitle, needingAttention, totalOf, unreadMessages, withAlert } from './badge-rules';

/** The number of record views that are visible in the navigation without scrolling. */
const shownAtOnce = 15;

/** Counts what waits for the user in each area: unread messages, tasks, and stays that need attention. */
@Injectable({ providedIn: 'root' })
export class BadgeCountService {
  readonly #chat = inject(InternalChatService);
  readonly #document = inject(DOCUMENT);
  readonly #login = inject(LoginService);
  readonly #posts = inject(PostsService);
  readonly #records = inject(RecordsService);
  readonly #rooms = inject(FilteredRoomsService);
  readonly #tasks = inject(TaskService);
  readonly #views = inject(RecordViewService);
  readonly #counts = signal(noCounts);
  /** The ids of the stays that need attention, by the id of the record view. */
  readonly #stays = new Map<number, number[]>();

  constructor() {
    this.#login.sessionEnded.subscribe(() => this.#forget());
    this.#chat.topicsReceived.subscribe((topics) => this.#set({ chat: unreadMessages(topics) }));
    this.#tasks.tasksAttention.subscribe((tasks) => this.#set({ tasks }));
    this.#records.alertCount.subscribe((answer) => this.#countStays(answer));
    this.#records.contactAlert.subscribe((contacts) => {
      if (contacts.length) this.#set({ contacts: withAlert(contacts) });
    });
    this.#rooms.customerRooms.subscribe((rooms) => {
      if (rooms.length) this.#set({ rooms: withAlert(rooms) });
    });
    this.#posts.comments.subscribe((comment) => this.#countComment(comment));
    this.#posts.commentRead.subscribe(() => this.#addComments(-1));

    const socket = inject(EventSocket);
    // Counting takes one request for each view. So visible views are counted every second, the others once a minute. The same
    // applies to the number in the page title while the tab is in the background.
    const changes = fromEvent(socket, 'sendUpdatedGuestIds');
    const isShown = (_viewId: number, index: number) => index < shownAtOnce;
    changes.pipe(auditTime(1000), switchMap(whenSeen)).subscribe(() => this.#askForStays(isShown));
    changes
      .pipe(auditTime(60_000))
      .subscribe(() => this.#askForStays((...view) => this.#document.hidden || !isShown(...view)));
    // Counting takes one request for each view. So it waits until the new page is loaded, and skips the view that the page
    // itself has counted.
    const listening = injectListening();
    this.#views.getRecoredViews
      .pipe(
        // The views may be loaded before this service listens, if a route guard delays the first page.
        startWith(undefined),
        tap(() => this.#stays.clear()),
        switchMap(() => listening),
      )
      .subscribe((isAgain) => this.#askForStays((viewId) => isAgain || !this.#stays.has(viewId)));
    effect(() => this.updateAppBadge());
  }

  /** The counts. This is a signal, so templates follow its changes. */
  get badgeCounts(): BadgeCounts {
    return this.#counts();
  }

  /**
   * Loads the counts that the user may see, also after an interruption. The chat and the task board reload themselves then.
   * Stays are counted when the record views are loaded.
   */
  initialBadges(): void {
    if (this.#login.may('chat') && !this.#chat.answered() && !this.#chat.failure()) this.#chat.getTopics();
    if (this.#login.may('taskManager')) this.#tasks.get({ again: false });
    if (this.#login.may('contactManager')) this.#records.getRecords({ contactAlerts: true });
    if (this.#login.may('manage')) this.#rooms.getFilterRooms();
    if (this.#login.may('posts')) {
      this.#posts.getUnreadComments().subscribe({
        next: ({ newcomments = 0 }) => this.#set({ comments: newcomments }),
        error: (failure: unknown) => console.error(failure),
      });
    }
  }

  totalBadges(): number {
    return totalOf(this.badgeCounts);
  }

  /** Sets the number on the app's icon. Only the phone shell has one. */
  updateAppBadge(): void {
    const count = this.totalBadges();
    if (Capacitor.getPlatform() === 'web') return;
    void import('@capawesome/capacitor-badge').then(async ({ Badge }) => {
      if ((await Badge.isSupported()).isSupported) await Badge.set({ count });
    });
  }

  #askForStays(isDue: (viewId: number, index: number) => boolean): void {
    if (!this.#login.may('recordManager')) return;
    this.#views.recordViews.forEach(({ customerrecordviewId }, index) => {
      if (isDue(customerrecordviewId, index))
        this.#records.getRecords({ alertCount: true, customerrecordviewId, index });
    });
  }

  #countStays({ guestInfo = [], customerrecordviewId, index = -1 }: Partial<ViewAlerts>): void {
    const views = this.#views.recordViews;
    const viewId = Number(customerrecordviewId);
    if (!viewId || views[index]?.customerrecordviewId !== viewId) return;
    const waiting = needingAttention(guestInfo);
    this.#views.setAlertCount(index, waiting.length);
    this.#stays.set(
      viewId,
      waiting.map((stay) => stay.customerguestinstanceId),
    );
    this.#set({ guests: new Set(views.flatMap((view) => this.#stays.get(view.customerrecordviewId) ?? [])).size });
    this.#document.title = countedTitle(this.#document.title, this.#counts().guests);
  }

  #countComment({ userId, postItemId }: PostComment): void {
    if (Number(userId) === this.#login.user.userId) this.#posts.markPostCommentsAsRead(postItemId);
    else if (this.#posts.markCommented(postItemId)) this.#addComments(1);
  }

  #addComments(change: number): void {
    this.#set({ comments: Math.max(0, this.#counts().comments + change) });
  }

  #set(changed: Partial<BadgeCounts>): void {
    this.#counts.update((counts) => ({ ...counts, ...changed }));
  }

  #forget(): void {
    this.#stays.clear();
    this.#counts.set(noCounts);
    this.#document.title = countedTitle(this.#document.title, 0);
  }
}
