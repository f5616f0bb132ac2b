/*
 * Turns the rows of a workbook into buildings, rooms and guest stays. For a row, the `add` of its
 * sheet first looks for a record that is there already, by its present data and by what earlier
 * imports have remembered, and adds one only if it finds none. Either way it remembers which
 * record the row stands for, so that the row still leads there after staff have renamed or changed
 * the record. Buildings must come before rooms and rooms before guests, because later sheets look
 * up the records of earlier ones. Existing records aren't overwritten: for a stay, the values that
 * differ are put into the remark.
 */
import { type ImportRow, plainName } from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { type LabelValue, ModuleId } from '../../../src/app/labels/label.model.ts';
import { StayStatus } from '../../../src/app/records/stay-status.model.ts';
import { todayOf } from '../../platform/days.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { addBuilding, writeBuildingChanges } from '../buildings/buildings.service.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { countries } from '../core/countries.service.ts';
import { addSchedule, createHouseRule, lacksSchedule } from '../invoices/room-billing/room-schedules.service.ts';
import { addBuildingLabel, buildingLabel, buildings } from '../labels/labels.service.ts';
import { takenRoom } from '../record-manager/editing/availability.service.ts';
import { besideStored, importStay } from '../record-manager/editing/create.service.ts';
import { type Stay, stays, stayStatuses } from '../records/records.service.ts';
import {
  buildingOf,
  findBuilding,
  isActiveRoom,
  noRoom,
  ownRooms,
  ownRoomTypes,
  realRoom,
  type Room,
} from '../rooms/rooms.service.ts';
import { addRoom, roomForm } from '../rooms/saving.service.ts';
import { Cells } from './cells.ts';
import {
  contactOfRow,
  type GuestRow,
  isKnownRow,
  isNamedWithin,
  placesNamed,
  rememberPlace,
  rememberStay,
  stayOfRow,
} from './imported.ts';

/**
 * `labels` and `workbook` are functions so that their work can wait until it is needed. For
 * example, `workbook` is called only if no stay fits a guest row outright but some stays resemble
 * it.
 */
export interface Sheet {
  name: string;
  moduleId: number;
  /** The standard columns. Columns for the customer's labels follow. */
  columns: string[];
  /**
   * Adds the record for a row, or throws an error. An existing record isn't added again, so a workbook can be imported twice.
   */
  add(server: Server, call: Call, cells: Cells, labels: () => LabelValue[], workbook: () => GuestRow[]): Outcome;
}

/**
 * What became of a row. Without `isThere`, its record has been added; an empty object means added
 * with nothing to remark.
 */
interface Outcome {
  isThere?: boolean;
  remark?: string;
}

const texts = (cells: Cells, columns: Record<string, string>) =>
  Object.fromEntries(Object.entries(columns).map(([name, head]) => [name, cells.text(head)]));

const buildingIn = (call: Call, cells: Cells, head: string) =>
  cells.choice(
    head,
    () => buildings(call.store, call.customer.id),
    ({ valuename, identifier }) => [valuename, identifier ?? ''],
    {
      // Tells whether earlier rows used this name for the building, whatever its parent, so a
      // building can be recognised by the name it had before staff renamed it.
      had: (name, { id }) => placesNamed(call, 'buildingId', name).includes(id),
      ifNone: 'enter it in the sheet "Building"',
      ifMany: 'write its identifier here, or rename it under Buildings',
    },
  );

/**
 * The hint uses the customer's own word for a room: with "Suite", it reads "enter it under Suites,
 * Manage Suite Types".
 */
function roomTypeIn(call: Call, cells: Cells) {
  const word = call.customer.words['roomAlt'] ?? 'Room';
  return cells.choice(
    'Room Type',
    () => ownRoomTypes.list(call),
    ({ roomTypeName }) => roomTypeName,
    { ifNone: `enter it under ${word}s, Manage ${word} Types` },
  )?.id;
}

