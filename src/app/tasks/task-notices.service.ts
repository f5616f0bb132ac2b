import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';

import { NewsService } from '../core/notices/news.service';
import { NoticeService } from '../core/notices/notice.service';
import { LoginService } from '../core/session/login.service';
import { AudioService } from '../shared/sound/audio.service';
import { TaskViewService } from './task-view.service';
import type { Task } from './task.model';
import type { AnnouncedEvent } from './task.service';

export interface Announcement {
  maintenanceId?: number;
  /** 1 if this console has created the task. */
  created?: unknown;
  scheduled?: unknown;
  fulltask?: Task;
}

const changeTexts = { taskUpdated: 'Task Updated', taskArchived: 'Task Archived', taskCanceled: 'Task Canceled' };

/** Shows notices about changed tasks on all pages. */
@Injectable({ providedIn: 'root' })
export class TaskNotices {
  readonly #audio = inject(AudioService);
  readonly #login = inject(LoginService);
  readonly #news = inject(NewsService);
  readonly #notices = inject(NoticeService);
  readonly #router = inject(Router);
  readonly #view = inject(TaskViewService);
  #told = { event: '', at: 0 };

  /**
   * Users of the dashboard hear of tasks too. Without the right to tasks they have no list of them, and opening a task would sign
   * them out. So their notices lead nowhere.
   */
  get #opensTasks(): boolean {
    return this.#login.may('taskManager');
  }

  announce(event: AnnouncedEvent, announcement: Announcement): void {
    if (event === 'taskAdded') return this.#added(announcement);
    if (event === 'addTaskComment') return this.#commented(announcement);
    if (this.#isRepeated(event)) return;
    const isOwn = Number(announcement.fulltask?.lastModifiedUserId) === Number(this.#login.user.userId);
    this.#offerRefresh(changeTexts[event], isOwn);
    this.#ring();
  }

  #added({ created, scheduled, maintenanceId }: Announcement): void {
    // Replaces the empty form in the browser's history, so that "Back" leads to the page before it.
    const replaceUrl = this.#router.url.startsWith('/main/task/new');
    const page = scheduled ? '/main/task' : `/main/task/${maintenanceId}`;
    const open = () => void this.#router.navigateByUrl(page, { replaceUrl });
    if (Number(created) === 1) {
      if (scheduled) void this.#notices.show('Scheduled Task Added');
      else this.#offerRefresh('Task Added', true);
      return open();
    }
    if (this.#isRepeated('taskAdded')) return;
    if (scheduled) void this.#offer('New Scheduled Task Available', 'OK', open);
    else void this.#offer('New Task Available', 'View', open);
    this.#ring();
  }

  /**
   * Whether the same event came within the last second. The server sends an event for each task of a bulk update, but one
   * notice is enough.
   */
  #isRepeated(event: AnnouncedEvent): boolean {
    const before = this.#told;
    this.#told = { event, at: Date.now() };
    return before.event === event && this.#told.at - before.at < 1000;
  }

  #commented({ maintenanceId }: Announcement): void {
    if (!this.#opensTasks) return;
    const page = `/main/task/${maintenanceId}`;
    if (this.#router.url.startsWith(`${page}/`)) void this.#notices.show('Comment added to this task');
    else void this.#offer('Comment added to a task', 'View', () => void this.#router.navigateByUrl(page));
  }

  /** Offers to reload the list. Notices about the user's own changes appear at once. */
  #offerRefresh(text: string, isOwn = false): void {
    const by = isOwn ? this.#notices : this.#news;
    void this.#offer(text, 'Refresh List', () => this.#view.reload(), by, 10_000);
  }

  async #offer(
    text: string,
    action: string,
    act: () => void,
    by: NewsService | NoticeService = this.#news,
    duration?: number,
  ): Promise<void> {
    if (this.#opensTasks) (await by.show(text, action, duration))?.onAction().subscribe(act);
    else void by.show(text, 'OK', duration);
  }

  #ring(): void {
    this.#audio.playAudio('assets/success-alert.wav');
  }
}
