/*
 * Checks that filters are kept per record view and that unusable stored text leads to the
 * defaults.
 */
import { contactFilter, recordFilter, recordQuickFilter, storeRecordFilter } from './stored-filters';

beforeEach(() => localStorage.clear());

/**
 * Writes past the code under test, with the key prefix of Capacitor's Preferences on the web, so
 * broken text can be stored too.
 */
const stored = (key: string, text: string) => localStorage.setItem(`CapacitorStorage.${key}`, text);

it("stores one filter for each record view, whether the view's id is a number or a text", async () => {
  stored(
    'filterOptions',
    JSON.stringify([
      { customerrecordviewId: 3, companyId: 1 },
      { customerrecordviewId: '7', companyId: 2 },
    ]),
  );
  // The stored id is the text '7'. If it weren't compared as a number, the old entry would stay
  // first and `recordFilter(7)` would give 2, not 9.
  await storeRecordFilter(7, { companyId: 9 });
  await storeRecordFilter(9, { companyId: 4 });
  const filters = await Promise.all([3, 7, 9, 11].map(recordFilter));
  expect(filters.map(({ companyId }) => companyId)).toEqual([1, 9, 4, undefined]);
  await storeRecordFilter(9);
  expect([await recordFilter(9), (await recordFilter(7)).companyId]).toEqual([{}, 9]);
});

it.each(['null', '', '{broken'])('uses the default filters if the stored text is "%s"', async (text) => {
  for (const key of ['filterOptions', 'quickFilter', 'contactFilterOptions1']) stored(key, text);
  expect([await recordFilter(7), await recordQuickFilter(), await contactFilter()]).toEqual([
    {},
    {},
    { contactActiveStatus: 1 },
  ]);
});