/** The rooms with this number: first those in the same spelling, then those in upper and in lower case. */
const roomsWithNumber = (call: Call, number: string): (readonly Room[])[] =>
  [number, number.toUpperCase(), number.toLowerCase()].map((spelling) => ownRooms.by(call, 'LocationNumber', spelling));

/**
 * Finds a room by its number and building. A row without a building means a room without one. Only if there is none, it can
 * also mean a room in any building for which `mayBe` is true. "l103" finds room L103, unless there is a room "l103".
 */
function roomNumbered(call: Call, cells: Cells, number: string, mayBe = (_room: Room) => true): Room | undefined {
  const house = buildingIn(call, cells, 'Building');
  const numbered = roomsWithNumber(call, number);
  // Rooms that earlier rows called by this number, even if they are numbered otherwise now. A room
  // may be remembered under several buildings, so the Set keeps it from counting twice.
  const known = (within?: string) =>
    [...new Set(placesNamed(call, 'roomId', number, within))].flatMap((id) => ownRooms.find(call, id) ?? []);
  const isHere = (room: Room) => buildingOf(call.store, room) === (house?.id ?? null);
  // For a row without a building, `known` gets '' and not undefined, because undefined would
  // search all buildings and skip the preference for rooms without one.
  const here = [...numbered.map((all) => all.filter(isHere)), known(cells.text('Building') ?? '')];
  // A row that names a building never falls back on other buildings, so a room missing there
  // counts as missing.
  const elsewhere = house ? [] : [...numbered, known()].map((all) => all.filter(mayBe));
  // The first list with a room in it decides, and only rooms within that list compete. For "103",
  // the three spellings are the same and so are their lists, yet one room isn't taken for three.
  const [room, ...others] = [...here, ...elsewhere].find(({ length }) => length) ?? [];
  if (others.length) throw new Refusal(400, `More than one room has the number ${number}: name its building`);
  return room;
}

/**
 * The present name is added only if it differs by more than case or accents: "l103" for room L103
 * gives no addition, but a renamed building is shown with its new name.
 */
const isThere = (what: string, name: string, present: string): Outcome => ({
  isThere: true,
  remark: `This ${what} is there already${plainName(name) === plainName(present) ? '' : `, as ${present}`}`,
});

const line = (title: string) => field.text(200).optional().titled(title);
const address = { streetAddress1: 'Street Address', city: 'City', state: 'State', postal: 'Zip Code' };

const building: Sheet = {
  name: 'Building',
  moduleId: ModuleId.building,
  columns: ['Building Name', 'Parent Building', 'Identifier', ...Object.values(address), 'Country'],
  // A building is the same if it has the same name under the same parent, so two parents may each
  // have a "North". If it is there already, the row's address, country, identifier and labels are
  // neither read nor compared.
  add(_server, call, cells, labels) {
    const { store, customer } = call;
    const valuename = read(call, field.text(200), cells.text('Building Name'), 'Building Name');
    const parenttagvalueId = buildingIn(call, cells, 'Parent Building')?.id ?? null;
    const all = buildings(store, customer.id);
    // A missing parent and a null one both mean a building at the top, so both become null before
    // the comparison.
    const siblings = all.filter((value) => (value.parenttagvalueId ?? null) === parenttagvalueId);
    const within = cells.text('Parent Building') ?? '';
    const made = placesNamed(call, 'buildingId', valuename, within);
    // The present name goes before the remembered one. If staff rename "North" to "South" and then
    // make a new "North", the row means the new one. The second search covers all buildings, so
    // one that was moved to another parent is found too.
    const there =
      siblings.find((sibling) => plainName(sibling.valuename) === plainName(valuename)) ??
      all.find(({ id }) => made.includes(id));
    const remember = ({ id }: { id: number }) => rememberPlace(call, 'buildingId', id, valuename, within);
    if (there) {
      // Also needed for buildings that staff have entered: once remembered, they are found by this
      // name even if they are renamed before the next import.
      remember(there);
      return isThere('building', valuename, there.valuename);
    }
    const text = (head: string) => read(call, line(head), cells.text(head), head);
    if (!buildingLabel(store, customer.id)) addBuildingLabel(store, customer.id);
    const added = addBuilding(store, customer.id, {
      valuename,
      parenttagvalueId,
      additionalInfo: labels(),
      identifier: text('Identifier'),
      address: {
        ...Object.fromEntries(Object.entries(address).map(([name, head]) => [name, text(head)])),
        countryId:
          cells.choice(
            'Country',
            () => countries,
            ({ countryName }) => countryName,
          )?.countryId ?? null,
      },
    });
    writeBuildingChanges(call, null, added);
    remember(added);
    return {};
  },
};

