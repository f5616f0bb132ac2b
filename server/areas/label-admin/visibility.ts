/*
 * Registers the endpoints for field rules and panel rules, each behind the role that its route
 * names. Both halves work alike: a form description checks the request and resolves the rule that
 * it names, and the handler then writes to the rule collection in the store. The choices for the
 * dialogs are built once when the module loads, and both halves share them. Field rules take two
 * extra steps: they are trimmed by record type before they are stored, and the administration can
 * ask which fields are still free.
 */
import {
  type Choice,
  type FieldChoices,
  recordPanels,
  standardFields,
  type VisibilityConditions,
} from '../../../src/app/labels/visibility/visibility.model.ts';
import { field, type Sent } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import { customerLabels, ownLabels } from '../labels/labels.service.ts';
import {
  fieldRules,
  ownFieldRules,
  ownPanelRules,
  panelRules,
  testedFieldRules,
  testedPanelRules,
} from '../labels/visibility.service.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { contactStatuses, contactTypes, instanceTypes, stayStatuses } from '../records/records.service.ts';
import { guestTypes } from './lists.ts';

/**
 * The keys, including `instacneTypeVal`, are set by `VisibilityConditions`, which comes from the
 * console's source, so a key can't be renamed here alone. Of the guest types, the first three
 * entries are offered, so the order of that list matters.
 */
const conditions: VisibilityConditions = {
  contactTypeVal: contactTypes.map(({ contacttypeId, contacttypename }) => ({
    id: contacttypeId,
    name: contacttypename,
  })),
  hierarchyTypeVal: guestTypes.slice(0, 3).map(({ guestinstancetypeId, guestinstancetypeName }) => ({
    id: guestinstancetypeId,
    name: guestinstancetypeName,
  })),
  instacneTypeVal: instanceTypes.map(({ refInstanceTypeId, instanceTypeName }) => ({
    id: refInstanceTypeId,
    name: instanceTypeName,
  })),
  status: stayStatuses.map(statusChoice),
  contactStatus: contactStatuses.map(statusChoice),
};

/**
 * Serves the lists for stays and for contacts, as both use the same two members. It is a function
 * declaration, so `conditions` can call it further up while the module loads.
 */
function statusChoice({ statusflag, statusFlagDesc }: { statusflag: number; statusFlagDesc: string }): Choice {
  return { id: statusflag, name: statusFlagDesc };
}

const ids = field.list(field.id());

/**
 * Used for adding and for editing. `tagId` is tied to the customer's own labels through
 * `ownLabels`, while the other lists hold plain ids.
 */
const fieldRuleForm = {
  /** 1 stays, 2 contacts. */
  recordType: field.oneOf([1, 2]),
  tagId: field.list(field.idOf(ownLabels)),
  standardfieldId: ids,
  contacttypeId: ids,
  guestinstancetypeId: ids,
  instancetypeId: ids,
  statusflagId: ids,
};

/**
 * Panels are numbered from 1 up to the length of `recordPanels`, so a new entry there widens the
 * accepted range without a change here. The check returns the length itself: 0 counts as false and
 * refuses an empty list.
 */
const panelRuleForm = {
  guestpanelsId: field
    .list(field.wholeNumber(1, recordPanels.length))
    .must('at least one panel', ({ length }) => length),
  guestinstancetypeId: ids,
  instancetypeId: ids,
  gueststatusId: ids,
};

/** The rules that decide which fields and panels a record page shows, for the page itself and for the administration. */
export function addVisibilityEndpoints(server: Server): void {
  addFieldRules(server);
  addPanelRules(server);
}

