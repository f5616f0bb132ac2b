import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';

import { PriceType } from '../../../../src/app/invoices/billing-setup.model.ts';
import type { InvoiceItem } from '../../../../src/app/invoices/invoice-item.model.ts';
import type { ScheduledTemplate } from '../../../../src/app/invoices/schedule.model.ts';
import type { RecordDetails } from '../../../../src/app/records/open-record.model.ts';
import { product } from '../../../../src/app/shared/money/money.model.ts';
import { dayPlus } from '../../../platform/days.ts';
import { startTestServer } from '../../../test-client.ts';
import { fixtures, itIs } from '../../../test-fixtures.ts';
import { schedules } from '../schedules/schedules.service.ts';

// Staff replace a schedule in three acts: they add the new one, remove the old one, and correct the charges that the old one has
// made for the time of the new one. Within a day, the order makes no difference. If days pass between the acts and the sums are
// not right, the user reads what to do. The expected sums were calculated by hand.

vi.useFakeTimers({ toFake: ['Date'] });
const { server, as, close } = await startTestServer();
afterAll(close);
const { store, jobs } = server;

/** What the users have read, by stay. */
const told = new Map<unknown, string[]>();
vi.spyOn(server.events, 'toBrowser').mockImplementation((_caller, _access, _event, payload) => {
  const { guestId, notifications = [] } = payload as RecordDetails;
  told.set(guestId, [...(told.get(guestId) ?? []), ...notifications.map(({ text }) => text)]);
});

const { newStay, newTemplate, post } = fixtures({ server, as });
const [rent, nextRent] = [
  newTemplate('Rent', 1000, PriceType.monthly),
  newTemplate('Rent 2031', 1100, PriceType.monthly),
];
const [fromNowOn] = schedules(store).by('invoiceitemschedulename', 'Monthly, from now on');

const [arrival, departure] = ['2030-12-01', '2031-02-28'];

/** The sums of December, January and February. */
type Sums = [number, number, number];
const nothing: Sums = [0, 0, 0];
const changes = [
  {
    what: "next year's rent",
    /** The day of the first act. */
    begins: '2030-12-28',
    /** The first day of the new schedule. */
    from: '2031-01-01',
    newTemplate: nextRent,
    sums: { tenant: [1000, 1100, 1100] as Sums, firm: nothing },
  },
  {
    what: 'a firm that pays from January on',
    begins: '2030-12-28',
    from: '2031-01-01',
    newTemplate: rent,
    sums: { tenant: [1000, 0, 0] as Sums, firm: [0, 1000, 1000] as Sums },
  },
  {
    what: 'a firm that pays from January 15th on',
    begins: '2031-01-12',
    from: '2031-01-15',
    newTemplate: rent,
    sums: { tenant: [1000, 450, 0] as Sums, firm: [0, 550, 1000] as Sums },
  },
];

type Act = 'add' | 'remove' | 'correct';
const orders: Act[][] = [
  ['add', 'remove', 'correct'],
  ['add', 'correct', 'remove'],
  ['remove', 'add', 'correct'],
  ['remove', 'correct', 'add'],
  ['correct', 'add', 'remove'],
  ['correct', 'remove', 'add'],
];

interface Case {
  order: Act[];
  /** Whether a day passes between the acts, or only an hour. */
  takesDays: boolean;
  /** Whether the old schedule has already charged the next month. */
  isAhead: boolean;
  /** "Start After Previous Invoice Item" */
  createfollowingii: boolean;
  /** Whether the new schedule has a start date of its own. Otherwise it begins with the stay. */
  isDated: boolean;
}

class Replaced {
  readonly tenant = newStay(arrival, departure);
  readonly firm = newStay(arrival, departure);
  #former: object = {};
  readonly #waiting: Act[];
  readonly #change;
  readonly #case;

  constructor(change: (typeof changes)[number], tenant: Case) {
    this.#change = change;
    this.#case = tenant;
    this.#waiting = [...tenant.order];
  }

  async begin(): Promise<void> {
    this.#former = await this.#link(rent, this.tenant);
  }

  async hour(day: string, hour: number): Promise<void> {
    if (day < this.#change.begins || (this.#case.takesDays && hour)) return;
    const act = this.#waiting.shift();
    if (act) await this[act]();
  }

  #link(invoiceitemtemplateId: number, payer: number, more: object = {}): Promise<object> {
    const { createfollowingii, isAhead } = this.#case;
    const own = { ...fromNowOn!, id: undefined, createfollowingii, offsetdays: isAhead ? -20 : 0, ...more };
    return post('/invoices/linkTemplateSchedule', {
      customerguestinstanceId: payer,
      assignedguestinstanceId: payer === this.tenant ? null : this.tenant,
      invoiceitemtemplateId,
      invoiceitemscheduleId: schedules(store).insert(own).id,
    });
  }

