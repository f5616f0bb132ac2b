/*
 * Tests labels, label views, visibility rules, label filters and the evaluation of automation
 * rules through the endpoints of one server. Each request is made as a named user, so the same
 * call can be compared between customers and roles. Some tests also write to the server's store or
 * read it directly, to set up a case or to work out the expected result. The server and its store
 * are shared, so what one test leaves behind is there for the tests after it.
 */
import { afterAll, expect, test } from 'vitest';

import { bracketedRows } from '../../../src/app/label-filter/bracketed-rows.model.ts';
import type { TransactionHistoryEntry } from '../../../src/app/labels/history/change-history.model.ts';
import type { Label, LabelView } from '../../../src/app/labels/label.model.ts';
import type {
  FieldChoices,
  FieldRule,
  FieldVisibilityRule,
  PanelRule,
  PanelVisibilityRule,
} from '../../../src/app/labels/visibility/visibility.model.ts';
import { todayOf } from '../../platform/days.ts';
import { releaseDependents } from '../../platform/dependents.ts';
import { startTestServer } from '../../test-client.ts';
import { contacts, stays } from '../records/records.service.ts';
import { labels } from './labels.service.ts';
import { fieldRules } from './visibility.service.ts';

/**
 * This is awaited at the top level, so the server runs before the first test starts.
 */
const running = await startTestServer();
// The function is handed over without its object, so `close` has to work without `this`.
afterAll(running.close);

/**
 * `skipSubLabels` leaves out labels that have an `ownerTagId`, which the first test proves with
 * "Lift".
 */
const customLabels = '/management/getAllLabelsForCustomer?tagTypeId=3&skipSubLabels=1';
const names = (list: Label[]) => list.map(({ tagName }) => tagName);

test('a label list is sorted by group and contains only the requested labels', async () => {
  const { call } = running.as('admin@demo.test');
  const { store } = running.server;
  const all = (await call<Label[]>(customLabels)).data;
  expect(names(all).slice(0, 2)).toEqual(['Purpose of Stay', 'Parking']);
  // An array must match in length too, so the empty objects demand exactly five values while only
  // the first is compared in detail.
  expect(all[0]).toMatchObject({
    tagGroupName: 'Stay',
    moduleNames: 'Guest',
    values: [{ valuename: 'Business', tagvalueId: 1 }, {}, {}, {}, {}],
  });

  // "Lift" becomes a sub-label of "Building". It is written straight to the store, because the
  // test is about how lists treat it and not about how it is saved.
  const owner = all.find(({ tagName }) => tagName === 'Building')!.tagId;
  labels(store).insert({
    customerId: 1,
    ownerTagId: owner,
    tagName: 'Lift',
    moduleId: [7],
    tagValueTypeId: 1,
    order: 1,
  });
  // The list without sub-labels must be the same as before the insertion. The two calls after it
  // show that "Lift" does exist: once in a list by module, and once inside the label that owns it.
  expect(names((await call<Label[]>(customLabels)).data)).toEqual(names(all));
  expect(names((await call<Label[]>('/tagging/getAllTagsForCustomer?moduleIds=[7]')).data)).toContain('Lift');
  expect(names((await call<Label>('/tagging/getBuildingTag')).data.additionalInfo!)).toContain('Lift');

  // A label can belong to several modules: "Floor" is on rooms and on stays. The check is
  // therefore that module 3 is among the modules of each label, not that it is the only one.
  const rooms = (await call<Label[]>('/management/getAllLabelsForCustomer?skipSubLabels=1&moduleId=3')).data;
  expect(names(rooms).slice(0, 4)).toEqual(['Building', 'Floor', 'View', 'Accessible']);
  expect(rooms.every(({ moduleId }) => moduleId.includes(3))).toBe(true);
  expect((await running.as('admin@other.test').call<Label[]>(customLabels)).data).toEqual([]);
});

test('saving label views replaces all former ones', async () => {
  const { call } = running.as('admin@demo.test');
  // The view is fetched before it is replaced, because its id is needed afterwards to show that
  // nothing refers to it.
  const [checkIn] = (await call<LabelView[]>('/labelViews/getLabelViews/', {})).data;
  const draft = { labelviewname: 'Housekeeping', moduleIds: [3] };
  const stored = (await call<LabelView[]>('/labelviews/saveLabelViews', { labelViews: [draft] })).data;
  // One draft is sent and exactly one view must come back, so the former "Check-in" view is gone.
  expect(stored).toMatchObject([draft]);
  // Labels hold the ids of their views, so replacing the views must also take the old id out of
  // every label in this list.
  expect((await call<Label[]>(customLabels)).data.flatMap(({ labelViewIds }) => labelViewIds)).not.toContain(
    checkIn!.labelviewId,
  );
  // A view that is sent with an id must still exist. The removed one is refused with 404 and isn't
  // created again.
  expect((await call('/labelviews/saveLabelViews', { labelViews: [checkIn!] })).status).toBe(404);
  expect((await running.as('frontdesk@demo.test').call('/labelviews/saveLabelViews', { labelViews: [] })).status).toBe(
    403,
  );
});

