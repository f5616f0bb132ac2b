/*
 * Lets admins exclude rate codes and make them available again. Both lists are drawn from the same
 * records and divided by the `excluded` flag, so a code is in exactly one of them. Each change
 * answers with the list that the code has moved to.
 */
import type { RateCode, RateCodeExclusion } from '../../../src/app/rooms/room.model.ts';
import { field } from '../../platform/fields.ts';
import type { Asker } from '../../platform/owned.ts';
import type { Server } from '../../platform/server.ts';
import { unlimitedUsers } from '../record-views/record-view.service.ts';
import { ownRateCodes, rateCodes } from './rate-codes.service.ts';

/**
 * An empty array makes `flatMap` drop the record. A code without the flag counts as available.
 */
const available = (asker: Asker): RateCode[] =>
  ownRateCodes.list(asker).flatMap(({ id, rateCode, excluded }) => (excluded ? [] : { rateCodeId: id, rateCode }));

/** The excluded rate codes. An exclusion has the id of its rate code, because a code can be excluded only once. */
const excluded = (asker: Asker): RateCodeExclusion[] =>
  ownRateCodes
    .list(asker)
    .flatMap(({ id, rateCode, excluded }) => (excluded ? { rateCodeExclusionId: id, rateCode } : []));

export function addExclusions(server: Server): void {
  const unlimited = unlimitedUsers(server);
  const code = field.idOf(ownRateCodes);

  server.get('/rateCodes/getExclusions', 'admin', (call) => ({ newList: available(call), excluded: excluded(call) }));

  unlimited.post('/rateCodes/addExclusion', 'admin', { rateId: code }, (call) => {
    rateCodes(call.store).update(call.sent.rateId, { excluded: true });
    return excluded(call);
  });

  // The exclusion id is the id of the rate code itself, so nothing is deleted and only the flag
  // changes.
  unlimited.post('/rateCodes/deleteExclusion', 'admin', { exclusionId: code }, (call) => {
    rateCodes(call.store).update(call.sent.exclusionId, { excluded: false });
    return available(call);
  });
}
