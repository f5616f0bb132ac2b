/*
 * Checks how the rooms service combines two separate replies, one with rooms and one with room
 * types. The fake `getURL` records each path and returns a subject, so a test decides when and in
 * which order the replies arrive. The service and `asked` are new for each test, whereas the
 * subjects and the login are shared by all.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { RoomsService } from './rooms.service';

const rooms = [
  { customerTabletid: 1, LocationNumber: '1', roomTypeId: 5, TabletStatus: 1 },
  { customerTabletid: 2, LocationNumber: '2', roomTypeId: 6, roomTypeName: 'Loft', TabletStatus: 0 },
];
const types = [{ roomTypeId: 5, roomTypeName: 'Suite' }];

describe('rooms service', () => {
  let service: RoomsService;
  let asked: string[];
  const answers = { rooms: new Subject<unknown>(), types: new Subject<unknown>() };
  const login = { user: { customerId: 1 }, sessionEnded: new Subject<void>() };

  beforeEach(() => {
    vi.useFakeTimers();
    asked = [];
    const getURL = (path: string) => {
      asked.push(path);
      return path.includes('fetchAllCustomerRooms2') ? answers.rooms : answers.types;
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: AppServerService, useValue: { getURL } },
        { provide: LoginService, useValue: login },
      ],
    });
    service = TestBed.inject(RoomsService);
  });
  afterEach(() => vi.useRealTimers());

  const load = () => {
    service.get();
    // The service debounces the room request with a timer, so without this step it would still be
    // waiting.
    vi.advanceTimersByTime(1);
  };
  const names = () => service.obj.rooms.map(({ roomTypeName }) => roomTypeName);

  it.each([
    ['rooms', 'types'],
    ['types', 'rooms'],
  ] as const)('names the type of every room when the %s come before the %s', (first, second) => {
    load();
    for (const list of [first, second]) answers[list].next(list === 'rooms' ? rooms : types);
    expect(names()).toEqual(['Suite', 'Loft']);
    // Room 2 is missing here because its status is 0. It still counts in `obj.rooms`, with its own
    // type name, since type 6 isn't in `types`.
    expect(service.activeRooms.value).toEqual([{ ...rooms[0], roomTypeName: 'Suite' }]);
  });

  it('loads the rooms once per session, and keeps them if a later reply is empty', () => {
    load();
    load();
    // One path for the rooms and one for the types; the second `load()` asks for nothing.
    expect(asked).toHaveLength(2);
    answers.rooms.next(rooms);
    answers.rooms.next([]);
    // The empty reply leaves the two stored rooms alone, but `activeRooms` follows the last reply.
    expect([service.obj.rooms.length, service.activeRooms.value.length]).toEqual([2, 0]);

    login.sessionEnded.next();
    expect(service.obj.rooms).toEqual([]);
    load();
    expect(asked).toHaveLength(4);
  });

  it('calls all waiting callbacks when the rooms have been loaded', () => {
    const seen: number[] = [];
    service.get(() => seen.push(service.obj.rooms.length));
    service.callRoomApi(() => seen.push(service.obj.rooms.length));
    vi.advanceTimersByTime(1);
    expect(seen).toEqual([]);
    answers.rooms.next(rooms);
    answers.rooms.next(rooms);
    // The second reply finds no callbacks left, so each has run just once.
    expect(seen).toEqual([2, 2]);
  });
});
