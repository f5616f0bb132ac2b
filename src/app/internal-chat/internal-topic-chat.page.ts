import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';
import { filter } from 'rxjs';

import { LoginService } from '../core/session/login.service';
import { buttonParts } from '../shared/page/button-parts';
import { EmptyStateComponent } from '../shared/page/empty-state.component';
import { injectNarrowScreen } from '../shared/page/narrow-screen';
import { OneStopDirective, reach } from '../shared/page/one-stop.directive';
import { ProgressComponent } from '../shared/page/progress.component';
import { ChatComposerComponent } from './chat-composer.component';
import { ChatMessageComponent } from './chat-message.component';
import { conversationLines, injectOwnToday } from './conversation';
import { InternalChatService } from './internal-chat.service';

const pageSize = 100;

/** The conversation of a group. */
@Component({
  selector: 'internal-topic-chat',
  imports: [
    buttonParts,
    ChatComposerComponent,
    ChatMessageComponent,
    EmptyStateComponent,
    OneStopDirective,
    ProgressComponent,
  ],
  templateUrl: './internal-topic-chat.page.html',
  styleUrl: './internal-topic-chat.page.scss',
  host: {
    '[class.dropping]': 'dropping()',
    '(dragover)': '$event.preventDefault(); dropping.set(true)',
    '(dragleave)': 'dropping.set(false)',
    '(drop)': 'drop($event)',
    '(keydown.arrowup)': 'step($event, -1)',
    '(keydown.arrowdown)': 'step($event, 1)',
    '(document:visibilitychange)': 'look()',
  },
})
export class InternalTopicChatComponent {
  readonly chat = inject(InternalChatService);
  readonly userId = Number(inject(LoginService).user.userId);
  /** The id of the group, from the address. */
  readonly topicId = input.required<string>();

  readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  readonly composer = viewChild.required(ChatComposerComponent);
  readonly shownCount = linkedSignal({ source: this.topicId, computation: () => pageSize });
  readonly #today = injectOwnToday();
  readonly lines = computed(() =>
    conversationLines(this.chat._currentTopicMessages.slice(-this.shownCount()), this.#today()),
  );
  readonly hasEarlier = computed(() => this.chat._currentTopicMessages.length > this.shownCount());
  readonly outgoing = computed(() => this.chat.outgoing.in(Number(this.topicId())));
  readonly isEmpty = computed(() => {
    const topic = this.chat.activeTopic();
    return Boolean(topic && !topic.maxcommunicationId) && !this.outgoing().length;
  });
  readonly isAlone = computed(() => this.chat.activeTopic()?.topicUsers.length === 1);
  readonly isOnItsWay = computed(
    () => !this.lines().length && !this.outgoing().length && !this.isEmpty() && !this.chat.failure(),
  );
  /**
   * Whether a screen reader announces new messages. It is off for a moment after the conversation was opened or earlier
   * messages were added, because it would read out all of them.
   */
  protected readonly tellsNews = linkedSignal({
    source: computed(() => [this.topicId(), this.shownCount(), this.lines().length > 0].join()),
    computation: () => false,
  });
  /** Whether the newest message is visible. False while the user has scrolled up. */
  readonly atEnd = signal(true);
  readonly dropping = signal(false);
  readonly #isNarrow = injectNarrowScreen();
  /** Whether the conversation is visible. On narrow screens, the groups may be shown instead. */
  #isShown = false;

  constructor() {
    const sight = new IntersectionObserver((entries) => {
      this.#isShown = entries.at(-1)!.isIntersecting;
      this.look();
    });
    sight.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => {
      sight.disconnect();
      this.chat.inSight.set(false);
    });
    effect(() => {
      const topicId = this.topicId();
      untracked(() => {
        this.chat.setTopicId(topicId);
        if (this.chat._currentTopicId! > 0) this.chat.getTopicMessages();
        this.toEnd();
        this.#startWriting();
      });
    });
    effect((onCleanup) => {
      if (this.tellsNews()) return;
      const timer = setTimeout(() => this.tellsNews.set(true), 1000);
      onCleanup(() => clearTimeout(timer));
    });
    // If the user chooses the group that is already open, the focus moves to the message field too.
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationSkipped),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.#startWriting());
    effect(() => {
      if (this.chat.inSight() && this.chat.hasUnread(this.chat.activeTopic()))
        this.chat.setlastreadcommunicationIdToMax();
    });
  }

  /** Moves the focus to the next or previous message, for the arrow keys. */
  step(key: Event, by: 1 | -1): void {
    const controls = [...this.scroller().nativeElement.querySelectorAll<HTMLElement>('app-chat-message button')];
    const place = controls.indexOf(key.target as HTMLElement);
    if (place >= 0) reach(key, controls[place + by]);
  }

  showEarlier(): void {
    this.shownCount.update((count) => count + pageSize);
  }

  /** Scrolls to the newest message. The order of the list is reversed, so its end has the scroll position 0. */
  toEnd(): void {
    this.scroller().nativeElement.scrollTop = 0;
  }

  scrolled(): void {
    this.atEnd.set(this.scroller().nativeElement.scrollTop > -80);
  }

  drop(event: DragEvent): void {
    event.preventDefault();
    this.dropping.set(false);
    this.composer().choose(event.dataTransfer?.files[0]);
  }

  /** Tells the service whether the conversation is visible. Otherwise new messages stay unread. */
  look(): void {
    this.chat.inSight.set(this.#isShown && document.visibilityState === 'visible');
  }

  /** Moves the focus to the message field, except on phones, where this would open the keyboard. */
  #startWriting(): void {
    if (!this.#isNarrow()) this.composer().focus();
  }
}
