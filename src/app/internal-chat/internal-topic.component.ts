/*
 * Renders one chat group and lets the user add a member to it. What is shown is derived from the
 * inputs, so a new topic or user list is reflected without extra code. The picked user id is held
 * in `chosen`, checked against the current offer by `canAdd`, and passed to the chat service by
 * `add`.
 */
import { afterRenderEffect, Component, computed, ElementRef, inject, input, output, signal } from '@angular/core';
import { MatFormFieldModule } from '@angular/material/form-field';
import { RouterLink } from '@angular/router';
import type { Subscription } from 'rxjs';

import type { EmployeeRecord } from '../core/users.service';
import { keepUnsaved } from '../shared/dialogs/may-leave';
import { selectParts } from '../shared/fields/select-parts';
import { buttonParts } from '../shared/page/button-parts';
import { maySignIn } from '../shared/pickers/active-users';
import { injectOwnToday, memberName, shortTime } from './conversation';
import type { ChatTopic } from './internal-chat.model';
import { InternalChatService } from './internal-chat.service';

/** A group in the list. The open group shows its members, and members can be added. */
@Component({
  selector: 'internal-topic',
  imports: [buttonParts, RouterLink, MatFormFieldModule, selectParts],
  templateUrl: './internal-topic.component.html',
  styleUrl: './internal-topic.component.scss',
  host: { '[class.open]': 'isOpen()' },
})
export class InternalTopicComponent {
  readonly chat = inject(InternalChatService);
  readonly topic = input.required<ChatTopic>();
  readonly users = input.required<EmployeeRecord[]>();
  /** The id of the selected group. */
  readonly current = input<number>();
  readonly opened = output();

  /**
   * Number() is needed because a strict comparison of a text id with the number in `current` would
   * fail. With no group selected, this is false.
   */
  readonly isOpen = computed(() => Number(this.topic().communicationtopicId) === this.current());
  readonly online = computed(() => this.topic().topicUsers.filter(({ onlinestatus }) => onlinestatus).length);
  /** The users who can be added: those who can sign in and aren't members yet. */
  readonly offered = computed(() => {
    const members = new Set(this.topic().topicUsers.map(({ userId }) => userId));
    return this.users().filter((user) => maySignIn(user) && !members.has(user.userId));
  });
  readonly chosen = signal<number | undefined>(undefined);
  /**
   * Looks the choice up in the offer again, so it turns false as soon as the chosen user has
   * become a member, even if `chosen` isn't reset.
   */
  readonly canAdd = computed(() => this.offered().some(({ userId }) => userId === this.chosen()));
  #adding: Subscription | undefined;

  readonly memberName = memberName;
  readonly shortTime = shortTime;
  readonly today = injectOwnToday();

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Before the first request `#adding` is undefined, so the comparison with false keeps that
    // from counting as a running request.
    keepUnsaved(this.canAdd, () => this.#adding?.closed === false);
    // Runs after rendering, when an opened group already has its full height. "nearest" doesn't
    // scroll if the group is already in view.
    afterRenderEffect(() => this.isOpen() && host.scrollIntoView({ block: 'nearest' }));
  }

  add(): void {
    // Call this only while `canAdd` is true, because the `!` hides an undefined choice from the
    // compiler.
    this.#adding = this.chat.addUserToTopic(this.chosen()!, this.topic().communicationtopicId);
  }
}
