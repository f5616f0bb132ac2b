import { computed, inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { ConfigService } from '../../core/config.service';
import { Clock } from '../../core/current/clock';
import { LoginService } from '../../core/session/login.service';
import { isOn } from '../../core/stored-values.model';
import { TranslationService } from '../../core/translation.service';
import { UserConfigService } from '../../core/user-config.service';
import { countsDays } from '../../records/counts-days';
import type { ContactRecord, StayRecord } from '../../records/record.model';
import { RecordsService } from '../../records/records.service';
import { isStay } from './rows/record-rows';
import { type StayMoment, stayMoment } from './rows/stay-texts';

/** The settings that show or hide details of a record in the list. */
const switches = {
  email: 'UI_GUESTMANAGER_EMAIL',
  phone: 'UI_GUESTMANAGER_PHONE',
  childName: 'UI_GUESTMANAGER_CHILDGUESTNAME',
  confirmation: 'UI_GUESTMANAGER_CONFIRMATION',
  company: 'SETTINGS_SHOWCOMPANYNAME',
  roomNumber: 'UI_GUESTMANAGER_ROOMNUM',
  roomType: 'UI_GUESTMANAGER_ROOMTYPE',
  roomDetails: 'UI_GUESTMANAGER_DETAILEDROOMS',
  loyalty: 'UI_GUESTMANAGER_LOYALTY',
  rating: 'UI_GUESTMANAGER_RATING',
  rateCode: 'UI_GUESTMANAGER_RATECODE',
  messages: 'UI_GUESTMANAGER_ACTION',
} as const;

export type ShownFacts = Record<keyof typeof switches, boolean>;

/** Settings, words and today's date, which every row of a list needs. They are computed once for all rows. */
@Injectable({ providedIn: 'root' })
export class RecordDisplay {
  readonly #records = inject(RecordsService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  readonly #settings = toSignal(inject(UserConfigService).settingUpdate);
  readonly #translate = inject(TranslationService);

  readonly shows = computed((): ShownFacts => {
    const shown = Object.fromEntries(
      Object.entries(switches).map(([fact, key]) => [fact, Boolean(this.#config.check(key))]),
    ) as ShownFacts;
    const hidden = this.#config.isOn('UI_GUESTMANAGER_HIDECONTACT');
    // The building is part of the room details, so it is hidden together with the room.
    const roomDetails = shown.roomDetails && (shown.roomNumber || shown.roomType);
    return { ...shown, roomDetails, email: shown.email && !hidden, phone: shown.phone && !hidden };
  });

  /**
   * How many more lines an expanded card has than a collapsed one: two for phone and e-mail, and one for each further detail.
   */
  readonly moreLines = computed(() => {
    const { roomDetails, confirmation, company, loyalty, rating, rateCode, messages } = this.shows();
    const lines = 2 + [roomDetails, confirmation, loyalty, rating, rateCode, messages].filter(Boolean).length;
    return ({ companyname }: StayRecord) => (company && companyname ? lines + 1 : lines);
  });

  readonly words = computed(() => {
    const { guestWord, items } = this.#translate;
    return {
      guest: guestWord,
      arrived: items['arrivedAlt'] || 'Arrived On',
      departed: items['departedAlt'] || 'Departing On',
      confirmation: items['confirmationNum'] || 'Confirmation',
      room: items['roomAlt'] || 'Room',
      loyalty: items['loyaltyAlt'] || 'Loyalty',
      stays: items['staysAlt'] || 'Stays',
    };
  });

  /** Whether the customer measures a stay in days instead of nights. */
  readonly countsDays = computed(() => countsDays(this.#config));

  readonly listTitle = computed(() => (this.#records.contacts ? 'Contact' : this.words().guest) + ' List');

  /** Whether the user wants to see the labels of stays. Until the settings are loaded, those of the sign-in count. */
  readonly showLabels = computed(() => {
    const setting = this.#settings()?.find(({ userConfigName }) => userConfigName === 'Show Labels');
    return isOn((setting ?? this.#login.getFullConfig('Show Labels'))?.userConfigValue);
  });

  readonly today = inject(Clock).today;

  /** Today's stage of the stay, for example "Arrival today". */
  momentOf(stay: StayRecord): StayMoment | undefined {
    return stayMoment(stay, this.today(), this.countsDays());
  }

  takesSubTenants({ masterguestinstanceId }: StayRecord): boolean {
    return !masterguestinstanceId && this.#config.isOn('SETTINGS_SHOWHIDE_ADDSUBTENANT');
  }

  linkTo(record: StayRecord | ContactRecord): string {
    return isStay(record)
      ? `/main/records/${encodeURIComponent(this.#translate.stayWord)}/${record.customerguestinstanceId}`
      : `/main/records/contact/${record.guestMasterId}`;
  }
}
