import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, map } from 'rxjs';

import type { StayRecord } from '../record.model';

/** The stays that the user has selected with the check boxes of the list. */
export class TickedStays {
  readonly stays = new BehaviorSubject<StayRecord[]>([]);
  readonly #ids = toSignal(
    this.stays.pipe(map((stays) => new Set(stays.map((stay) => stay.customerguestinstanceId)))),
    { requireSync: true },
  );

  has({ customerguestinstanceId }: StayRecord): boolean {
    return this.#ids().has(customerguestinstanceId);
  }

  set(isTicked: boolean, stay: StayRecord): void {
    const others = this.stays.value.filter(
      ({ customerguestinstanceId }) => customerguestinstanceId !== stay.customerguestinstanceId,
    );
    this.stays.next(isTicked ? [...others, stay] : others);
  }

  clear(): void {
    if (this.stays.value.length) this.stays.next([]);
  }

  /** Keeps only those that are still in the list. */
  keepThoseIn(list: StayRecord[]): void {
    if (!this.stays.value.length) return;
    const listed = new Map(list.map((stay) => [stay.customerguestinstanceId, stay]));
    this.stays.next(this.stays.value.flatMap((stay) => listed.get(stay.customerguestinstanceId) ?? []));
  }
}
