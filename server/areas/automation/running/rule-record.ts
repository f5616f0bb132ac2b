import { RecordSet } from '../../../../src/app/automation/workflow-rule.model.ts';
import type { LabelValue } from '../../../../src/app/labels/label.model.ts';
import type { OwnedRecord } from '../../../platform/owned.ts';
import type { Collection, Store } from '../../../platform/store.ts';
import { companies, type Company } from '../../companies/companies.service.ts';
import { billedStay, invoices, statusNow, type StoredInvoice } from '../../invoices/invoices.service.ts';
import { journeyEntries, type StoredEntry } from '../../journey/journey.service.ts';
import { buildings, listValues, type StoredListValue } from '../../labels/labels.service.ts';
import { type Option, options } from '../../records/options.service.ts';
import { type Contact, contactOf, contacts, type Stay, stays } from '../../records/records.service.ts';
import { findBuilding, realRoom, type Room, rooms } from '../../rooms/rooms.service.ts';
import { type StoredTask, tasks } from '../../tasks/tasks.service.ts';
import { allAnswers, findAnswer, type SurveyAnswer } from './survey-answers.ts';

/** The record that a rule checks, together with related ones. A stay comes with its guest, its room and its building. */
export interface RuleRecord {
  stay?: Stay;
  contact?: Contact;
  company?: Company;
  room?: Room;
  building?: StoredListValue;
  task?: StoredTask;
  invoice?: StoredInvoice & { status: number };
  option?: Option;
  /** A service that a guest has ordered. */
  order?: StoredEntry;
  /** An answer to a survey question. */
  answer?: SurveyAnswer;
}

export type RecordKind = keyof RuleRecord;

/** The kind of record that each record set of the rules holds. */
export const kindOfSet: Record<number, RecordKind> = {
  [RecordSet.contact]: 'contact',
  [RecordSet.stay]: 'stay',
  3: 'task',
  4: 'room',
  [RecordSet.surveyAnswer]: 'answer',
  [RecordSet.serviceOrder]: 'order',
  7: 'invoice',
  8: 'building',
  9: 'company',
  10: 'option',
};

/**
 * Whether a journey entry is an order of a service. Some other entries have the same type: documents that wait for a signature,
 * and messages to staff about failures.
 */
export const isOrder = ({ type, details, about }: StoredEntry): boolean =>
  type === 'order' && !details.documentInstanceId && !about;

/**
 * Finds a record by kind and id, e.g. "stay 42". `values` replace stored values, to get the record as it was before a change.
 */
export function findRuleRecord(store: Store, subject: string, values: object = {}): RuleRecord | undefined {
  const [kind, id = ''] = subject.split(' ');
  return finders[kind as RecordKind].find(store, id, values);
}

const finders: Record<RecordKind, Finder> = {
  stay: finder(stays, (store, stay) => aroundStay(store, stay)),
  contact: finder(contacts, aroundContact),
  company: finder(companies, (_store, company) => ({ company })),
  room: finder(rooms, aroundRoom),
  task: finder(tasks, (store, task) => ({ ...aroundLink(store, task), task })),
  option: finder(options, (store, option) => ({ ...aroundLink(store, option), option })),
  invoice: finder(invoices, (store, invoice) => ({
    ...aroundLink(store, { stayId: billedStay(store, invoice.id)?.id, contactId: invoice.payeeId }),
    // Before a change, the invoice had another status. `values` contain it.
    invoice: { status: statusNow(store, invoice), ...invoice },
  })),
  building: { ...finder(listValues, (_store, building) => ({ building })), all: buildings },
  order: {
    ...finder(journeyEntries, (store, order) => ({ ...findRuleRecord(store, order.subject), order })),
    all: (store, customerId) => journeyEntries(store).by('customerId', customerId).filter(isOrder),
  },
  answer: {
    find(store, id) {
      const answer = findAnswer(store, id);
      return answer && { ...findRuleRecord(store, `task ${answer.taskId}`), answer };
    },
    all: allAnswers,
  },
};

/** The customer's records of a kind, in the format that `findRuleRecord` needs. */
export const subjectsOf = (store: Store, kind: RecordKind, customerId: number): string[] =>
  finders[kind].all(store, customerId).map(({ id }) => `${kind} ${id}`);

interface Finder {
  find(store: Store, id: string, values: object): RuleRecord | undefined;
  all(store: Store, customerId: number): readonly { id: number | string }[];
}

function finder<T extends OwnedRecord>(
  collection: (store: Store) => Collection<T>,
  around: (store: Store, record: T) => RuleRecord,
): Finder {
  return {
    find(store, id, values) {
      const record = collection(store).get(Number(id));
      return record && around(store, { ...record, ...values });
    },
    all: (store, customerId) => collection(store).by('customerId', customerId as T['customerId']),
  };
}

export const aroundStay = (store: Store, stay: Stay, contact = contactOf(store, stay)): RuleRecord => {
  const room = realRoom(store, stay);
  return { ...aroundContact(store, contact), ...(room && aroundRoom(store, room)), stay };
};

function aroundContact(store: Store, contact: Contact): RuleRecord {
  return { contact, company: companies(store).get(contact.companyId ?? 0) };
}

function aroundRoom(store: Store, room: Room): RuleRecord {
  return { room, building: findBuilding(store, room) };
}

function aroundLink(
  store: Store,
  { stayId, contactId, roomId }: { stayId?: number | null; contactId?: number | null; roomId?: number | null },
): RuleRecord {
  const [stay, contact] = [stays(store).get(stayId ?? 0), contacts(store).get(contactId ?? 0)];
  const room = rooms(store).get(roomId ?? 0);
  return {
    ...(stay && aroundStay(store, stay)),
    ...(contact && aroundContact(store, contact)),
    ...(room && aroundRoom(store, room)),
  };
}

/** The value of a label on the nearest related record that has one. */
export function labelValueOn(record: RuleRecord, tagId: number): LabelValue | undefined {
  const { option, task, stay, contact, room, company, building } = record;
  return [
    ...[option, task, stay, contact, room, company].flatMap((holder) => holder?.labels ?? []),
    ...(building?.additionalInfo ?? []),
  ].find((value) => value.tagId === tagId);
}