const roomTexts = { LocationNumber: 'Room Number', LocationDescription: 'Description', identifier: 'Identifier' };

const room: Sheet = {
  name: 'Room',
  moduleId: ModuleId.room,
  columns: [...Object.values(roomTexts), 'Room Type', 'Building'],
  add(_server, call, cells, labels) {
    const given = read(call, roomForm, {
      ...texts(cells, roomTexts),
      roomTypeId: roomTypeIn(call, cells),
      TabletStatus: 1,
    });
    const house = buildingIn(call, cells, 'Building');
    // A room holds its building as a label value, so the building is passed on together with the
    // customer's labels.
    const held = house ? [{ tagId: house.tagId, valuelist: house.id }] : [];
    // A row without a building may mean a room in a building, unless an imported row has named
    // that room with its building. If one row has "103" in "North" and the next has "103" alone,
    // the second stands for another room and is added.
    const there = roomNumbered(call, cells, given.LocationNumber, ({ id }) => !isNamedWithin(call, id));
    const { id } = there ?? addRoom(call, { ...given, labels: [...labels(), ...held] });
    // An empty building is remembered as '', because in this sheet it means that the room has
    // none. A guest row stores null instead, as it merely doesn't say.
    rememberPlace(call, 'roomId', id, given.LocationNumber, cells.text('Building') ?? '');
    return there
      ? isThere('room', given.LocationNumber, there.LocationNumber)
      : { remark: house && twinOf(call, given.LocationNumber) };
  },
};

/** A remark if staff have entered the new room before, but without its building. Otherwise, two guests could book it for the same night. */
function twinOf(call: Call, number: string): string | undefined {
  const { store } = call;
  // Rooms that are switched off are passed over, so the remark doesn't come back for a room that
  // staff have dealt with as it asks.
  const twin = roomsWithNumber(call, number)
    .flat()
    .find((other) => buildingOf(store, other) === null && isActiveRoom(store, other));
  return (
    twin &&
    `Another room ${twin.LocationNumber} has no building. If it is the same, move its guests into this one, and switch off ` +
      '"Active" there'
  );
}

const names = { firstName: 'First Name', lastName: 'Last Name' };
const guestTexts = {
  confirmationNumber: 'Confirmation #',
  email: 'Email',
  MobilePhone: 'Mobile Phone',
  address1_home: 'Address',
  city_home: 'City',
  state_home: 'State',
  postal_home: 'Zip Code',
  country_home: 'Country',
  rateCode: 'Rate Code',
};

