import { DateTime } from 'luxon';
import { vi } from 'vitest';

import { PriceType } from '../src/app/invoices/billing-setup.model.ts';
import { StayStatus } from '../src/app/records/stay-status.model.ts';
import { schedules, type StoredSchedule } from './areas/invoices/schedules/schedules.service.ts';
import { itemTemplates, type StoredTemplate } from './areas/invoices/setup/setup.service.ts';
import { type Contact, contactOf, contacts, type Stay, stays } from './areas/records/records.service.ts';
import type { TestServer } from './test-client.ts';

/** Sets the clock to noon of a day at the property, or to another time: `itIs('2031-09-01T08:30')`. */
export function itIs(moment: string): void {
  const time = moment.includes('T') ? moment : `${moment}T12:00`;
  vi.setSystemTime(DateTime.fromISO(time, { zone: 'America/New_York' }).toMillis());
}

/**
 * Fixtures for tests of stays and their charges. Each `new…` function stores a record directly, without starting any rule, and
 * returns its id. Its last parameter sets further fields.
 */
export function fixtures({ server: { store }, as }: Pick<TestServer, 'server' | 'as'>) {
  /**
   * The stay of the sample data that new stays are copied from. It has a room with a type, and no master stay. Its guest has an
   * e-mail address, and belongs to no company.
   */
  const model = stays(store).find((stay) => {
    const { email, companyId } = contactOf(store, stay);
    return Boolean(stay.roomId! > 1 && stay.roomTypeId && !stay.masterId && email && !companyId);
  })!;

  let contactCount = 0;
  /** A contact without a company. Each has a different e-mail address and phone number. */
  const newContact = (more: Partial<Contact> = {}): number => {
    contactCount++;
    return contacts(store).insert({
      ...contactOf(store, model),
      id: undefined,
      email: `contact${contactCount}@example.com`,
      MobilePhone: `+1 646 555 ${1000 + contactCount}`,
      labels: [],
      ...more,
    }).id;
  };

  /** The guest is checked in, and pays for the stay. */
  const newStay = (arrival: string, departure: string, more: Partial<Stay> = {}): number =>
    stays(store).insert({
      ...model,
      id: undefined,
      arrival,
      departure,
      statusFlag: StayStatus.checkedIn,
      payeeId: null,
      labels: [],
      ...more,
    }).id;

  /** A template for rent with a fixed price. */
  const newTemplate = (name: string, price: number, pricetypeId: number, more: Partial<StoredTemplate> = {}): number =>
    itemTemplates(store).insert({
      customerId: 1,
      invoiceitemtemplatename: name,
      invoiceitemname: name,
      ratetypeId: 1,
      priceFrom: 'fixed',
      price,
      pricetypeId,
      payeetypeId: 1,
      ...more,
    }).id;

  /** A template whose price comes from the rates of this type. */
  const newRateTemplate = (name: string, ratetypeId: number, more: Partial<StoredTemplate> = {}): number =>
    newTemplate(name, 0, PriceType.full, { ratetypeId, priceFrom: 'rate', priceratetypeId: ratetypeId, ...more });

  /** A schedule from the arrival to the departure, which also charges the past. */
  const newSchedule = (invoiceitemschedulefrequencyId: number, more: Partial<StoredSchedule> = {}): number => {
    const [weekly] = schedules(store).by('invoiceitemschedulename', 'Weekly from arrival');
    const own = { createinpast: true, invoiceitemschedulefrequencyId, ...more };
    return schedules(store).insert({ ...weekly!, ...own, id: undefined }).id;
  };

  /** Sends a request as a user with all rights. The test fails if the server refuses it. */
  async function post<T = object>(path: string, body: object): Promise<T> {
    const { status, data, error } = await as('admin@demo.test').call<T>(path, body);
    if (status !== 200) throw new Error(`${path}: ${error}`);
    return data;
  }

  /** Charges rent per night, as staff do with "Add Charge". Without a stay, the charge is only for its payee. */
  async function byHand(
    stayId: number | undefined,
    name: string,
    startdate: string,
    enddate: string,
    nights: number,
    { baseprice = 100, invoiceitemtemplateId }: { baseprice?: number; invoiceitemtemplateId?: number } = {},
  ): Promise<void> {
    const price = nights * baseprice;
    await post('/invoices/addInvoiceItem', {
      customerguestinstanceId: stayId,
      invoiceitemtemplateId,
      invoiceitemname: name,
      ratetypeId: 1,
      pricetypeId: PriceType.nightly,
      baseprice,
      quantity: nights,
      price,
      startdate,
      enddate,
      charges: [{ chargename: name, price, payeeId: model.contactId }],
    });
  }

  return { model, newContact, newStay, newTemplate, newRateTemplate, newSchedule, post, byHand };
}