  get #payer(): number {
    return this.#change.newTemplate === rent ? this.firm : this.tenant;
  }

  add = () =>
    this.#link(
      this.#change.newTemplate,
      this.#payer,
      this.#case.isDated ? { startdateconfigId: 1, startDate: this.#change.from } : {},
    );

  remove = () => post('/invoices/linkTemplateSchedule', { ...this.#former, unlink: true });

  /** Deletes the charges of the old schedule for the time of the new one, or shortens the charge in which that begins. */
  async correct(): Promise<void> {
    const { from } = this.#change;
    for (const item of await this.#items()) {
      const isOld = item.invoiceitemname === 'Rent' && item.customerguestinstanceId === this.tenant;
      if (!isOld || item.enddate! < from) continue;
      if (item.startdate! >= from) await post('/invoices/deleteInvoiceItem', item);
      else {
        const [enddate, quantity] = [dayPlus(from, { days: -1 }), 0.45];
        const price = product([item.baseprice!, quantity]);
        const charges = [{ ...item.charges[0], price }];
        await post('/invoices/updateInvoiceItem', { ...item, enddate, quantity, price, charges });
      }
    }
  }

  #items = () => post<InvoiceItem[]>('/invoices/getGuestInvoiceItems', { customerguestinstanceId: this.tenant });

  async sums(): Promise<Record<'tenant' | 'firm', number[]>> {
    const items = await this.#items();
    const sumsOf = (payer: number) =>
      ['2030-12', '2031-01', '2031-02'].map((month) =>
        items
          .filter((item) => item.customerguestinstanceId === payer && item.startdate!.startsWith(month))
          .reduce((sum, { price }) => sum + price!, 0),
      );
    return { tenant: sumsOf(this.tenant), firm: sumsOf(this.firm) };
  }

  /** What the user has read, also in the list of schedules. */
  async texts(): Promise<string> {
    const path = `/invoices/getScheduledTemplates?customerguestinstanceId=${this.#payer}`;
    const listed = (await as('admin@demo.test').call<ScheduledTemplate[]>(path)).data;
    const notes = listed.map(({ validation }) => validation!['next']!.warntext);
    return [...(told.get(this.tenant) ?? []), ...notes].join('\n');
  }
}

/** What the user reads if the sums are not right. */
function adviceOn(
  { what }: (typeof changes)[number],
  { order, takesDays, isAhead, isDated }: Case,
): string | undefined {
  if (!takesDays) return undefined;
  // The new schedule has charged the present month, too, while the old one was still running.
  if (order.indexOf('add') < order.indexOf('remove') && !isDated)
    return `have both charged ${what.includes('15th') ? '01/01/2031' : '12/01/2030'} to `;
  // Staff had deleted January while the old schedule was running, so it counts as waived.
  if (order.join() === 'correct,remove,add' && isAhead && !what.includes('15th'))
    return 'their charge: 01/01/2031 to 01/31/2031. If they are owed, press "Add Charge" and apply the template';
  return undefined;
}

const both = [false, true];
const all = changes.flatMap((change) =>
  both.flatMap((takesDays) =>
    both.flatMap((isAhead) =>
      both.flatMap((createfollowingii) =>
        both.flatMap((isDated) =>
          orders.map((order) => {
            const replacement = { order, takesDays, isAhead, createfollowingii, isDated };
            return {
              ...change,
              ...replacement,
              advice: adviceOn(change, replacement),
              replaced: new Replaced(change, replacement),
            };
          }),
        ),
      ),
    ),
  ),
);

beforeAll(async () => {
  for (let day = arrival; day <= departure; day = dayPlus(day, { days: 1 }))
    for (let hour = 0; hour < 3; hour++) {
      itIs(`${day}T${10 + hour}:00`);
      await jobs.run('scheduled charges');
      for (const { replaced } of all) {
        if (day === arrival && !hour) await replaced.begin();
        await replaced.hour(day, hour);
      }
    }
  await jobs.run('scheduled charges');
});

describe.each(changes)('$what', ({ what }) => {
  test.each(all.filter((replaced) => replaced.what === what))(
    'by $order (days between: $takesDays, next month charged: $isAhead, following: $createfollowingii, dated: $isDated)',
    async ({ replaced, sums, advice }) => {
      const texts = await replaced.texts();
      if (advice) expect(texts).toContain(advice);
      else expect(await replaced.sums(), texts).toEqual(sums);
    },
  );
});
