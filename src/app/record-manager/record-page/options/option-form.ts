/*
 * Builds the form for new and stored options and converts between stored options and form values.
 * On the way out, the JSON round trip turns each `DateTime` into an ISO string and drops
 * properties that are undefined.
 */
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import type { Deal } from '../../../records/open-record.model';
import { pickedDay } from '../../../shared/dates/days';
import { optional, required } from '../../../shared/forms/controls';
import { amountFormat } from '../../../shared/money/amount-rules';

/**
 * A function, because each card and dialog needs its own controls. With a shared group, input in
 * one card would appear in the others.
 */
export const optionForm = () =>
  new FormGroup({
    dealStatusId: optional<number>(),
    openedDate: optional<DateTime>(),
    customerTabletId: required<number>(),
    expirationDate: optional<DateTime>(),
    estimatedSize: optional<number>(amountFormat()),
    leaseratetypeId: optional<number>(),
    realSize: optional<number>(amountFormat()),
    reasonRenegotiated: optional(),
    reasonUnsuccessful: optional(),
    closedDate: optional<DateTime>(),
    notes: optional(),
  });

export type OptionForm = ReturnType<typeof optionForm>;

/** Converts an option into values of the form. */
export const optionValues = (deal: Deal) => ({
  ...deal,
  openedDate: pickedDay(deal.openedDate),
  expirationDate: pickedDay(deal.expirationDate),
  closedDate: pickedDay(deal.closedDate),
});

/** Converts values of the form for a request. */
export const sentEntries = (entries: object): Deal => JSON.parse(JSON.stringify(entries)) as Deal;
