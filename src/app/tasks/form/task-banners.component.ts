/*
 * Turns a stored task, or the request that another page handed over for a new one, into short
 * notes about what the task is linked to. If both are given, the stored task counts. A stored task
 * can also get a link to the record, depending on the user's rights and on whether an address
 * exists. With neither input, or for a task without a link, there are no banners and the styles
 * hide the empty host.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';

import type { ExLinkRequest } from '../../core/data-share.service';
import { LoginService } from '../../core/session/login.service';
import { injectSetUpAddress } from '../../record-views/set-up-address';
import type { Task } from '../task.model';
import { injectWords, personName } from '../task-texts';

/**
 * `link` is false if the user may not open the record. The template treats that like a missing
 * link and shows the text alone.
 */
interface Banner {
  text: string;
  detail?: string | null;
  link?: false | { text: string; address: string };
}

/** Shows to which stays, rooms or request a task is linked, or will be linked when it is saved. */
@Component({
  selector: 'app-task-banners',
  imports: [RouterLink],
  template: `
    @for (banner of banners(); track $index) {
      <p>
        <span>{{ banner.text }}</span>
        @if (banner.link; as link) {
          <a target="_blank" [routerLink]="link.address">{{ link.text }}</a>
        }
        @if (banner.detail) {
          <q>{{ banner.detail }}</q>
        }
      </p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.25rem;
      padding: 0.75rem 1rem;
      border-radius: 0.75rem;
      color: var(--mat-sys-on-secondary-container);
      background: var(--mat-sys-secondary-container);
    }
    :host(:empty) {
      display: none;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      gap: 0 0.75rem;
      max-height: 6lh;
      margin: 0;
      overflow: auto;
    }
    a {
      line-height: 1.5rem;
    }
    q {
      flex-basis: 100%;
    }
  `,
})
export class TaskBannersComponent {
  readonly #login = inject(LoginService);
  readonly #roomAddress = injectSetUpAddress('room');
  readonly #words = injectWords();

  readonly task = input<Task>();
  readonly exLink = input<ExLinkRequest>();

  protected readonly banners = computed((): Banner[] => {
    const [task, exLink] = [this.task(), this.exLink()];
    return task ? this.#linked(task) : exLink ? [{ text: this.#handedOver(exLink) }] : [];
  });

  /**
   * Gives one banner at most, and the order of the checks decides which. A task with both a
   * request and a stay is described by its request, and the room counts only if there is neither.
   */
  #linked({ orderGuestId, orderComment, customerGuestInstanceId, customerTabletId }: Task): Banner[] {
    const { guest, room, stays } = this.#words();
    const text = 'This task is linked to a ';
    // Without the right `recordManager` this gives false, so the banner keeps its text but has no
    // link.
    const stay = (id: number) =>
      this.#login.may('recordManager') && { text: `${guest} Details`, address: `${stays}/${id}` };
    if (orderGuestId) return [{ text: `${text}${guest} request`, link: stay(orderGuestId), detail: orderComment }];
    if (customerGuestInstanceId) return [{ text: text + guest, link: stay(customerGuestInstanceId) }];
    if (!customerTabletId) return [];
    // There may be no address for the room; the banner then appears without a link.
    const address = this.#roomAddress(customerTabletId);
    return [{ text: text + room, link: address ? { text: `${room} Details`, address } : undefined }];
  }

  /**
   * The switch has no default, so a new type of request without a case here is a compile error
   * rather than a blank banner.
   */
  #handedOver(exLink: ExLinkRequest): string {
    const { guest, room } = this.#words();
    const text = 'This task will be linked to ';
    switch (exLink.type) {
      case 'guest':
        return text + (exLink.guest.guestName || personName(exLink.guest) || `the ${guest}`);
      case 'order':
        return `${text}a ${guest} request`;
      case 'bulk-link-room':
        return `${text}each of the chosen ${room}s`;
      case 'bulk-link-guest': {
        // A stay without any name is listed by its id, such as "#41", so that each chosen stay
        // appears in the sentence.
        const names = exLink.list.map(
          (person) => person.guestName || personName(person) || `#${person.customerguestinstanceId}`,
        );
        return `${text}the following ${guest}s: ${names.join(', ')}`;
      }
    }
  }
}