function addFieldRules(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const stored = fieldRules(server.store);
  const rule = field.record(ownFieldRules);
  // Sends `id` as `fieldvisibilityId`, the name under which an edit sends it back. It serves as a
  // handler and also gives the answer after a rule is added.
  const listed = (asker: Asker) =>
    ownFieldRules.list(asker).map(({ id, ...rule }) => ({ ...rule, fieldvisibilityId: id }));

  server.get('/fieldsvisibility/getFvUiCondition', 'everyone', testedFieldRules);
  server.get('/fieldsvisibility/getFieldsCondition', 'admin', listed);
  server.get('/fieldsvisibility/getConditions', 'admin', () => conditions);
  // While a rule is being edited, its id comes as `fvId`, so that its own fields remain among the
  // choices.
  server.get('/fieldsvisibility/getFields', 'admin', { fvId: field.id().optional() }, (call) =>
    freeFields(call, call.sent.fvId),
  );
  unlimited.post('/fieldsvisibility/addFVmapping', 'admin', fieldRuleForm, (call) => {
    // `customerId` comes from the call and stands after the spread, so that no sent member can
    // replace it.
    stored.insert({ ...ofItsType(call.sent), customerId: call.customer.id });
    return listed(call);
  });
  // `rule` turns the sent `fieldvisibilityId` into the stored rule. The handler splits it off, so
  // that only the members of the form are written.
  const edit = { rule: rule.sentAs('fieldvisibilityId'), ...fieldRuleForm };
  unlimited.post('/fieldsvisibility/updateFVmapping', 'admin', edit, ({ sent: { rule, ...form } }) => {
    stored.update(rule.id, ofItsType(form));
  });
  unlimited.post('/fieldsvisibility/delFvMapping', 'admin', { fvid: rule }, ({ sent }) => stored.remove(sent.fvid.id));
}

/**
 * Removes choices that belong to the other record type. The dialog keeps them but doesn't show them, so they must have no
 * effect.
 */
function ofItsType(rule: Sent<typeof fieldRuleForm>): Sent<typeof fieldRuleForm> {
  // For example, a contact rule sent with `guestinstancetypeId: [3]` is stored with an empty list
  // there. The copy leaves the sent object unchanged.
  return rule.recordType === 2 ? { ...rule, guestinstancetypeId: [], instancetypeId: [] } : rule;
}

/**
 * Mirrors the field rules under other member names: a rule goes out with `guestVisibilityId`,
 * comes back under that name for an edit, and is named by `gvid` for a deletion. The form is
 * stored as sent, and adding a rule returns no list.
 */
function addPanelRules(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const stored = panelRules(server.store);
  const rule = field.record(ownPanelRules);

  server.get('/guestvisibility/getGvUICondition', 'everyone', testedPanelRules);
  server.get('/guestVisibility/getGuestVisibiity', 'admin', (call) =>
    ownPanelRules.list(call).map(({ id, ...rule }) => ({ ...rule, guestVisibilityId: id })),
  );
  server.get('/guestVisibility/getConditions', 'admin', () => conditions);
  unlimited.post('/guestVisibility/addGuestVisibility', 'admin', panelRuleForm, ({ sent, customer }) => {
    stored.insert({ ...sent, customerId: customer.id });
  });
  const edit = { rule: rule.sentAs('guestVisibilityId'), ...panelRuleForm };
  unlimited.post('/guestVisibility/updateGuestVisibility', 'admin', edit, ({ sent: { rule, ...form } }) => {
    stored.update(rule.id, form);
  });
  unlimited.post('/guestVisibility/delGuestVisibilityMapping', 'admin', { gvid: rule }, ({ sent }) =>
    stored.remove(sent.gvid.id),
  );
}

/** The fields that no other rule contains. A field can be in only one rule, because only the first rule for it counts. */
function freeFields(asker: Asker, edited: number | null): FieldChoices {
  // Without an edited rule, `edited` is null, which equals no id, so all rules count as others. If
  // rule 3 contains label 7, the label is free for `edited` 3 but not for null.
  const others = ownFieldRules.list(asker).filter(({ id }) => id !== edited);
  return {
    addtionalFields: customerLabels(asker.store, asker.user.customerId)
      .filter(({ id, moduleId }) => moduleId.includes(1) && !others.some(({ tagId }) => tagId.includes(id)))
      .map(({ id, tagName, isguestinstance, updateGuestDisplay }) => ({
        tagId: id,
        tagName,
        isguestinstance: Number(isguestinstance ?? 0),
        updateGuestDisplay: Number(updateGuestDisplay ?? 0),
      })),
    standardField: standardFields.filter(
      ({ standardFieldId }) => !others.some(({ standardfieldId }) => standardfieldId.includes(standardFieldId)),
    ),
  };
}
