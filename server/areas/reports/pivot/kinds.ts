/*
 * Describes the five kinds of records in pivot reports: who may see them, and the name, type and
 * value of each field. `fields` runs once for an asker and prepares what all records share, such
 * as names and the calendar; the functions that it returns then read one record each. Field names
 * are stored in users' reports, so they must stay as they are.
 */
import type { TaxRate } from '../../../../src/app/invoices/invoice-item.model.ts';
import { round, sum } from '../../../../src/app/shared/money/money.model.ts';
import { statusNames } from '../../../../src/app/tasks/task.model.ts';
import { calendarOf, daysBetween } from '../../../platform/days.ts';
import { users } from '../../../platform/accounts.ts';
import type { Asker } from '../../../platform/owned.ts';
import type { Stored } from '../../../platform/store.ts';
import { ownCompanies } from '../../companies/companies.service.ts';
import {
  billedAt,
  debtorOf,
  invoices,
  itemOf,
  personOf,
  statusName,
  statusOf,
  type StoredShare,
} from '../../invoices/invoices.service.ts';
import { rateTypeName } from '../../core/rate-types.service.ts';
import {
  contactOf,
  contacts,
  instanceTypes,
  personName,
  stayRights,
  stayStatusName,
  type Stay,
} from '../../records/records.service.ts';
import { findBuilding, noRoom, ownRooms, ownRoomTypes, roomTypeOf } from '../../rooms/rooms.service.ts';
import { fullName } from '../../staff/staff.service.ts';
import { type StoredTask, workRights } from '../../tasks/tasks.service.ts';
import { departmentOf, hoursBetween, hoursWorked } from '../catalogue/tasks.ts';
import type { Kind, LevelFields } from './level.ts';

/** Two fields for a date: the day at the property, and the month. */
const dated = <T>(day: string, month: string, of: (record: T) => string | null | undefined): LevelFields<T> => ({
  [day]: ['date', of],
  [month]: ['text', (record) => of(record)?.slice(0, 7)],
});

/**
 * Makes names unique by adding a mark, such as the id. Otherwise, a pivot report would add up different people with the same
 * name.
 */
function namesApart<T extends Stored>(
  all: readonly T[],
  nameOf: (record: T) => string,
  markOf: (record: T) => unknown,
) {
  // Two contacts called "Ana" with the ids 7 and 9 become "Ana (7)" and "Ana (9)", while a name
  // that occurs once stays as it is. An empty name gets no mark, so that it still counts as having
  // no value.
  const alike = Map.groupBy(all, nameOf);
  const names = new Map<number | null | undefined, string>();
  for (const [name, sharing] of alike)
    for (const record of sharing)
      names.set(record.id, name && sharing.length > 1 ? `${name} (${String(markOf(record))})` : name);
  // An id that is missing or belongs to no record here gives `undefined`, which the pivot data
  // shows as an empty value.
  return (id: number | null | undefined) => names.get(id);
}

const contactNames = ({ store, user }: Asker) =>
  namesApart(contacts(store).by('customerId', user.customerId), personName, ({ id }) => id);

/**
 * The username is the mark for colleagues with the same name, as it tells a reader more than an
 * id.
 */
const staffNames = ({ store, user }: Asker) =>
  namesApart(
    users(store).by('customerId', user.customerId),
    ({ id }) => fullName(store, id),
    ({ username }) => username,
  );

function roomFields(asker: Asker): LevelFields<{ roomId: number | null }> {
  const { store } = asker;
  // The placeholder for "no room" is left out, so records that refer to it have neither a building
  // nor a room in the report.
  const rooms = ownRooms.list(asker).filter(({ LocationNumber }) => LocationNumber !== noRoom);
  const buildings = new Map(rooms.map((room) => [room.id, findBuilding(store, room)?.valuename]));
  // Rooms are often numbered anew in each building, so the building's name is the mark: "12
  // (North)" and "12 (South)". A room without a building gets its id instead.
  const numberOf = namesApart(
    rooms,
    ({ LocationNumber }) => LocationNumber,
    ({ id }) => buildings.get(id) ?? id,
  );
  return {
    Building: ['text', ({ roomId }) => buildings.get(roomId ?? 0)],
    Room: ['text', ({ roomId }) => numberOf(roomId)],
  };
}