test('a field rule applies on record pages, and its fields are not offered to other rules', async () => {
  const { call } = running.as('admin@demo.test');
  // Without an `fvId`, only fields that no rule uses yet are offered, so the first label here is
  // free for the new rule.
  const free = (await call<FieldChoices>('/fieldsvisibility/getFields/')).data;
  const [label] = free.addtionalFields;
  const rule = {
    recordType: 2,
    tagId: [label!.tagId],
    standardfieldId: [1, 2],
    contacttypeId: [3],
    guestinstancetypeId: [],
    instancetypeId: [],
    statusflagId: [4],
  };
  // The dialog still contains this choice from before the rule was switched from stays to contacts.
  const sent = { ...rule, guestinstancetypeId: [2] };
  // The new rule is the last of the returned list. Its lists are compared exactly, so the
  // `guestinstancetypeId` of `[2]` that was sent must come back empty.
  const added = (await call<FieldVisibilityRule[]>('/fieldsvisibility/addFVmapping/', sent)).data.at(-1)!;
  expect(added).toMatchObject(rule);
  // Record pages get the rule in another form, in which ids are joined by commas: `[1, 2]` becomes
  // '1,2'.
  const tested = (
    await running.as('frontdesk@demo.test').call<FieldRule[]>('/fieldsvisibility/getFvUiCondition')
  ).data.at(-1);
  // The statuses of contacts aren't those of stays, so the rule has no status.
  expect(tested).toMatchObject({
    tagId: String(label!.tagId),
    standardfieldId: '1,2',
    contacttypeId: '3',
    statusflagId: null,
  });

  // Tells whether the label is offered at the moment. `more` is an optional query string.
  const offers = async (more: string) =>
    (await call<FieldChoices>(`/fieldsvisibility/getFields/${more}`)).data.addtionalFields.some(
      ({ tagId }) => tagId === label!.tagId,
    );
  // The label is taken for new rules, but the rule that holds it must still be offered it, or it
  // could not be edited without losing the label.
  expect([await offers(''), await offers(`?fvId=${added.fieldvisibilityId}`)]).toEqual([false, true]);

  const other = running.as('admin@other.test');
  // Another customer gets 404 for the rule's id, as if it didn't exist, and 400 for a new rule
  // that contains the first customer's label.
  expect((await other.call('/fieldsvisibility/delFvMapping/', { fvid: added.fieldvisibilityId })).status).toBe(404);
  expect((await other.call('/fieldsvisibility/addFVmapping/', rule)).status).toBe(400);
  // Deleting the rule frees its label again. It also keeps this rule out of the tests that follow.
  await call('/fieldsvisibility/delFvMapping/', { fvid: added.fieldvisibilityId });
  expect(await offers('')).toBe(true);
});

test('a field rule is deleted with the last label that it contains', async () => {
  const { store } = running.server;
  const [label, other] = labels(store).by('customerId', 1);
  const rule = {
    customerId: 1,
    recordType: 1,
    contacttypeId: [],
    guestinstancetypeId: [],
    instancetypeId: [],
    statusflagId: [],
  };
  // The three rules differ in what remains without the first label: nothing, another label, or a
  // standard field.
  const [gone, kept, named] = [
    { ...rule, tagId: [label!.id], standardfieldId: [] },
    { ...rule, tagId: [label!.id, other!.id], standardfieldId: [] },
    { ...rule, tagId: [label!.id], standardfieldId: [1] },
  ].map((fieldRule) => fieldRules(store).insert(fieldRule).id);
  // The release is called directly, so the test covers what happens to the rules without going
  // through an endpoint.
  releaseDependents(store, 'label', label!.id);
  // A deleted rule yields undefined through `?.`. The third rule stays with an empty `tagId`,
  // because it still has standard field 1.
  expect([gone, kept, named].map((id) => fieldRules(store).get(id!)?.tagId)).toEqual([undefined, [other!.id], []]);
});

