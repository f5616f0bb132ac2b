/*
 * Links, merges or labels several stays in one request. The three routes share a pattern:
 * readStays resolves the whole list first, the change is made stay by stay, and one announcement
 * at the end names the chosen stays. Later steps build on what earlier ones stored, so stays are
 * read again from the store where a step writes whole lists or records.
 */
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import { isOn, list, optionalNumber, record, wholeNumber } from '../../../platform/read.ts';
import { Refusal } from '../../../platform/refusal.ts';
import type { RequestCall, Server } from '../../../platform/server.ts';
import type { Store } from '../../../platform/store.ts';
import { labelChanges, writeHistory } from '../../history/history.service.ts';
import { readLabelValue, withLabels } from '../../labels/label-values.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { announceChange } from '../announce.service.ts';
import { linkToMaster } from './groups.ts';
import { mergeStays } from './merge.ts';
import { contactForm, stayForm, type RecordForm } from './record-forms.ts';
import { contacts, findStay, stays, type Contact, type Stay } from '../records.service.ts';

/** What is done to several stays at once. */
export function addBulkActions(server: Server): void {
  const { store } = server;
  const announce = ({ user, customer }: RequestCall, changed: Stay[]) =>
    announceChange(
      server,
      customer.id,
      changed.map(({ id }) => ({ guestId: id })),
      { by: user },
    );

  server.post('/guest/setMasterGuest', 'recordManager', (call) => {
    // Zero counts as no choice, just like a missing number.
    const chosen = optionalNumber(call.body['masterGuestInstanceId'], 'masterGuestInstanceId');
    if (!chosen) throw new Refusal(400, 'Choose the master first');
    const master = findStay(store, call.customer.id, chosen);
    // The master may be among the selected stays; it is left out, as it can't stand under itself.
    const linked = readStays(store, call, 'customerGuestInstanceIds').filter(({ id }) => id !== master.id);
    for (const stay of linked) linkToMaster(store, call, stay, master);
    announce(call, [master, ...linked]);
    return { result: 'Master set' };
  });

  server.post('/management/mergeGuestRecords', 'recordManager', (call) => {
    const target = findStay(store, call.customer.id, wholeNumber(call.body['masterGuestId'], 'masterGuestId'));
    const merged = readStays(store, call, 'guestList').filter(({ id }) => id !== target.id);
    // Each merge writes the target's whole label list, built from the target it is given. With 7
    // and 8 merged into 5, the second merge has to start from the labels that the first one left,
    // hence the fresh reads.
    for (const stay of merged) mergeStays(store, call, stays(store).get(stay.id)!, stays(store).get(target.id)!);
    // The merged stays are gone from the store by now; their ids still come from the list read at
    // the start.
    announce(call, [target, ...merged]);
    return { result: 'Guests merged' };
  });

  server.post('/tagging/addBulkTagsForGuests', 'recordManager', (call) => {
    const chosen = readStays(store, call, 'guests');
    for (const entry of list(call.body['labels'], 'labels')) {
      const { tagId, tagvalue } = record(entry, 'labels');
      // putOn stores the whole record, so a copy read before the first label would wipe that label
      // when the second is put on.
      for (const { id } of chosen) putLabel(store, call, stays(store).get(id)!, wholeNumber(tagId, 'tagId'), tagvalue);
    }
    announce(call, chosen);
    return { result: 'Labels added' };
  });
}

/** Stays named by their ids, or sent whole. */
function readStays(store: Store, { body, customer }: RequestCall, name: string): Stay[] {
  // Both forms may be mixed and repeated: 12, an object with customerguestinstanceId 12, and 15
  // give the stays 12 and 15, in the order of first mention. Without the Set a stay could be
  // merged twice, though the first merge removes it.
  const ids = list(body[name], name).map((entry) =>
    wholeNumber(typeof entry === 'object' ? record(entry, name)['customerguestinstanceId'] : entry, name),
  );
  return [...new Set(ids)].map((id) => findStay(store, customer.id, id));
}

/** Puts a label on a stay, or on its contact where it belongs there. One that is put without a value is a mark. */
function putLabel(store: Store, call: RequestCall, stay: Stay, tagId: number, sent: unknown): void {
  const value = readLabelValue(call, tagId, sent) ?? { tagId, valuebool: 1 };
  // The label's own definition decides where it goes. A contact is read afresh here, since several
  // chosen stays may share it.
  if (isOn(labels(store).get(tagId)!.isguestinstance)) putOn(store, call, stayForm, stay, value);
  else putOn(store, call, contactForm, contacts(store).get(stay.contactId)!, value);
}

function putOn<T extends Contact | Stay>(
  store: Store,
  call: RequestCall,
  form: RecordForm<T>,
  target: T,
  value: LabelValue,
): void {
  // A map with one entry changes this label and hands the others on from the target.
  const after = withLabels(target.labels, new Map([[value.tagId, value]]));
  form.collection(store).update(target.id, { ...target, labels: after });
  writeHistory(store, call, form.subject, target.id, labelChanges(store, target.labels, after));
}