export const stayKind: Kind<Stay> = {
  name: 'Stays',
  access: stayRights,
  fields(asker) {
    const { store } = asker;
    const nameOf = contactNames(asker);
    // The room type comes from `roomTypeOf`, not straight from the booked type, because a stay can
    // be moved to a room of another type. Missing ids are looked up as 0.
    return {
      Guest: ['text', ({ contactId }) => nameOf(contactId)],
      Company: ['text', (stay) => ownCompanies.nameOf(store, contactOf(store, stay).companyId ?? 0)],
      ...roomFields(asker),
      'Room Type': ['text', (stay) => ownRoomTypes.nameOf(store, roomTypeOf(store, stay) ?? 0)],
      'Stay Status': ['text', (stay) => stayStatusName(stay.statusFlag)],
      'Stay Type': [
        'text',
        (stay) =>
          instanceTypes.find((instance) => instance.refInstanceTypeId === stay.instanceTypeId)?.instanceTypeName,
      ],
      'Rate Code': ['text', ({ rateCode }) => rateCode],
      ...dated<Stay>('Arrival', 'Arrival Month', ({ arrival }) => arrival),
      Departure: ['date', ({ departure }) => departure],
      Nights: ['number', ({ arrival, departure }) => daysBetween(arrival, departure)],
    };
  },
};

export const shareKind: Kind<StoredShare> = {
  name: 'Charges',
  access: 'invoices',
  fields(asker) {
    const { store } = asker;
    const dayOf = calendarOf(asker);
    // Worked out once, so that the status of all invoices in a report is judged on the same day.
    const today = dayOf();
    const nameOf = contactNames(asker);
    // A charge that isn't billed has no invoice to find. The callers below test `invoiceId` first,
    // which is why they can rely on a result.
    const invoiceOf = ({ invoiceId }: StoredShare) => invoices(store).get(invoiceId ?? 0);
    // The billing time becomes a day in the property's calendar, from which `dated` also takes the
    // month: 2024-03-31 counts for 2024-03.
    const invoiceDay = (share: StoredShare) => (share.invoiceId ? dayOf(billedAt(share, invoiceOf(share)!)) : null);
    return {
      Charge: ['text', ({ chargename }) => chargename],
      'Rate Type': ['text', (share) => rateTypeName(itemOf(store, share).ratetypeId)],
      Guest: ['text', (share) => nameOf(personOf(store, itemOf(store, share)))],
      Payee: ['text', (share) => nameOf(debtorOf(store, share))],
      Invoice: ['text', ({ invoiceId }) => invoiceId],
      'Invoice Status': [
        'text',
        (share) => (share.invoiceId ? statusName(statusOf(invoiceOf(share)!, today)) : 'Not invoiced'),
      ],
      ...dated('Invoice Date', 'Invoice Month', invoiceDay),
      Price: ['money', ({ price }) => price],
      Tax: ['money', ({ tax }) => tax],
      Total: ['money', ({ price, tax }) => sum([price, tax])],
    };
  },
};

/**
 * One record for each tax rate of a charge. Below charges, this `Tax` takes the place of the
 * charge's own `Tax`, because `below` leaves out the parent's figures. Otherwise, a charge with
 * two rates would count its tax twice.
 */
export const taxKind: Kind<TaxRate> = {
  name: 'Taxes',
  access: 'invoices',
  fields: () => ({
    'Tax Type': ['text', ({ taxrateTypeName }) => taxrateTypeName],
    Tax: ['money', ({ tax }) => tax],
  }),
};

export const taskKind: Kind<StoredTask> = {
  name: 'Tasks',
  access: workRights,
  fields(asker) {
    const { store } = asker;
    const dayOf = calendarOf(asker);
    const nameOf = staffNames(asker);
    // `Responsible` is the first person marked as such and stays empty if there is none. Creation
    // and completion are moments, so they need the calendar; `Due` already starts with its day,
    // and cutting it to ten characters is enough.
    return {
      Task: ['text', ({ issueDesc }) => issueDesc],
      Department: ['text', (task) => departmentOf(store, task)],
      'Task Status': ['text', ({ maintenancestatusId }) => statusNames[maintenancestatusId]],
      Responsible: ['text', ({ people }) => nameOf(people.find(({ responsible }) => responsible)?.userId)],
      ...roomFields(asker),
      ...dated<StoredTask>('Created', 'Created Month', ({ created }) => dayOf(created.at)),
      Due: ['date', ({ due }) => due?.slice(0, 10)],
      Completed: ['date', ({ completed }) => completed && dayOf(completed.at)],
      'Hours Worked': ['number', (task) => round(hoursWorked(store, task), 2)],
    };
  },
};

/**
 * Asks for just the three properties that it reads. Hours are counted per period here, so the
 * total hours of the task, a figure, aren't repeated for each of its periods.
 */
export const workKind: Kind<{ userId: number; startTime: string; endTime: string | null }> = {
  name: 'Work Periods',
  access: workRights,
  fields(asker) {
    const dayOf = calendarOf(asker);
    const nameOf = staffNames(asker);
    // A period belongs to the day on which it starts, even if it runs past midnight.
    return {
      Worker: ['text', ({ userId }) => nameOf(userId)],
      'Work Day': ['date', ({ startTime }) => dayOf(startTime)],
      'Hours Worked': ['number', ({ startTime, endTime }) => round(hoursBetween(startTime, endTime), 2)],
    };
  },
};
