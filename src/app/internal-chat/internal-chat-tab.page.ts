import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormsModule, type NgForm } from '@angular/forms';
import { ShowOnDirtyErrorStateMatcher } from '@angular/material/core';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatInput } from '@angular/material/input';
import { ActivatedRoute, NavigationEnd, Router, RouterOutlet } from '@angular/router';
import { filter, map, startWith } from 'rxjs';

import { NoticeService } from '../core/notices/notice.service';
import { UsersService } from '../core/users.service';
import { keepUnsaved } from '../shared/dialogs/may-leave';
import { buttonParts } from '../shared/page/button-parts';
import { EmptyStateComponent } from '../shared/page/empty-state.component';
import { injectNarrowRoom } from '../shared/page/narrow-screen';
import { PageComponent } from '../shared/page/page.component';
import { InternalChatService } from './internal-chat.service';
import { InternalTopicComponent } from './internal-topic.component';

/** The page of the staff chat, with the user's groups and the conversation of the open group. */
@Component({
  selector: 'internal-chat-tab',
  imports: [
    buttonParts,
    EmptyStateComponent,
    FormsModule,
    InternalTopicComponent,
    MatFormFieldModule,
    MatInput,
    PageComponent,
    RouterOutlet,
  ],
  templateUrl: './internal-chat-tab.page.html',
  styleUrl: './internal-chat-tab.page.scss',
})
export class InternalChatTabComponent {
  readonly #notices = inject(NoticeService);
  readonly #route = inject(ActivatedRoute);
  readonly #router = inject(Router);
  readonly #users = inject(UsersService);
  readonly chat = inject(InternalChatService);

  /** Whether there is too little room to show the groups beside the conversation. This also depends on the navigation. */
  readonly narrow = injectNarrowRoom();
  readonly drawerOpen = signal(false);
  readonly topicName = signal('');
  /** Shows errors only after the user has typed something. */
  readonly onceTyped = new ShowOnDirtyErrorStateMatcher();
  readonly users = toSignal(this.#users.userList, { requireSync: true });
  /** The id of the group in the address. */
  readonly shownTopicId = toSignal(
    this.#router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      startWith(undefined),
      map(() => Number(this.#route.snapshot.firstChild?.params['topicId']) || undefined),
    ),
  );
  /** On narrow screens: whether the groups are shown instead of the conversation. */
  readonly choosing = computed(() => this.drawerOpen() || !this.shownTopicId());
  readonly members = computed(() => this.chat.activeTopic()?.topicUsers ?? []);
  /** The id of a group that the user has just created. */
  #made: number | undefined;

  constructor() {
    keepUnsaved(() => Boolean(this.topicName().trim()));
    effect(() => {
      const topicId = this.shownTopicId();
      if (topicId) untracked(() => this.select(topicId));
    });
    this.chat.removedFrom.pipe(takeUntilDestroyed()).subscribe((topicId) => this.#close(topicId));
    this.chat.getTopics();
    this.#users.get();
    void this.#openLastGroup();
  }

  select(topicId: number): void {
    this.chat.setTopicId(topicId);
    this.chat.setlastreadcommunicationIdToMax();
    // On narrow screens, a new group shows the list of groups first. The user can add members there, because nobody could read
    // a message yet.
    this.drawerOpen.set(this.narrow() && topicId === this.#made);
    this.#made = undefined;
  }

  /** Creates a group and opens it. The name stays in the field until the server has created the group. */
  protected addGroup(form: NgForm): void {
    this.chat.newTopic({ topicName: this.topicName().trim() }).subscribe({
      next: (topicId) => {
        if (!topicId) return;
        form.resetForm();
        this.#made = Number(topicId);
        void this.#router.navigate(['/main/internal-chat', topicId]);
      },
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  #close(topicId: number): void {
    if (topicId !== this.shownTopicId()) return;
    void this.#notices.show('You are no longer a member of this group');
    void this.#router.navigate(['/main/internal-chat'], { replaceUrl: true });
  }

  /** Opens the last group, unless the address contains a group. */
  async #openLastGroup(): Promise<void> {
    await this.chat.restored;
    const last = this.chat._currentTopicId;
    if (last && !this.shownTopicId()) await this.#router.navigate(['/main/internal-chat', last]);
  }
}
