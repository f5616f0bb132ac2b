/*
 * Tests the company picker in both ways of using it: the first as a form control, the second with
 * `selectedId` and `companySelected` inside a form group. Services are replaced by stubs, and the
 * list of companies is a signal that a test fills when the data should arrive. The helpers type
 * into a picker, let its delays pass on a fake clock, and read or click the options. Their `index`
 * chooses the picker, 0 being the first.
 */
import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatIconTestingModule } from '@angular/material/icon/testing';

import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';
import { DialogStack } from '../shared/dialogs/dialog-stack.service';
import type { CompanyRecord } from './company.model';
import { type CompanyFieldTag, CompanySelectComponent } from './company-select.component';
import { CompanyService } from './company.service';
// Imported before the tests, because loading it can take longer than a test's time limit on a busy machine.
import './new-company.dialog';

const company = (companyId: number, companyname: string, more: Partial<CompanyRecord> = {}): CompanyRecord => ({
  companyId,
  companyname,
  companytypeId: 1,
  active: 1,
  ...more,
});
/**
 * Two active companies of different types and an inactive one, all with "Atlas" in their names, so
 * that type and status decide what a search for it finds.
 */
const sample = [
  company(1, 'Atlas Shipping'),
  company(2, 'Atlas Laundry', { companytypeId: 4 }),
  company(3, 'Old Atlas', { active: 0 }),
];

@Component({
  imports: [CompanySelectComponent, ReactiveFormsModule],
  template: `
    <app-company-select [formControl]="control" [tag]="tag" />
    <form [formGroup]="around">
      <app-company-select [selectedId]="selectedId" (companySelected)="heard.push($event?.companyId)" />
    </form>
  `,
})
class HostComponent {
  readonly control = new FormControl<number | number[] | null>(3);
  /**
   * Starts without controls, so whatever makes it invalid must come from the picker inside it.
   */
  readonly around = new FormGroup({});
  tag: CompanyFieldTag = { tagName: 'Company' };
  selectedId: number | null = 1;
  /**
   * The ids that the second picker has reported; choosing "None" adds undefined.
   */
  readonly heard: (number | undefined)[] = [];
}

