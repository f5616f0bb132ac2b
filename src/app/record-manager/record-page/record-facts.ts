/*
 * Turns raw settings and record fields into what the user reads: visible contact details, the
 * customer's words, alert and payment marks, and the progress of a stay. `injectRecordDisplay`
 * needs an injection context and returns signals; the other functions depend only on their
 * arguments.
 */
import { computed, inject } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { TranslationService } from '../../core/translation.service';
import type { PaymentMarks, StayRecord } from '../../records/record.model';
import { nights, pickedDay } from '../../shared/days';

/** Which facts the customer wants to see, and the customer's words. */
export function injectRecordDisplay() {
  const config = inject(ConfigService);
  const translate = inject(TranslationService);
  // When this is on, it hides both email and phone, whatever their own settings say.
  const hidden = computed(() => config.isOn('UI_GUESTMANAGER_HIDECONTACT'));
  return {
    shows: computed(() => ({
      email: Boolean(config.check('UI_GUESTMANAGER_EMAIL')) && !hidden(),
      phone: Boolean(config.check('UI_GUESTMANAGER_PHONE')) && !hidden(),
    })),
    words: computed(() => ({
      guest: translate.guestWord,
      room: translate.items['roomAlt'] || 'Room',
      confirmation: translate.items['confirmationNum'] || 'Confirmation',
    })),
  };
}

export interface Mark {
  icon: string;
  text: string;
}

/**
 * Keeps the marks whose condition is truthy, in the order of the list.
 */
const marks = (list: [unknown, Mark][]): Mark[] => list.filter(([shown]) => shown).map(([, mark]) => mark);

export const alertMarks = ({ guestAlert, chatAlert, childalertstatus }: Partial<StayRecord>): Mark[] =>
  marks([
    [guestAlert, { icon: 'notification_important', text: 'Something on the journey needs attention' }],
    [chatAlert, { icon: 'mark_chat_unread', text: 'Unread chat message' }],
    [Number(childalertstatus) === 1, { icon: 'crisis_alert', text: 'A linked stay needs attention' }],
  ]);

export function paymentMarks({ cctype, ccdigits, ccexp, ...person }: PaymentMarks): Mark[] {
  // Gives "Card - 1234 - 12/30", for example. Without a `cctype` the marks fall back to their
  // general words.
  const card = cctype && [cctype, ccdigits, ccexp].join(' - ');
  return marks([
    [Number(person.stripeCustomer) === 1 || Number(person.worldNetStoreCardRef) === 1, { icon: 'credit_card', text: card || 'Pre-Authorized' }],
    [Number(person.stripeBankAccount) === 1, { icon: 'account_balance', text: 'Bank Account' }],
    [Number(person.linkedPayeeHasCC) === 1, { icon: 'wallet', text: card || 'Authorized' }],
  ]);
}

/** Where the planned stay stands on this day; nothing once it is over. */
export function stayMoment({ SessionStartDate, SessionEndDate }: Partial<StayRecord>, today: string) {
  const [arrival, day, departure] = [pickedDay(SessionStartDate), pickedDay(today), pickedDay(SessionEndDate)];
  if (!arrival || !day || !departure || day > departure) return undefined;
  // Positive before the arrival, 0 on the day, negative afterwards. For a stay from the 10th to
  // the 14th, the 12th gives -2, which is shown as "Night 3 of 4".
  const wait = nights(day, arrival);
  if (wait > 0) return { kind: 'later', text: wait === 1 ? 'Arrival tomorrow' : `In ${wait} days` };
  if (wait === 0) return { kind: 'arriving', text: 'Arrival today' };
  // Checked after the arrival, so a stay that starts and ends today reads "Arrival today".
  if (nights(day, departure) === 0) return { kind: 'leaving', text: 'Departure today' };
  return { kind: 'staying', text: `Night ${1 - wait} of ${nights(arrival, departure)}` };
}