test('a panel rule becomes one entry for each of its panels', async () => {
  const { call } = running.as('admin@other.test');
  const rule = { guestpanelsId: [4, 6], guestinstancetypeId: [2, 3], instancetypeId: [], gueststatusId: [3] };
  await call('/guestVisibility/addGuestVisibility/', rule);
  const tested = { guestinstancetypeId: '2,3', instancetypeId: null, statusflagId: '3' };
  // The lists are compared as a whole, so this customer must have no other panel rules. Panels 4
  // and 6 give two entries that share the same conditions, and `gueststatusId` comes back as
  // `statusflagId`.
  expect((await call<PanelRule[]>('/guestvisibility/getGvUICondition')).data).toEqual([
    { guestpanelsname: 'Journey', ...tested },
    { guestpanelsname: 'Payment', ...tested },
  ]);
  // The rule is listed under one id for both panels, so the single deletion below must remove both
  // entries.
  const [listed] = (await call<PanelVisibilityRule[]>('/guestVisibility/getGuestVisibiity/')).data;
  // A rule must keep at least one panel, so an update that empties the list is refused.
  expect((await call('/guestVisibility/updateGuestVisibility/', { ...listed, guestpanelsId: [] })).status).toBe(400);
  await call('/guestVisibility/delGuestVisibilityMapping/', { gvid: listed!.guestVisibilityId });
  expect((await call<PanelRule[]>('/guestvisibility/getGvUICondition')).data).toEqual([]);
});

test('a label filter with brackets finds exactly the matching stays', async () => {
  const { store } = running.server;
  const id = (name: string) => labels(store).by('tagName', name)[0]!.id;
  const [adults, parking, vip] = [id('Number of Adults'), id('Parking'), id('VIP')];
  // Child stays are not counted: they are listed with their master.
  const listed = stays(store).filter(({ customerId, masterId }) => customerId === 1 && masterId === null);
  // Works out the expected stays without the server's filter: more than one adult and parking, or
  // not VIP. With 2 adults and parking, a VIP matches; with 1 adult, a VIP doesn't. A missing
  // number becomes NaN and fails the comparison, while a missing VIP value counts as not VIP.
  // Labels of the contact are tested together with those of the stay.
  const described = listed.filter(({ labels: values, contactId }) => {
    const all = [...values, ...contacts(store).get(contactId)!.labels];
    const value = (tagId: number) => all.find((value) => value.tagId === tagId);
    return (Number(value(adults)?.valueint) > 1 && value(parking)?.valuebool) || !value(vip)?.valuebool;
  });
  const request = { guestStatus: [1, 2, 3, 4, 5, 6], labels: bracketedRows(adults, parking, vip) };
  const found = (await running.as('frontdesk@demo.test').call<{ totalCount: number }>('/guest/getGuests', request)).data
    .totalCount;
  // Some stays must fail the condition. Otherwise a filter that is ignored would find the same
  // number and the test would still pass.
  expect(described.length).toBeLessThan(listed.length);
  expect(found).toBe(described.length);
});

test('only a super-admin can evaluate automation rules again, and must choose the rules', async () => {
  const stay = stays(running.server.store).find(({ arrival }) => arrival === todayOf(running.server.store, 1))!;
  const admin = running.as('admin@demo.test');
  const request = { customerguestinstanceId: stay.id };
  // After the reversal the first entry is skipped, so `booked` is the last but one of the list as
  // the server sent it.
  const [, booked] = (
    await admin.call<TransactionHistoryEntry[]>('/transactionType/getTransactionInfo', request)
  ).data.reverse();
  expect(booked).toMatchObject({ actionId: 2, details: [{ fieldname: 'Arrival', tagvaluetypeId: 8 }] });
  // A stay of another customer is not found, whereas a user of the same customer without the
  // permission is told that access is denied.
  expect((await running.as('admin@other.test').call('/transactionType/getTransactionInfo', request)).status).toBe(404);
  expect((await running.as('contacts@demo.test').call('/transactionType/getTransactionInfo', request)).status).toBe(
    403,
  );

  // `body` is spread last, so a test adds only the member that it is about.
  const again = (username: string, body: object) =>
    running
      .as(username)
      .call('/workflowengine/reevaluateTransaction', { transactionId: booked!.transactionId, ...body });
  // Leaving out `transactionworkflowId` is an error, but null is accepted as a choice. The manager
  // sends the same valid body, so the 403 can only come from the role.
  expect((await again('admin@demo.test', {})).status).toBe(400);
  expect((await again('admin@demo.test', { transactionworkflowId: null })).status).toBe(200);
  expect((await again('manager@demo.test', { transactionworkflowId: null })).status).toBe(403);
});