const guest: Sheet = {
  name: 'Guest',
  moduleId: ModuleId.stay,
  columns: [
    ...Object.values(names),
    ...['Arrival', 'Departure', 'Room Number', 'Building', 'Room Type', 'Status'],
    ...Object.values(guestTexts),
    ...['Date of Birth', 'Company'],
  ],
  add(server, call, cells, labels, workbook) {
    const { store } = call;
    const said = guestNamed(cells);
    // An unchanged row ends here, before its room, room type, company or labels are looked up, so
    // later changes to those can't make it fail. A row that differed from its stay goes on,
    // because the differing cells weren't remembered with their new values.
    if (isKnownRow(call, said.name, said.cells)) return stayIsThere();

    const row = guestRow(call, cells);
    // Null says that the row names no building. With '', it would claim that the room belongs to
    // none.
    if (row.roomId)
      rememberPlace(call, 'roomId', row.roomId, cells.text('Room Number')!, cells.text('Building') ?? null);
    // The values in the form that `importStay` and `differences` take. A label's value comes under
    // a key that depends on its kind, and is moved to `tagvalue`: `{ tagId: 5, valuelist: 12 }`
    // becomes `{ tagId: 5, tagvalue: 12 }`.
    const sent = {
      ...texts(cells, { ...names, ...guestTexts }),
      SessionStartDate: row.arrival,
      SessionEndDate: row.departure,
      dateOfBirth: cells.birthday('Date of Birth'),
      customerTabletid: row.roomId,
      roomType: row.roomTypeId,
      statusflag: row.statusFlag,
      companyId: cells.choice(
        'Company',
        () => ownCompanies.list(call),
        ({ companyname }) => companyname,
        { ifNone: 'enter it under Company' },
      )?.id,
      labels: labels().map(({ tagId, ...held }) => ({ tagId, tagvalue: Object.values(held)[0] })),
    };
    const { there, doubt } = stayOfRow(call, row, workbook);
    // The stay itself is left as it is. Cells that differ from it aren't remembered as agreed, so
    // importing the same workbook again reports them again.
    if (there) {
      const differing = differences(call, sent, stays(store).get(there.stayId)!, row, there.cells);
      rememberStay(
        call,
        there,
        row,
        differing.map(({ cell }) => cell),
      );
      return stayIsThere(differing);
    }

    const contact = contactOfRow(call, row);
    const stay = importStay(server, call, sent, contact);
    // The id 0 stands for a row that isn't remembered yet, and makes `rememberStay` insert a
    // record instead of updating one.
    rememberStay(call, { id: 0, stayId: stay.id, contactId: stay.contactId, cells: {} }, row);
    // For a contact that was there before, the new stay is compared with the row, to tell staff
    // which values of the row weren't taken over.
    const kept = contact && differences(call, sent, stay, row);
    const remarks = [
      takenRoom(call, undefined, stay),
      doubt,
      kept?.length ? `The contact stays as it is, ${inOneLine(kept)}` : undefined,
      lacksSchedule(store, stay)
        ? `Not billed by itself yet: ${createHouseRule}, unless you have it already, or for this guest alone, ${addSchedule}`
        : undefined,
    ];
    return { remark: remarks.filter(Boolean).join('. ') || undefined };
  },
};

/** The guest's name and all cells of the row, in lower case and without accents. */
function guestNamed(cells: Cells): Pick<GuestRow, 'name' | 'cells'> {
  const plain = cells.plain('Arrival', 'Departure');
  return { name: plainName(`${plain['first name'] ?? ''} ${plain['last name'] ?? ''}`), cells: plain };
}

function guestRow(call: Call, cells: Cells): GuestRow {
  const [arrival = '', departure = ''] = [cells.day('Arrival'), cells.day('Departure')];
  const room = roomOfGuest(call, cells);
  const status = cells.choice(
    'Status',
    () => stayStatuses,
    ({ statusFlagDesc }) => statusFlagDesc,
  );
  // A guest who leaves today isn't over yet. The check for an empty departure is needed because ''
  // sorts before any day and would make the stay checked out.
  const isOver = Boolean(departure) && departure < todayOf(call.store, call.customer.id);
  // The row's own room type and status go first. Without them, the type comes from the room, and
  // the status from the departure: checked out if it is past, otherwise reserved.
  return {
    ...guestNamed(cells),
    arrival,
    departure,
    email: cells.text('Email') ?? '',
    confirmationNumber: cells.text('Confirmation #') ?? '',
    roomId: room?.id ?? null,
    roomTypeId: roomTypeIn(call, cells) ?? room?.roomTypeId ?? null,
    statusFlag: status?.statusflag ?? (isOver ? StayStatus.checkedOut : StayStatus.reserved),
  };
}