describe('company picker', () => {
  let fixture: ComponentFixture<HostComponent>;
  let host: HostComponent;
  const companies = signal<CompanyRecord[]>([]);
  const getCompany = vi.fn();
  // Takes the place of showing a dialog. What it returns counts as the dialog's result.
  const open = vi.fn();
  const views = { seesWholeHouse: true };

  beforeEach(() => {
    vi.useFakeTimers();
    // The signal and `views` are shared by the tests, so changes made by an earlier test are
    // undone here.
    companies.set([]);
    views.seesWholeHouse = true;
    const companyList = { rows: companies, loading: () => false, failure: () => '', retry: () => undefined };
    TestBed.configureTestingModule({
      imports: [MatIconTestingModule],
      providers: [
        { provide: CompanyService, useValue: { companyList, getCompany } },
        { provide: LoginService, useValue: { user: {}, may: () => false } },
        { provide: RecordViewService, useValue: views },
        { provide: DialogStack, useValue: { load: () => Promise.resolve(Object), show: open } },
      ],
    });
    fixture = TestBed.createComponent(HostComponent);
    host = fixture.componentInstance;
  });
  afterEach(() => vi.useRealTimers());

  const settle = async () => {
    // The host's `tag` and `selectedId` are plain fields, so a change to them has to be announced
    // before rendering.
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    // Lets delayed work and pending promises finish. The rendering after it shows their results.
    await vi.advanceTimersByTimeAsync(400);
    fixture.detectChanges();
  };
  const arrive = async (list = sample) => {
    companies.set(list);
    await settle();
  };
  const box = (index = 0) => fixture.nativeElement.querySelectorAll('input')[index] as HTMLInputElement;
  const type = async (text: string, index = 0) => {
    box(index).focus();
    box(index).value = text;
    box(index).dispatchEvent(new InputEvent('input'));
    await settle();
    // Searches the whole document, because the options open in an overlay outside the component's
    // element.
    return [...document.querySelectorAll('mat-option')] as HTMLElement[];
  };
  const offered = async (text: string) => (await type(text)).map((option) => option.textContent!.trim());
  const pick = async (text: string, name: string, index = 0) => {
    (await type(text, index)).find((option) => option.textContent!.trim() === name)!.click();
    await settle();
  };

  it('finds active companies of the given type by a part of their name', async () => {
    await arrive();
    // Without text no companies are offered, just the two fixed entries.
    expect(await offered('')).toEqual(['None', 'New Company']);
    expect(await offered('ATLAS')).toEqual(['None', 'New Company', 'Atlas Shipping', 'Atlas Laundry']);
    host.tag = { tagName: 'Supplier', companyTypeId: 4 };
    expect(await offered('atlas')).toEqual(['None', 'New Company', 'Atlas Laundry']);
    // Without the view of the whole house, "New Company" is no longer offered.
    views.seesWholeHouse = false;
    host.tag = { tagName: 'Company' };
    expect(await offered('shipping')).toEqual(['None', 'Atlas Shipping']);
  });

  it('shows the company that was set, even if it is inactive or loaded later, and becomes empty with the value', async () => {
    // The control already holds 3, but there is no name to show until the list arrives.
    await settle();
    expect(box().value).toBe('');
    await arrive();
    expect([box().value, box(1).value]).toEqual(['Old Atlas', 'Atlas Shipping']);
    host.control.setValue(null);
    host.selectedId = null;
    await settle();
    // Values set from outside are not reported as choices, so `heard` stays empty.
    expect([box().value, box(1).value, host.heard]).toEqual(['', '', []]);
  });

  it('reports choices, and nothing for text that matches no choice', async () => {
    await arrive();
    await type('somebody else');
    box().blur();
    document.body.click();
    await settle();
    // Unmatched text stays visible and makes the control invalid, while its value remains the last
    // valid choice, 3.
    expect([box().value, host.control.value, host.control.valid]).toEqual(['somebody else', 3, false]);
    await pick('atlas', 'Atlas Laundry');
    expect(host.control.value).toBe(2);
    await pick('', 'None');
    expect([box().value, host.control.value]).toEqual(['', null]);
    await pick('atlas', 'Atlas Laundry', 1);
    await pick('', 'None', 1);
    // Clearing the field before choosing "None" has already reported undefined.
    expect(host.heard).toEqual([2, undefined, undefined]);
  });

  it('moves with the arrow key to the first company that matches the text', async () => {
    await arrive();
    await type('atlas');
    // Angular Material reads `keyCode`, so `key` alone would not move through the options. One
    // step down must skip "None" and "New Company" and reach Atlas Shipping.
    for (const [key, keyCode] of [['ArrowDown', 40] as const, ['Enter', 13] as const])
      box().dispatchEvent(new KeyboardEvent('keydown', { key, keyCode, bubbles: true }));
    await settle();
    expect(host.control.value).toBe(1);
  });

  it('selects the only match on Enter, and never submits the form with an incomplete name', async () => {
    // The added company's whole name is also the beginning of two others, which tells an exact
    // match from a partial one.
    await arrive([...sample, company(4, 'Atlas')]);
    const enter = async (text: string) => {
      await type(text);
      // Without `cancelable`, `defaultPrevented` would stay false whatever the picker does.
      const event = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
      box().dispatchEvent(event);
      await settle();
      return [event.defaultPrevented, host.control.value, box().value];
    };
    expect(await enter('atlas l')).toEqual([true, 2, 'Atlas Laundry']);
    // Three active companies contain "atla", so nothing is selected and 2 remains, yet Enter is
    // still kept from the form.
    expect(await enter('atla')).toEqual([true, 2, 'atla']);
    // The same three contain "atlas", but company 4 has exactly this name and is selected.
    expect(await enter('atlas')).toEqual([true, 4, 'Atlas']);
    // An empty box has nothing unfinished, so Enter may submit the form.
    expect((await enter(''))[0]).toBe(false);
  });

  it('prevents saving the surrounding form while its text is unfinished, until Escape discards the text', async () => {
    await arrive();
    await type('nobody', 1);
    expect(host.around.valid).toBe(false);
    // Escape restores the name of company 1, which is still the selected one, and the form becomes
    // valid again.
    box(1).dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    await settle();
    expect([host.around.valid, box(1).value]).toEqual([true, 'Atlas Shipping']);
  });

  it('has a list of ids as value if several companies can be chosen', async () => {
    host.control.setValue([3]);
    host.tag = { tagName: 'Companies', multi: true };
    await arrive();
    await pick('atlas', 'Atlas Shipping');
    // The inactive company 3 cannot be found by searching, but stays selected until it is removed.
    // New choices are added after it.
    expect(host.control.value).toEqual([3, 1]);
    fixture.nativeElement.querySelector('[aria-label="Remove Old Atlas"]').click();
    expect(host.control.value).toEqual([1]);
  });

  it('selects a company that the user has just created', async () => {
    await arrive();
    // The dialog closes without a company, so nothing may be selected.
    open.mockReturnValueOnce(undefined);
    await pick('', 'New Company', 1);
    await vi.dynamicImportSettled();
    // Clearing the text may report undefined, so only real ids are compared.
    expect(host.heard.filter(Boolean)).toEqual([]);
    // Both pickers requested the list when they were created. Forgetting those calls leaves the
    // one made after the new company.
    getCompany.mockClear();
    open.mockReturnValueOnce(company(9, 'New Atlas'));
    await pick('', 'New Company');
    await vi.dynamicImportSettled();
    // The id is set at once, although the list does not contain company 9 yet. Its name is checked
    // after the list has arrived.
    expect([host.control.value, getCompany.mock.calls.length]).toEqual([9, 1]);
    await arrive([...sample, company(9, 'New Atlas')]);
    expect(box().value).toBe('New Atlas');
  });
});
