/*
 * Adds and edits answer scales. Both requests pass their levels through storedLevels, which gives
 * ids to new levels, keeps the old ones and refuses an invalid list. It runs before the write, so
 * a refused request leaves the stored scale as it was.
 */
import type { ResponseScale, ScaleLevel } from '../../../src/app/posts/surveys/survey.model.ts';
import { field, type Sent } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import type { Store } from '../../platform/store.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownScales, scales, type StoredScale } from './surveys.service.ts';

/**
 * A level without an id is a new one.
 */
const level = {
  refResponseId: field.id().optional().like(null),
  response: field.number(1).titled('Value'),
  responseDescription: field.text(200).titled('Response'),
  responseMedia: field.text(300).optional(),
  active: field.flag(),
};

const scaleForm = {
  scaleName: field.text(200).titled('Scale Name'),
  lowRating: field.number().titled('Low Rating'),
  alertStaff: field.flag(),
  active: field.flag(),
  scaleList: field.list(level, 100),
};

export const sentScale = ({ id, ...scale }: StoredScale): ResponseScale => ({ ...scale, scaleId: id });

export function addScaleEndpoints(server: Server): void {
  const unlimited = unlimitedUsers(server);
  unlimited.post('/management/addScale', 'manage', scaleForm, ({ store, customer, sent }) =>
    sentScale(
      scales(store).insert({ ...sent, customerId: customer.id, scaleList: storedLevels(store, [], sent.scaleList) }),
    ),
  );

  const edit = { scale: field.record(ownScales).sentAs('scaleId'), ...scaleForm };
  unlimited.post('/management/editScale', 'manage', edit, ({ store, sent: { scale, ...sent } }) => {
    const scaleList = storedLevels(store, scale.scaleList, sent.scaleList);
    scales(store).update(scale.id, { ...sent, scaleList });
    // The stored list begins with the sent levels in the sent order, so the same place finds the
    // same level. A new level reports its new id, a known one 0, and levels that were merely kept
    // get no entry.
    const results = sent.scaleList.map(({ refResponseId }, place) => ({
      insertId: refResponseId ? 0 : scaleList[place]!.refResponseId,
    }));
    return [{ affectedRows: 1 }, ...results];
  });
}

/** The levels of a changed scale. Levels that are missing in the request are kept at the end, because answers refer to them. */
function storedLevels(store: Store, before: ScaleLevel[], sent: Sent<typeof level>[]): ScaleLevel[] {
  const isIn = (levels: { refResponseId: number | null }[], id: number) =>
    levels.some((level) => level.refResponseId === id);
  // New levels have no id and pass. When a scale is added there are no earlier levels, so any id
  // in the request is refused.
  if (sent.some(({ refResponseId }) => refResponseId && !isIn(before, refResponseId))) {
    throw new Refusal(404, 'This scale has no such level');
  }
  // Ids are unique across all scales, not just within this one. If the highest is 14, two new
  // levels get 15 and 16; in an empty store, counting starts at 1.
  let lastId = scales(store)
    .all()
    .flatMap(({ scaleList }) => scaleList)
    .reduce((last, { refResponseId }) => Math.max(last, refResponseId), 0);
  const levels = [
    ...sent.map((level) => ({ ...level, refResponseId: level.refResponseId ?? ++lastId })),
    ...before.filter(({ refResponseId }) => !isIn(sent, refResponseId)),
  ];
  // Kept levels take part too: a new level can't take the value of one that the request leaves
  // out. The check on ids catches a known level that is sent twice.
  const repeats = (name: keyof ScaleLevel) => new Set(levels.map((level) => level[name])).size < levels.length;
  if (repeats('response') || repeats('refResponseId')) throw new Refusal(400, 'More than one matching response');
  // Kept levels count here as well, with the active flag they already had.
  if (levels.filter(({ active }) => active).length < 2) throw new Refusal(400, 'A scale needs at least two levels');
  return levels;
}
