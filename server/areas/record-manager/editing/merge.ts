/*
 * Folds one stay into another. Children, billing, expenses, prices and dependent rows go over
 * first, then the target takes on what it lacks, and the merged row is removed before the history,
 * files and tasks are dealt with. The order matters: the target's type is worked out from the
 * children it has after the move, and the history compares the target before and after its update.
 * The later steps still read the passed `merged` object, whose row is gone by then.
 */
import { messageMarks } from '../../../../src/app/guest-messages/stored-message.model.ts';
import { LabelValueType, type LabelValue } from '../../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../../src/app/records/stay-status.model.ts';
import { moveDependents } from '../../../platform/dependents.ts';
import type { Call } from '../../../platform/endpoint.ts';
import { field } from '../../../platform/fields.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Server } from '../../../platform/server.ts';
import { joinExpenses } from '../../expenses/next-expense.service.ts';
import { leaveSent } from '../../guest-messages/sent-messages.service.ts';
import { changesOf, labelChanges, writeHistory } from '../../history/history.service.ts';
import { joinBilling } from '../../invoices/changed-stays/update-billing.service.ts';
import { addToJourney } from '../../journey/journey.service.ts';
import { labels } from '../../labels/labels.service.ts';
import { leavePrices } from '../../rates/stay-rates.service.ts';
import { linkableContacts, mergedStays, stayInWords, stays, type Stay } from '../../records/records.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { updateTasks, leaveBehind } from '../../tasks/planning/following.service.ts';
import { childrenToMove, settleType } from './groups.ts';

/** Moves everything that belongs to the stay `merged` to `target`, and removes `merged`. Its contact is kept. */
export function mergeStays(server: Server, call: Call, merged: Stay, target: Stay): void {
  const { store } = call;
  // The children of the merged stay move to the target, or to the target's master if the target is a child itself.
  const master = target.masterId && target.masterId !== merged.id ? target.masterId : target.id;
  // The target may itself be a child of the merged stay. If stay 5 with children 7 and 8 is merged
  // into 7, `master` is 7: stay 7 gets null and becomes a master, and 8 is put under 7. Without
  // the null, 7 would point to itself.
  for (const { id } of childrenToMove(call, merged))
    stays(store).update(id, { masterId: id === target.id ? null : master });
  leaveBehind(server, call, merged, target.id);
  const isCancelled = merged.statusFlag === StayStatus.cancelled;
  if (isCancelled) leaveSent(store, merged.id);
  // Each step is handed to the one before it as a callback, so `joinBilling` and `joinExpenses`
  // decide when the prices and dependents move.
  joinBilling(server, call, merged, target, () =>
    joinExpenses(store, merged, target, () => {
      leavePrices(store, merged.id, target.id);
      moveDependents(store, 'stay', merged.id, target.id);
    }),
  );

  const labelled = new Set(target.labels.map(({ tagId }) => tagId));
  const hasChildren = stays(store).by('masterId', target.id).length > 0;
  // The master is read from the store again because the loop above may have cleared it, and
  // `target` was read earlier. The target's own values win: with labels 1 and 2 on the target and
  // 2 and 3 on the merged stay, it keeps its 1 and 2 and gains 3. Message marks of a cancelled
  // stay are not taken over.
  const after = stays(store).update(target.id, {
    guestinstancetypeId: stays(store).get(target.id)!.masterId ? 3 : hasChildren ? 2 : 1,
    labels: [...target.labels, ...merged.labels.filter(({ tagId }) => !labelled.has(tagId))],
    payeeId: target.payeeId ?? merged.payeeId,
    invoiceMessageId: target.invoiceMessageId ?? merged.invoiceMessageId,
    guestAlert: target.guestAlert || merged.guestAlert ? 1 : 0,
    chatAlert: target.chatAlert || merged.chatAlert ? 1 : 0,
    ...Object.fromEntries(messageMarks.map((mark) => [mark, target[mark] || (merged[mark] && !isCancelled) ? 1 : 0])),
  });
  stays(store).remove(merged.id);
  mergedStays(store).insert({ mergedId: merged.id, contactId: merged.contactId, stayId: target.id });
  // Runs after the removal, so that the merged stay no longer counts as a child of its former
  // master.
  if (merged.masterId) settleType(store, merged.masterId);

  const dropped = merged.labels.filter(({ tagId }) => labelled.has(tagId));
  writeMerge(call, merged, target, after, dropped);
  for (const value of dropped) keepFile(server, call, value, after);
  updateTasks(server, call, { ...merged, id: target.id });
}

const mergeFields = {
  from: field.text().titled('Merged'),
  payeeId: field.idOf(linkableContacts).optional().titled('Default Payee'),
};

/**
 * Writes a merge to the history of the target. If both stays have a value, the target keeps its own, and the history also names
 * the dropped one.
 */
function writeMerge(asker: Asker, merged: Stay, target: Stay, after: Stay, dropped: LabelValue[]): void {
  const { store } = asker;
  // The old payee is chosen so that the history shows a dropped one. With 4 on the target and 9 on
  // the merged stay it reads 9 to 4; with none on the target it reads empty to 9; with none on the
  // merged stay it is 4 to 4, no change.
  const fields = changesOf(
    store,
    mergeFields,
    { payeeId: target.payeeId && (merged.payeeId ?? target.payeeId) },
    { from: stayInWords(store, merged), payeeId: after.payeeId },
  );
  const kept = target.labels.filter(({ tagId }) => dropped.some((value) => value.tagId === tagId));
  // The first part lists labels gained from the merged stay, the second the dropped values as old
  // and the target's as new.
  const labels = [...labelChanges(store, target.labels, after.labels), ...labelChanges(store, dropped, kept)];
  writeHistory(asker, 'stay', target, after, [...fields, ...labels]);
}

/** A label field can hold only one file. The file of the merged stay is kept as a note in the journey. */
function keepFile(
  server: Server,
  { store, user }: Asker,
  { tagId, valuestring: file }: LabelValue,
  target: Stay,
): void {
  const label = labels(store).get(tagId);
  const isFile = label?.tagValueTypeId === LabelValueType.document || label?.tagValueTypeId === LabelValueType.image;
  // `target` is the stay after its update, so a file that it already holds under some label gets
  // no second note.
  if (!isFile || !file || target.labels.some(({ valuestring }) => valuestring === file)) return;
  const details = {
    subject: label.tagName,
    message: 'From a merged stay.',
    documentFile: file,
    displayname: fullName(store, user.id),
  };
  addToJourney(server, 'stay', target.id, { customerId: target.customerId, type: 'log', details }, user);
}
