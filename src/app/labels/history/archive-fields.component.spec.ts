/*
 * Tests the history component against a fake server whose answers are released by hand. `open`
 * creates the component and returns helpers to set inputs and click elements, along with `asked`,
 * which pairs each request with the subject that answers it. The tests cover answers in the wrong
 * order, sanitized markup, the format of dates, and re-evaluation being offered to super admins
 * only.
 */
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { Subject } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import { ArchiveFieldsComponent } from './archive-fields.component';
import type { TransactionHistoryEntry } from './change-history.model';

/**
 * The null `user` is what makes the page show "No username". The cast allows for the fields that
 * are left out.
 */
const entry = (transactionId: number, details: Partial<TransactionHistoryEntry['details'][0]>[] = []) =>
  ({
    transactionId,
    actionId: 2,
    rule: 0,
    user: null,
    createdDate: '2026-03-05T10:00:00Z',
    details,
  }) as TransactionHistoryEntry;

async function open(superAdmin = false) {
  const asked: { body: object; reply: Subject<TransactionHistoryEntry[]> }[] = [];
  const query = (_path: string, body: object) => {
    // The round trip through JSON drops undefined ids, so the expected bodies name only the id
    // that is set: `dealId` 7 and not seven keys.
    asked.push({ body: JSON.parse(JSON.stringify(body)) as object, reply: new Subject() });
    return asked.at(-1)!.reply;
  };
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [
      { provide: AppServerService, useValue: { query } },
      {
        provide: LoginService,
        useValue: { user: { userId: 1, customerId: 1, superAdmin }, sessionEnded: new Subject() },
      },
    ],
  });
  const fixture = TestBed.createComponent(ArchiveFieldsComponent);
  const page = fixture.nativeElement as HTMLElement;
  const ask = async (inputs: Record<string, number | null>) => {
    // Sets all inputs before waiting, so that swapping one id for another causes one request and
    // not two.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  };
  const click = async (selector: string) => {
    page.querySelector<HTMLElement>(selector)!.click();
    await fixture.whenStable();
  };
  await fixture.whenStable();
  return { fixture, page, asked, ask, click };
}

test('shows only the history of the last requested record, whatever the order of the answers', async () => {
  const { page, asked, ask, click } = await open(true);
  expect(asked).toEqual([]);
  await ask({ CustomerGuestInstanceId: 42 });
  await ask({ CustomerGuestInstanceId: null, OptionId: 7 });
  expect(asked.map(({ body }) => body)).toEqual([{ customerguestinstanceId: 42 }, { dealId: 7 }]);
  // The newer request is answered first. The late answer for stay 42 has two entries, so a count
  // of one shows that it was ignored.
  asked[1]!.reply.next([entry(1)]);
  asked[0]!.reply.next([entry(2), entry(3)]);
  await click('mat-expansion-panel-header');
  expect(page.querySelectorAll('.entry')).toHaveLength(1);
  expect(page.textContent).toContain('No username');
  expect(page.textContent).toContain('Re-evaluate');
});

test('removes scripts from values, and formats dates like the rest of the console', async () => {
  const { page, asked, ask, click } = await open();
  await ask({ CompanyId: 3 });
  // Mixes an element that has to survive, the bold text, with an event handler, a script element
  // and a script link that must not.
  const unsafe =
    '<b>Suite</b><img src="x" onerror="alert(1)"><script>alert(2)</script><a href="javascript:alert(3)">here</a>';
  asked[0]!.reply.next([
    entry(1, [
      { fieldname: '<i>Room</i>', oldvalue: null, newvalue: unsafe },
      { fieldname: 'Arrival', oldvalue: '05-03-2024', newvalue: '06-03-2024', tagvaluetypeId: 8 },
    ]),
  ]);
  await click('mat-expansion-panel-header');
  await click('.opens');
  const [room, arrival] = page.querySelectorAll<HTMLElement>('app-archive-field-details tbody tr');
  expect(room!.querySelector('b')!.textContent).toBe('Suite');
  // `i` is on the list because the field name is shown as text: its tags appear as characters and
  // create no element.
  expect(room!.querySelector('i, script, [onerror], [href^="javascript"]')).toBeNull();
  // The text of the three cells runs together: the name, then 5 March and 6 March with the month
  // first.
  expect(arrival!.textContent).toBe('Arrival03/05/202403/06/2024');
  expect(page.textContent).not.toContain('Re-evaluate');
  await click('.opens');
  expect(page.querySelector('app-archive-field-details')).toBeNull();
});
