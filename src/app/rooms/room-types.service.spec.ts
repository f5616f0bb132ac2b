/*
 * Tests how `RoomTypesService` updates its loaded lists after a change, without loading them
 * again. The server's replies are fixed and arrive synchronously, so a list can be read right
 * after the call that fills it.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of, Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { RoomTypesService } from './room-types.service';

/**
 * Any `getURL` call answers with `loaded` and any `post` with `posted`, whatever the path is.
 */
function serviceWith(loaded: unknown, posted: unknown) {
  const post = vi.fn(() => of(posted));
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { post, getURL: () => of(loaded) } },
      { provide: LoginService, useValue: { user: { customerId: 1 }, sessionEnded: new Subject() } },
    ],
  });
  return { service: TestBed.inject(RoomTypesService), post };
}

it('refuses a duplicate code of the same room type, and leaves other duplicates to the server', async () => {
  // The id '5' is text here, yet must match the number 5. LFT belongs to type 6, so it is not
  // among the loaded rows.
  const codes = [
    { roomTypeCodeId: 1, roomTypeCode: 'STU', roomTypeId: '5' },
    { roomTypeCodeId: 2, roomTypeCode: 'LFT', roomTypeId: 6 },
  ];
  const { service, post } = serviceWith(codes, { insertId: 3 });
  service.getRoomCodes(5);
  await expect(firstValueFrom(service.addRoomCode({ code: 'STU', type: 5 }))).rejects.toContain('already in use');
  expect(await firstValueFrom(service.addRoomCode({ code: 'LFT', type: 5 }))).toBe('Room Code Added');
  // One call in total proves that the refused STU was never sent.
  expect(post).toHaveBeenCalledExactlyOnceWith('/roomType/newRoomCode/', { code: 'LFT', type: 5, customerId: 1 });
  expect(service.lists.roomCodes.rows().map(({ roomTypeCodeId }) => roomTypeCodeId)).toEqual([1, 3]);
});

it('moves an excluded rate code from one list to the other', () => {
  const excluded = [{ rateCodeExclusionId: 8 }];
  const { service } = serviceWith({ newList: [{ rateCodeId: 1 }, { rateCodeId: 2 }], excluded: [] }, excluded);
  service.getRateCodeExclusions();
  service.addRateCodes({ rateId: 1 });
  // Code 1 leaves the first list, and the server's reply becomes the second.
  expect([service.lists.rateCodesNew.rows(), service.lists.rateCodesExcluded.rows()]).toEqual([
    [{ rateCodeId: 2 }],
    excluded,
  ]);
});
