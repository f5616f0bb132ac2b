/*
 * Gives each control of the record's form its label, as one signal that the form's components
 * share in shape. Fixed English texts are the default, and the customer's words for room, guest,
 * arrival, departure and confirmation replace them where they exist. The return type requires a
 * label for every `RecordField`, so a new control doesn't compile until it has one here. A
 * separate helper changes the case of words.
 */
import { computed, inject, type Signal } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { TranslationService } from '../../core/translation.service';
import { countsDays } from '../counts-days';
import type { RecordField } from './record-form';

/** The labels of the fields of stays and contacts, with the customer's own words. */
export function injectRecordLabels(): Signal<Record<RecordField, string>> {
  // `inject` works only in an injection context, so callers run this function in a field
  // initializer or a constructor, not later in an event handler.
  const config = inject(ConfigService);
  const translate = inject(TranslationService);
  return computed(() => {
    const { arrivedAlt, confirmationNum, departedAlt, guestAlt, roomAlt } = translate.items;
    // The `||` fallbacks also replace an empty word, not just a missing one. With "Suite" as
    // `roomAlt`, the room type is labelled "Suite Type"; without it, "Room Type".
    return {
      firstName: 'First Name',
      middleName: 'Middle Name',
      lastName: 'Last Name',
      guestTitle: 'Title',
      dateOfBirth: 'Date of Birth',
      address1_home: 'Address',
      city_home: 'City',
      state_home: 'State',
      postal_home: 'Zip Code',
      country_home: 'Country',
      MobilePhone: 'Mobile Phone',
      mobilePhone2: 'Mobile Phone 2',
      mobilePhone3: 'Mobile Phone 3',
      email: 'Email',
      activeStatus: 'Active Status',
      sendMessages: 'Send Messages',
      defaultNotificationTypeId: 'Message Channel',
      companyId: 'Company',
      contactType: 'Contact Type',
      customerTabletid: roomAlt || 'Room',
      locationNumber: roomAlt || 'Room',
      roomType: `${roomAlt || 'Room'} Type`,
      SessionStartDate: arrivedAlt || 'Arrived On',
      numberOfDays: countsDays(config) ? 'Number of Days' : 'Number of Nights',
      SessionEndDate: departedAlt || 'Departing On',
      statusflag: 'Choose Guest Status',
      checkouttime: 'Checkout Time',
      confirmationNumber: confirmationNum || 'Confirmation #',
      instanceTypeId: 'Type',
      unbrandedConcierge: '3rd party Reservation',
      guestName: `Link ${guestAlt || 'Guest'} Search`,
      masterguestinstanceId: `Select ${guestAlt || 'Guest'}`,
    };
  });
}

/**
 * Keeps the spaces as they are, since just the runs of other characters are replaced: "ANN
 * o'neil" becomes "Ann  O'neil". A match has at least one character, so `word[0]` exists, and an
 * empty text stays empty.
 */
export const titleCase = (words: string): string =>
  words.replace(/\S+/g, (word) => word[0]!.toUpperCase() + word.slice(1).toLowerCase());
