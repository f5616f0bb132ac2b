/*
 * Checks when a field or a panel is shown for a record, by calling `dfv`,
 * `detmineFieldVisibilityForRecord` and `dpv` on the real services. `withRules` replaces the
 * server and the login with stubs and must run first, because it configures TestBed. Field rules
 * reach their service through the stubbed request, whereas a panel rule is passed straight to
 * `dpv`. The records are either stays or contacts, and several cases show that the same rule
 * treats the two differently.
 */
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import { FieldVisibilityService } from './field-visibility.service';
import { PanelVisibilityService } from './panel-visibility.service';
import type { FieldRule, PanelRule, RuledRecord } from './visibility.model';

/**
 * `more` is spread last, so a case can add conditions or replace the id.
 */
const stay = (more: RuledRecord = {}): RuledRecord => ({ customerGuestInstanceId: 42, ...more });
const contact = (contacttypeId: number | null): RuledRecord => ({ contacttypeId });

/**
 * Returns the login stub too, so that a test can end the session through `sessionEnded`.
 */
function withRules(rules: FieldRule[]) {
  const login = { user: { userId: 1, customerId: 1 }, sessionEnded: new Subject<void>() };
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL: () => of(rules) } },
      { provide: LoginService, useValue: login },
    ],
  });
  const service = TestBed.inject(FieldVisibilityService);
  // `of` emits during the subscription, so the rules are in place when the helper returns and the
  // tests can call `dfv` without waiting.
  service.getFieldConditions().subscribe();
  return { service, login };
}

// The ids in a rule are comma-separated lists whose entries are compared whole. Tag 5 isn't in
// '12,125', although that text contains a 5, so the first case shows the field. In the same way,
// instance type 11 doesn't match '1'.
test.each<[what: string, rule: FieldRule, record: RuledRecord, shown: boolean]>([
  ['shows a field that no rule contains', { tagId: '12,125', contacttypeId: '9' }, stay(), true],
  [
    "shows a field if the stay has one of the rule's contact types",
    { tagId: '5', contacttypeId: '2,4' },
    stay({ contactType: [4, 7] }),
    true,
  ],
  [
    'hides a field if the rule has contact types and the stay has none',
    { tagId: '5', contacttypeId: '2,4' },
    stay(),
    false,
  ],
  [
    'hides a field from other types of stay',
    { tagId: '12,5', guestinstancetypeId: '2,3' },
    stay({ guestinstancetypeId: 1 }),
    false,
  ],
  ['hides a field from other instance types', { tagId: '5', instancetypeId: '1' }, stay({ instanceTypeId: 11 }), false],
  [
    "shows a field if the stay has one of the rule's statuses",
    { tagId: '5', statusflagId: '2,3' },
    stay({ statusFlag: 3 }),
    true,
  ],
  ['hides a field if the rule has statuses and the stay has none', { tagId: '5', statusflagId: '2,3' }, stay(), false],
  [
    'hides a field if the stay fails one of several conditions',
    { tagId: '5', statusflagId: '3', instancetypeId: '1' },
    stay({ statusFlag: 3, instanceTypeId: 2 }),
    false,
  ],
  [
    'shows a field for a contact of the right type, whatever the other conditions are',
    { tagId: '5', contacttypeId: '3', statusflagId: '1' },
    contact(3),
    true,
  ],
  ['hides a field from contacts of another type', { tagId: '5', contacttypeId: '3' }, contact(5), false],
  [
    'shows a field for contacts if the rule has no contact types',
    { tagId: '5', instancetypeId: '1' },
    contact(null),
    true,
  ],
])('%s', (_what, rule, record, shown) => {
  expect(withRules([rule]).service.dfv({ tagId: 5 }, record)).toBe(shown);
});

test('the first rule that contains a field decides, and the rules are deleted when the session ends', () => {
  const { service, login } = withRules([
    { tagId: '9', statusflagId: '1' },
    { tagId: '9', standardfieldId: '15,30', statusflagId: '2' },
  ]);
  // Both rules contain tag 9. The second would accept status 2, but the first demands status 1 and
  // decides, so the field is hidden.
  expect(service.dfv({ tagId: 9 }, stay({ statusFlag: 2 }))).toBe(false);
  // Status 1 fails the second rule, the only one with standard fields, so exactly its two fields
  // must be hidden.
  const fields = service.detmineFieldVisibilityForRecord(stay({ statusFlag: 1 }));
  // The result has an entry for every standard field, not just for the two in a rule.
  expect(Object.keys(fields)).toHaveLength(32);
  expect(
    Object.values(fields).flatMap(({ visible, standardfieldName }) => (visible ? [] : [standardfieldName])),
  ).toEqual(['room', 'checkouttime']);
  login.sessionEnded.next();
  // This stay has no status and would fail the first rule, so `true` shows that the rules are
  // gone.
  expect(service.dfv({ tagId: 9 }, stay())).toBe(true);
});

// A missing rule shows the panel, and a contact sees it despite a status condition that a stay
// without a status fails.
test.each<[rule: Partial<PanelRule> | undefined, record: RuledRecord, shown: boolean]>([
  [undefined, stay(), true],
  [{ guestinstancetypeId: '2,3' }, stay({ guestinstancetypeId: 1 }), false],
  [{ guestinstancetypeId: '2,3' }, stay({ guestinstancetypeId: 3 }), true],
  [{ statusflagId: '1' }, stay(), false],
  [{ statusflagId: '1' }, contact(1), true],
])('with the rule %o, the record %o shows the panel: %s', (rule, record, shown) => {
  // Called only for its providers; the panel rule doesn't come from the server stub.
  withRules([]);
  // `rule &&` passes `undefined` on as it is, instead of turning it into a rule that has only a
  // name.
  expect(TestBed.inject(PanelVisibilityService).dpv(rule && { guestpanelsname: 'Journey', ...rule }, record)).toBe(
    shown,
  );
});
