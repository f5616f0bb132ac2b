/*
 * Turns the audience settings of a stored message into a list of tests, and a stay is meant if it
 * passes them all. A setting that is left empty adds no test and so excludes nobody. Codes and
 * settings are read once when the list is built, while contacts, labels and rooms are looked up
 * for each stay tested.
 */
import { fitsAudience } from '../../../src/app/guest-messages/stored-message.model.ts';
import { ValueOperator } from '../../../src/app/labels/label.model.ts';
import { daysBetween } from '../../platform/days.ts';
import { readPlain } from '../../platform/fields.ts';
import type { Store } from '../../platform/store.ts';
import { labelFilter, labelTest } from '../labels/label-filter.service.ts';
import type { StoredMessage } from '../guest-messages/stored-messages.service.ts';
import { stayValues } from '../records/system-values.service.ts';
import { contacts, type Stay } from '../records/records.service.ts';
import { rateCodes } from '../rooms/rate-codes.service.ts';
import { rooms } from '../rooms/rooms.service.ts';

export type StayTest = (stay: Stay) => boolean;

/** The tests for which stays a scheduled message is meant. Fast tests come first. */
export function audienceOf(store: Store, message: StoredMessage): StayTest[] {
  const { companyFilter = [], rateCodeList = [], rateCodeFilterType, tagFilterLines = [] } = message;
  const tests: StayTest[] = [({ guestinstancetypeId }) => fitsAudience(message, guestinstancetypeId)];

  // Without an operator, the lookup with -1 finds nothing and the length of the stay doesn't
  // matter.
  const isWithin = nightsTests[message.numberNightsOperatorId ?? -1];
  const [least, most] = [Number(message.numberNightsFilter), Number(message.numberNightsFilterMax)];
  if (isWithin) tests.push(({ arrival, departure }) => isWithin(daysBetween(arrival, departure), least, most));

  // The negation flag becomes the key: 0 for companies that a stay must have one of, 1 for those
  // it must not have.
  const { 0: included = [], 1: excluded = [] } = Object.groupBy(
    companyFilter,
    ({ negation }) => Number(negation) as 0 | 1,
  );
  const isAmong = (list: typeof companyFilter, stay: Stay) => {
    const { companyId } = contacts(store).get(stay.contactId)!;
    return list.some((company) => company.companyId === companyId);
  };
  if (included.length) tests.push((stay) => isAmong(included, stay));
  if (excluded.length) tests.push((stay) => !isAmong(excluded, stay));

  // Rate codes that no longer exist drop out here. The test below still depends on the chosen
  // list, so if all of them are gone, no stay matches instead of every stay.
  const codes = rateCodeList.flatMap(({ rateCodeId }) => rateCodes(store).get(rateCodeId)?.rateCode ?? []);
  const isPart = Number(rateCodeFilterType) === 1;
  if (rateCodeList.length)
    tests.push(({ rateCode }) => codes.some((code) => (isPart ? rateCode?.includes(code) : rateCode === code)));

  if (tagFilterLines.length) tests.push(labelledTest(store, readPlain(labelFilter, tagFilterLines)));
  return tests;
}

/**
 * Apart from "between", the tests ignore the upper limit. With "between" 2 and 4, a stay from the
 * 10th to the 13th has 3 nights and passes.
 */
const nightsTests: Record<number, (nights: number, least: number, most: number) => boolean> = {
  [ValueOperator.equal]: (nights, count) => nights === count,
  [ValueOperator.greater]: (nights, count) => nights > count,
  [ValueOperator.atLeast]: (nights, count) => nights >= count,
  [ValueOperator.less]: (nights, count) => nights < count,
  [ValueOperator.atMost]: (nights, count) => nights <= count,
  [ValueOperator.between]: (nights, least, most) => nights >= least && nights <= most,
};

/** Tests a label filter with the labels of the stay, its guest and its room. */
export function labelledTest(store: Store, rows: Parameters<typeof labelTest>[0]): StayTest {
  // Rows that give no test let every stay pass.
  const test = labelTest(rows) ?? (() => true);
  return (stay) => test([...stayValues(store, stay, rows), ...(rooms(store).get(stay.roomId ?? 0)?.labels ?? [])]);
}