/** Reads the rows as guests. Rows with errors are left out. */
export const guestRows = (call: Call, rows: ImportRow[]): GuestRow[] =>
  rows.flatMap((row) => {
    try {
      return guestRow(call, new Cells(row));
    } catch (failure) {
      // Only a refusal drops the row. Any other failure goes on to the caller, so that a fault in
      // the program can't pass for a bad row.
      if (failure instanceof Refusal) return [];
      throw failure;
    }
  });

interface Difference {
  /**
   * The column's head as it is written in `GuestRow.cells`, for example "room number".
   */
  cell: string;
  words: string;
}

/** The fields whose values differ between a stay and its row. Cells that haven't changed since the last import don't count. */
function differences(
  call: Call,
  sent: object,
  stay: Stay,
  row: GuestRow,
  before: GuestRow['cells'] = {},
): Difference[] {
  const { cells } = row;
  // The building isn't a field of the stay but follows from its room, so both names are worked out
  // here and compared like the other values.
  const houses = [row, stay].map((record) => findBuilding(call.store, realRoom(call.store, record))?.valuename ?? '');
  const values = [...besideStored(call, sent, stay), { title: 'Building', sent: houses[0]!, stored: houses[1]! }];
  const days = values.filter(({ title }) => title === 'Arrival' || title === 'Departure');
  // The year is left out if the row's days and the stay's all share it: 04/04/2025 and 06/06/2025
  // give "04/04 - 06/06". If a period runs over New Year, the days are written in full.
  const isOneYear = new Set(days.flatMap(({ sent, stored }) => [sent.slice(6), stored.slice(6)])).size === 1;
  const period = days.map(({ stored }) => (isOneYear ? stored.slice(0, 5) : stored)).join(' - ');
  return values.flatMap((value) => {
    const { title, sent, stored } = value;
    const cell = plainName(title === 'Room' ? 'Room Number' : title);
    // An empty cell claims nothing, and an unchanged one is no news. If staff move a guest from
    // room 103 to 105, a row that still has 103 gives no remark; once it has 104, the remark is
    // "with Room 105".
    if (!cells[cell] || cells[cell] === before[cell] || plainName(sent) === plainName(stored)) return [];
    // `includes` compares by identity, so `days` must hold the very objects from `values`, not
    // copies.
    if (days.includes(value)) return { cell, words: `as ${period}` };
    const isEmpty = !stored || (title === 'Room' && stored === noRoom);
    return { cell, words: isEmpty ? `without ${title}` : `with ${title} ${stored}` };
  });
}

/**
 * If both arrival and departure differ, each gives the same words with the whole period. The Set
 * keeps them from appearing twice.
 */
const inOneLine = (differing: Difference[]) => [...new Set(differing.map(({ words }) => words))].join(', ');

const stayIsThere = (differing: Difference[] = []): Outcome => ({
  isThere: true,
  remark: `This stay is there already${differing.length ? `, but ${inOneLine(differing)}` : ''}`,
});

function roomOfGuest(call: Call, cells: Cells) {
  const [number, house] = [cells.text('Room Number'), buildingIn(call, cells, 'Building')];
  if (!number) return undefined;
  // No condition is passed, so a guest row without a building can mean a room in any building,
  // even one that the sheet "Room" named with its building. If several fit, the row is refused.
  const room = roomNumbered(call, cells, number);
  // A guest row never adds a room. It is refused, rather than leaving the guest without the room
  // that it asks for.
  if (!room) throw new Refusal(400, `There is no room ${number}${house ? ` in ${house.valuename}` : ''}`);
  return room;
}

/** In the order of import: a row can refer to records of an earlier sheet. */
export const sheets = [building, room, guest];
