/*
 * Describes the tables that a typed query may read and copies their rows out of the server's
 * stores. Each entry pairs column names with a copy function, which asks the store for the asker's
 * records and returns them as JSON texts. The select process parses these texts and inserts each
 * row by position, so the order of the columns and of the copied values must agree. Column names
 * that end in "id" become INTEGER columns there.
 */
import { setImmediate } from 'node:timers/promises';

import { ownUsers } from '../../../platform/accounts.ts';
import type { Asker, Owned, OwnedRecord } from '../../../platform/owned.ts';
import { ownCompanies } from '../../companies/companies.service.ts';
import { ownMessages } from '../../guest-messages/stored-messages.service.ts';
import { ownServiceItems } from '../../guest-services/services.service.ts';
import { ownLabels, ownListValues } from '../../labels/labels.service.ts';
import { linkableContacts, linkableStays } from '../../records/records.service.ts';
import { ownRooms, ownRoomTypes } from '../../rooms/rooms.service.ts';
import { ownDepartments } from '../../staff/staff.service.ts';
import { ownTaskTemplates } from '../../tasks/templates.service.ts';
import type { Table } from './select.ts';

const rowsInPiece = 2000;

/** Copies only the named fields, and only records that the user may see. */
const table = <T extends OwnedRecord>(kind: Owned<T>, columns: Record<string, keyof T>) => ({
  columns: ['id', ...Object.keys(columns)],
  /**
   * Copies in pieces, so that other requests can run in between. 100,000 stays at once would block the server for half a
   * second.
   */
  async copy(asker: Asker): Promise<Table['pieces']> {
    // The same order as in columns above: id first, then the members in the order of their keys. A
    // member that is undefined becomes null in the JSON.
    const members = ['id' as const, ...Object.values(columns)];
    const records = kind.list(asker);
    const pieces: string[] = [];
    // 4,500 records give pieces of 2,000, 2,000 and 500 rows. An empty list gives no pieces.
    for (let start = 0; start < records.length; start += rowsInPiece) {
      const some = records.slice(start, start + rowsInPiece);
      pieces.push(JSON.stringify(some.map((record) => members.map((member) => record[member]))));
      await setImmediate();
    }
    return pieces;
  },
});

/** The tables that a typed query can read. */
export const queryTables = {
  companies: table(ownCompanies, { name: 'companyname', typeId: 'companytypeId', city: 'city', active: 'active' }),
  contacts: table(linkableContacts, { firstName: 'firstName', lastName: 'lastName', companyId: 'companyId' }),
  departments: table(ownDepartments, { name: 'departmentName' }),
  label_values: table(ownListValues, { name: 'valuename', labelId: 'tagId' }),
  labels: table(ownLabels, { name: 'tagName', typeId: 'tagValueTypeId' }),
  messages: table(ownMessages, { name: 'Description' }),
  room_types: table(ownRoomTypes, { name: 'roomTypeName' }),
  room_labels: {
    columns: ['id', 'roomId', 'labelId'],
    async copy(asker: Asker): Promise<Table['pieces']> {
      // A room holds its labels as a list, so each pair of room and label becomes a row of its
      // own.
      const held = ownRooms.list(asker).flatMap(({ id, labels }) => labels.map(({ tagId }) => [id, tagId]));
      // The pairs have no id, but each table has id as its primary key, so they are numbered from
      // 1. Room 7 with the labels 3 and 9 gives [1,7,3] and [2,7,9]. These ids can shift between
      // two copies.
      return [JSON.stringify(held.map((row, index) => [index + 1, ...row]))];
    },
  },
  rooms: table(ownRooms, { name: 'LocationNumber', roomTypeId: 'roomTypeId' }),
  service_items: table(ownServiceItems, { name: 'ServiceName' }),
  stays: table(linkableStays, {
    contactId: 'contactId',
    roomId: 'roomId',
    status: 'statusFlag',
    arrival: 'arrival',
    departure: 'departure',
    rateCode: 'rateCode',
  }),
  task_templates: table(ownTaskTemplates, { name: 'templatename', departmentId: 'departmentId' }),
  users: table(ownUsers, { firstName: 'firstName', lastName: 'lastName' }),
};
