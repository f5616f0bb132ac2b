/*
 * Starts a test server and checks that placeholders offered by the insert dialog are replaced when
 * a text is rendered. The first test reads the offered entries from the server, turns them into
 * concrete placeholders with `tokensOf` and renders each one as text and as HTML. The second fills
 * the fields of a contact and a company, then reads them back through a label. Both use the
 * `about` that is built once before them, and the second also changes records in the store of that
 * shared server.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { LabelValueType, valueFieldOf } from '../../../src/app/labels/label.model.ts';
import type { ContentMetadata, PlaceholderGroup } from '../../../src/app/placeholders/placeholder.model.ts';
import { companyFields, contactFields } from '../../../src/app/placeholders/sub-fields.model.ts';
import { ParameterType } from '../../../src/app/reports/report.model.ts';
import { customers } from '../../platform/accounts.ts';
import { startTestServer, type TestServer } from '../../test-client.ts';
import { companies } from '../companies/companies.service.ts';
import { labels } from '../labels/labels.service.ts';
import { contacts, ownStays } from '../records/records.service.ts';
import { levelsOf, questions } from '../surveys/surveys.service.ts';
import { type About, aboutRecord, render, unknownTokens } from './render.service.ts';

let running: TestServer;
let about: About;
beforeAll(async () => {
  running = await startTestServer();
  const { store } = running.server;
  const { user } = running.as('admin@demo.test');
  const customer = customers(store).get(user.customerId)!;
  // The stay must have a room, otherwise placeholders that depend on the room would have nothing
  // to show.
  about = aboutRecord(
    store,
    { customer, user },
    ownStays.list({ store, user }).find(({ roomId }) => roomId)!,
  );
});
afterAll(() => running.close());

/** The placeholders that the dialog can insert for an entry, one for each choice in the dialog. */
function tokensOf({ value }: PlaceholderGroup): string[] {
  if (typeof value === 'string') {
    // Not replaced: "[manual]" asks staff to write something, and the other entry opens the builder of option blocks.
    if (value === '[manual]') return [];
    // A template gives four placeholders: `_ratetypeId|_timeframe` becomes `1`, `1|LATEST`, `1|30`
    // and `1|2030-01-31`.
    if (!value.includes('_ratetypeId')) return [value];
    return ['', '|LATEST', '|30', '|2030-01-31'].map((when) => value.replace('_ratetypeId|_timeframe', `1${when}`));
  }
  if ('reportId' in value!) {
    const pairs = (value.parameters ?? []).map(({ placeholder, parametertypeId, parametervalues }) => {
      // Dates get a fixed day, other parameters their first listed value, or 1 if none is listed.
      // Report 5 with a date `from` and a list `kind` starting at 2 gives
      // `[report.5|from=2030-01-31:kind=2]`.
      const chosen =
        parametertypeId === ParameterType.date ? '2030-01-31' : (parametervalues?.[0]?.parametervalue ?? 1);
      return `${placeholder}=${chosen}`;
    });
    return [`[report.${value.reportId}${pairs.length ? '|' : ''}${pairs.join(':')}]`];
  }
  const { store } = running.server;
  // One link for each answer level of each question. The quotes are written as entities, as in
  // HTML; `render` decodes them before it looks up the field.
  return value!.questions.flatMap((id) =>
    levelsOf(store, questions(store).get(id)!).map(
      ({ response }) => `[link.&quot;type&quot;:&quot;Quick Answer&quot;|${value!.questionSurveyId}|${id}|${response}]`,
    ),
  );
}

test('every placeholder that the dialog offers gets a value', async () => {
  const { data } = await running.as('admin@demo.test').call<ContentMetadata>('/content/getContentMetadata');
  // A group without `values` is itself an entry.
  const entries = [...data.placeholders, ...data.conditions].flatMap((group) => group.values ?? group);
  const tokens = entries.flatMap(tokensOf);
  // Without this check, a kind that is no longer offered would go unnoticed, since the checks
  // below also pass for an empty list.
  for (const kind of ['[guest.', '[label.', '[report.', 'Quick Answer', '[if|']) expect(tokens.join()).toContain(kind);

  // An unknown name in a condition gives no error, so it is tested as a placeholder of its own.
  const named = tokens.flatMap((token) => /^\[if\|([^\]]+)\]/.exec(token)?.[1] ?? []).map((field) => `[${field}]`);
  for (const format of ['text', 'html'] as const) {
    // `render` keeps what it can't replace, so a remaining bracket reveals a placeholder without a
    // value. Comparing the list with an empty one names the culprits when the test fails.
    const standing = [...tokens, ...named].filter((token) =>
      render(running.server, token, about, format).includes('['),
    );
    expect(standing).toEqual([]);
  }
  // Here only the customer is given: a placeholder must be recognised even if there is no stay or
  // contact, so its group has to return an empty text and not undefined.
  expect(unknownTokens(running.server, tokens.join('\n'), { customer: about.customer })).toEqual([]);
});

test.each([
  ['contact', contactFields],
  ['company', companyFields],
] as const)('every field that is offered for a %s label gets a value', (kind, details) => {
  const { store } = running.server;
  const customerId = about.customer.id;
  // The same value suits text fields and can also be read as a date.
  const everything = Object.fromEntries(Object.keys(details).map((name) => [name, '1990-01-02']));
  const company = companies(store).update(companies(store).by('customerId', customerId)[0]!.id, everything);
  // `companyId` comes after the spread, so that the link to the company can't be overwritten by a
  // test value.
  const contact = contacts(store).update(about.contact!.id, { ...everything, companyId: company.id });
  const tagValueTypeId = LabelValueType[kind];
  const label = labels(store).insert({
    customerId,
    tagName: kind,
    placeholderident: `my${kind}`,
    moduleId: [1],
    tagValueTypeId,
  });
  const value = { tagId: label.id, [valueFieldOf(tagValueTypeId)]: { contact, company }[kind].id };
  // The label is added to a copy, which leaves the stay in the shared `about` as it was.
  const labelled = { ...about, stay: { ...about.stay!, labels: [value] } };

  // An empty result and a placeholder that was kept, which starts with a bracket, both count as
  // not filled.
  const isFilled = (name: string) =>
    /^[^[]/.test(render(running.server, `[label.my${kind}:${name}]`, labelled, 'text'));
  // Contacts have no second address line, so this placeholder is always empty.
  expect(Object.keys(details).filter((name) => !isFilled(name) && name !== 'address2_home')).toEqual([]);
});
