import { inject, signal } from '@angular/core';

import { NoticeService } from '../../core/notices/notice.service';
import type { StayRecord } from '../record.model';
import type { RecordRequests, StayList } from './record-requests';

/** The child stays of a master stay that are shown in the list. */
export interface ChildStays {
  loading: boolean;
  shown: boolean;
  stays: StayRecord[];
}

/** The child stays of all master stays that the user has expanded in the list. */
export class ExpandedStays {
  readonly #notices = inject(NoticeService);
  readonly #requests: RecordRequests;
  readonly #children = signal<ReadonlyMap<number, ChildStays>>(new Map());

  constructor(requests: RecordRequests) {
    this.#requests = requests;
  }

  get all(): StayRecord[] {
    return [...this.#children().values()].flatMap(({ stays }) => stays);
  }

  of({ customerguestinstanceId }: StayRecord): ChildStays | undefined {
    return this.#children().get(customerguestinstanceId);
  }

  /** Loads and shows the child stays of a master stay, or hides them. */
  toggle(master: StayRecord, viewId: number | null): void {
    const id = master.customerguestinstanceId;
    const before = this.of(master);
    if (master.guestinstancetypeId !== 2 || before?.loading) return;
    const keep = (children: Partial<ChildStays>) =>
      this.#children.update((all) => new Map(all).set(id, { loading: false, shown: false, stays: [], ...children }));
    if (before?.shown) return keep({});
    keep({ loading: true });
    this.#requests.send<StayList>(this.#requests.children(id, viewId), '/guest/getGuests').subscribe({
      next: ({ guestInfo = [] }) => {
        keep({ shown: guestInfo.length > 0, stays: guestInfo });
        if (!guestInfo.length) void this.#notices.show('This list does not show these stays, because of their status');
      },
      error: (failure: unknown) => {
        keep({});
        this.#notices.failed(failure);
      },
    });
  }

  clear(): void {
    this.#children.set(new Map());
  }
}
