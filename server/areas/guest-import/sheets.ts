import { plainName } from '../../../src/app/administration/guest-import/guest-import.model.ts';
import { type LabelValue, ModuleId } from '../../../src/app/labels/label.model.ts';
import type { Call } from '../../platform/endpoint.ts';
import { field, read } from '../../platform/fields.ts';
import { Refusal } from '../../platform/refusal.ts';
import type { Server } from '../../platform/server.ts';
import { addBuilding, writeBuildingChanges } from '../buildings/buildings.service.ts';
import { ownCompanies } from '../companies/companies.service.ts';
import { countries } from '../core/countries.service.ts';
import { buildings } from '../labels/labels.service.ts';
import { takenRoom } from '../records/editing/availability.service.ts';
import { addStay } from '../records/editing/create.service.ts';
import { contactOf, personName, type Stay, stays, stayStatuses } from '../records/records.service.ts';
import { buildingOf, noRoom, ownRooms, ownRoomTypes } from '../rooms/rooms.service.ts';
import { addRoom, roomForm } from '../rooms/saving.service.ts';
import type { Cells } from './cells.ts';

export interface Sheet {
  name: string;
  moduleId: number;
  /** The customer's own fields follow these. */
  columns: string[];
  /**
   * Makes the row's record, or refuses. What is there already is refused, so a workbook may be sent twice.
   * It may give a remark on what it made.
   */
  add(server: Server, call: Call, cells: Cells, labels: LabelValue[]): string | undefined | void;
}

const texts = (cells: Cells, columns: Record<string, string>) =>
  Object.fromEntries(Object.entries(columns).map(([name, head]) => [name, cells.text(head)]));

const buildingIn = ({ store, customer }: Call, cells: Cells, head: string) =>
  cells.choice(
    head,
    () => buildings(store, customer.id),
    ({ valuename, identifier }) => [valuename, identifier ?? ''],
  );

const roomTypeIn = (call: Call, cells: Cells) =>
  cells.choice(
    'Room Type',
    () => ownRoomTypes.list(call),
    ({ roomTypeName }) => roomTypeName,
  )?.id;

/** "l103" is room L103, unless a room is numbered just so. */
function roomsNumbered(call: Call, number: string) {
  const spellings = [number, number.toUpperCase(), number.toLowerCase()];
  return spellings.map((one) => ownRooms.by(call, 'LocationNumber', one)).find(({ length }) => length) ?? [];
}

const line = (title: string) => field.text(200).optional().titled(title);
const address = { streetAddress1: 'Street Address', city: 'City', state: 'State', postal: 'Zip Code' };

const building: Sheet = {
  name: 'Building',
  moduleId: ModuleId.building,
  columns: ['Building Name', 'Parent Building', 'Identifier', ...Object.values(address), 'Country'],
  add(_server, call, cells, additionalInfo) {
    const { store, customer } = call;
    const valuename = read(call, field.text(200), cells.text('Building Name'), 'Building Name');
    const parenttagvalueId = buildingIn(call, cells, 'Parent Building')?.id ?? null;
    const siblings = buildings(store, customer.id).filter((one) => (one.parenttagvalueId ?? null) === parenttagvalueId);
    if (siblings.some((one) => plainName(one.valuename) === plainName(valuename)))
      throw new Refusal(409, 'This building is there already');
    const text = (head: string) => read(call, line(head), cells.text(head), head);
    const added = addBuilding(store, customer.id, {
      valuename,
      parenttagvalueId,
      additionalInfo,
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
    const namesakes = roomsNumbered(call, given.LocationNumber);
    if (namesakes.some((one) => !house || buildingOf(call.store, one) === house.id))
      throw new Refusal(409, 'This room is there already');
    addRoom(call, { ...given, labels: house ? [...labels, { tagId: house.tagId, valuelist: house.id }] : labels });
  },
};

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
  add(server, call, cells, labels) {
    const { store } = call;
    const taken = roomOfGuest(call, cells);
    const stay = addStay(server, call, {
      ...texts(cells, { ...names, ...guestTexts }),
      SessionStartDate: cells.day('Arrival'),
      SessionEndDate: cells.day('Departure'),
      dateOfBirth: cells.birthday('Date of Birth'),
      customerTabletid: taken?.id,
      roomType: roomTypeIn(call, cells) ?? taken?.roomTypeId,
      statusflag: cells.choice(
        'Status',
        () => stayStatuses,
        ({ statusFlagDesc }) => statusFlagDesc,
      )?.statusflag,
      companyId: cells.choice(
        'Company',
        () => ownCompanies.list(call),
        ({ companyname }) => companyname,
      )?.id,
      labels: labels.map(({ tagId, ...held }) => ({ tagId, tagvalue: Object.values(held)[0] })),
    });
    const nameOn = (one: typeof stay) => plainName(personName(contactOf(store, one)));
    const sameBooking = stay.confirmationNumber
      ? stays(store).by('confirmationNumber', stay.confirmationNumber)
      : stays(store)
          .by('arrival', stay.arrival)
          .filter(({ departure }) => departure === stay.departure);
    const alike = sameBooking.filter(
      (one) => one.id !== stay.id && one.customerId === stay.customerId && nameOn(one) === nameOn(stay),
    );
    if (alike.some((one) => !isOtherRoom(call, one, stay))) throw new Refusal(409, 'This stay is there already');
    const clash = takenRoom(call, undefined, stay);
    // Or the guest has moved since the workbook was sent before.
    const second = alike.length ? 'This guest has another stay with this booking, in another room' : undefined;
    return [clash, second].filter(Boolean).join('. ') || undefined;
  },
};

/** Who books two rooms has two stays. Without a room, its type tells them apart. */
function isOtherRoom(call: Call, one: Stay, other: Stay): boolean {
  const rooms = [one, other].map(({ roomId }) => {
    const room = ownRooms.find(call, roomId);
    return room?.LocationNumber === noRoom ? undefined : room?.id;
  });
  const [its, others] = rooms.some(Boolean) ? rooms : [one.roomTypeId, other.roomTypeId];
  return Boolean(its && others) && its !== others;
}

function roomOfGuest(call: Call, cells: Cells) {
  const [number, house] = [cells.text('Room Number'), buildingIn(call, cells, 'Building')];
  if (!number) return undefined;
  const fitting = roomsNumbered(call, number).filter((one) => !house || buildingOf(call.store, one) === house.id);
  if (fitting.length > 1) throw new Refusal(400, `More than one room has the number ${number}: name its building`);
  if (!fitting.length) throw new Refusal(400, `There is no room ${number}${house ? ` in ${house.valuename}` : ''}`);
  return fitting[0];
}

/** In the order of the template: a row may name what an earlier sheet has made. */
export const sheets = [building, room, guest];
