/*
 * Registers the endpoints for field rules and panel rules. Reading the tested rules is open to
 * 'everyone', while the stored rules, the choices and the changes are for 'admin'. A change first
 * passes a reader, which builds a complete rule from the body and takes the customer id from the
 * call. Updates and deletions also pass ownRule, which refuses the rules of other customers. Apart
 * from the list of choices, which is built once, everything is read from the store on each call.
 */
import {
  type Choice,
  type FieldChoices,
  recordPanels,
  standardFields,
  type VisibilityConditions,
} from '../../../src/app/labels/visibility.model.ts';
import { idList, optionalNumber, wholeNumber } from '../../platform/read.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { RequestCall, Server } from '../../platform/server.ts';
import type { Collection, Store, Stored } from '../../platform/store.ts';
import { contactStatuses, contactTypes, instanceTypes, stayStatuses } from '../records/records.service.ts';
import { customerLabels, findLabel } from './labels.service.ts';
import { guestTypes } from './lists.ts';
import {
  fieldRules,
  panelRules,
  type StoredFieldRule,
  type StoredPanelRule,
  testedFieldRules,
  testedPanelRules,
} from './visibility.service.ts';

/**
 * Built once when the module loads, and shared by both getConditions endpoints. Only the first
 * three guest types are offered, so the order of guestTypes decides which ones an administrator
 * can choose.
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
 * This has to stay a function declaration: the list above calls it while the module loads, and a
 * constant defined here would not be ready yet.
 */
function statusChoice({ statusflag, statusFlagDesc }: { statusflag: number; statusFlagDesc: string }): Choice {
  return { id: statusflag, name: statusFlagDesc };
}

/** Which fields and which panels a record shows: what record pages ask, and what the administration maintains. */
export function addVisibilityEndpoints(server: Server): void {
  const { store } = server;
  // The store calls the key id, but the console expects fieldvisibilityId, so the key is renamed
  // on the way out. Adding a rule replies with the same list.
  const listedFieldRules = ({ customer }: RequestCall) =>
    fieldRules(store)
      .by('customerId', customer.id)
      .map(({ id, ...rule }) => ({ ...rule, fieldvisibilityId: id }));

  server.get('/fieldsvisibility/getFvUiCondition', 'everyone', ({ customer }) => testedFieldRules(store, customer.id));
  server.get('/fieldsvisibility/getFieldsCondition', 'admin', listedFieldRules);
  server.get('/fieldsvisibility/getConditions', 'admin', () => conditions);
  server.get('/fieldsvisibility/getFields', 'admin', (call) => freeFields(store, call));
  server.post('/fieldsvisibility/addFVmapping', 'admin', (call) => {
    fieldRules(store).insert(readFieldRule(store, call));
    // Replies with the whole list, so the console learns the id that the store gave to the new
    // rule.
    return listedFieldRules(call);
  });
  server.post('/fieldsvisibility/updateFVmapping', 'admin', (call) => {
    // The arguments run from left to right: an unknown rule gives a 404 before the new values are
    // read, and nothing is written unless both checks pass.
    fieldRules(store).update(ownRule(fieldRules(store), call, 'fieldvisibilityId'), readFieldRule(store, call));
  });
  // A deletion sends the id as fvid, whereas an update sends it as fieldvisibilityId.
  server.post('/fieldsvisibility/delFvMapping', 'admin', (call) =>
    fieldRules(store).remove(ownRule(fieldRules(store), call, 'fvid')),
  );

  server.get('/guestvisibility/getGvUICondition', 'everyone', ({ customer }) => testedPanelRules(store, customer.id));
  server.get('/guestVisibility/getGuestVisibiity', 'admin', ({ customer }) =>
    panelRules(store)
      .by('customerId', customer.id)
      .map(({ id, ...rule }) => ({ ...rule, guestVisibilityId: id })),
  );
  server.get('/guestVisibility/getConditions', 'admin', () => conditions);
  server.post('/guestVisibility/addGuestVisibility', 'admin', (call) => {
    panelRules(store).insert(readPanelRule(call));
  });
  server.post('/guestVisibility/updateGuestVisibility', 'admin', (call) => {
    panelRules(store).update(ownRule(panelRules(store), call, 'guestVisibilityId'), readPanelRule(call));
  });
  server.post('/guestVisibility/delGuestVisibilityMapping', 'admin', (call) =>
    panelRules(store).remove(ownRule(panelRules(store), call, 'gvid')),
  );
}

/** Only the first rule that names a field counts, so a field is offered to one rule alone. */
function freeFields(store: Store, { customer, query }: RequestCall): FieldChoices {
  // The rule being edited must not block its own fields. If rule 4 holds label 7, a request with
  // fvId 4 still offers label 7, but a request for any other rule doesn't.
  const edited = optionalNumber(query['fvId'], 'fvId');
  const others = fieldRules(store)
    .by('customerId', customer.id)
    .filter(({ id }) => id !== edited);
  return {
    addtionalFields: customerLabels(store, customer.id)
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

/**
 * Returns the id only if the rule belongs to the customer of the call. A missing rule and another
 * customer's rule get the same 404, so the reply doesn't reveal which ids exist.
 */
function ownRule<T extends Stored & { customerId: number }>(
  rules: Collection<T>,
  { body, customer }: RequestCall,
  name: string,
): number {
  const rule = rules.get(wholeNumber(body[name], name));
  if (rule?.customerId !== customer.id) throw new Refusal(404, 'There is no such rule');
  return rule.id;
}

const idsOf = ({ body }: RequestCall, name: string) => idList(body[name], name);

function readFieldRule(store: Store, call: RequestCall): Omit<StoredFieldRule, 'id'> {
  const recordType = wholeNumber(call.body['recordType'], 'recordType');
  // Type 2 stands for contacts; testedFieldRules leaves out the statuses of such rules.
  if (recordType !== 1 && recordType !== 2) throw new Refusal(400, 'A rule is for stays or for contacts');
  const tagId = idsOf(call, 'tagId');
  // Labels are looked up for this customer, so another customer's label counts as missing. An
  // empty list passes, which allows a rule with standard fields alone.
  if (tagId.some((id) => !findLabel(store, call.customer.id, id)))
    throw new Refusal(400, 'One of the chosen fields does not exist');
  return {
    customerId: call.customer.id,
    recordType,
    tagId,
    standardfieldId: idsOf(call, 'standardfieldId'),
    contacttypeId: idsOf(call, 'contacttypeId'),
    guestinstancetypeId: idsOf(call, 'guestinstancetypeId'),
    instancetypeId: idsOf(call, 'instancetypeId'),
    statusflagId: idsOf(call, 'statusflagId'),
  };
}

function readPanelRule(call: RequestCall): Omit<StoredPanelRule, 'id'> {
  const guestpanelsId = idsOf(call, 'guestpanelsId');
  // Panel ids are positions in recordPanels, counted from 1: id 1 reads index 0, and id 0 reads
  // index -1, finds nothing and is refused. testedPanelRules relies on this check when it looks up
  // the names. The empty list needs its own test, because some() is false for it.
  if (!guestpanelsId.length || guestpanelsId.some((id) => !recordPanels[id - 1]))
    throw new Refusal(400, 'Choose at least one panel');
  return {
    customerId: call.customer.id,
    guestpanelsId,
    guestinstancetypeId: idsOf(call, 'guestinstancetypeId'),
    instancetypeId: idsOf(call, 'instancetypeId'),
    gueststatusId: idsOf(call, 'gueststatusId'),
  };
}
