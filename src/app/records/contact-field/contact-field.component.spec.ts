/*
 * Tests the contact picker as a real component on top of a replaced options service, and the
 * function that cuts a name out of a list text. The three contacts differ in e-mail address, types
 * and company, so each filter leaves a different selection. The tests change inputs through `set`
 * and the loaded list through the `list` signal, then read the picker's row, its choices and what
 * it emitted.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';

import { ContactFieldComponent } from './contact-field.component';
import { contactName, type ContactOption } from './contact-option.model';
import { ContactOptionsService } from './contact-options.service';

const anne: ContactOption = {
  guestmasterId: 1,
  guestName: 'Anne-Marie Bell - am@example.com',
  email: 'am@example.com',
  contactTypes: '1,3',
  companyId: 5,
};
/**
 * Without types a contact counts as type 0, so Bob matches neither type 1 nor type 3. He also has
 * no e-mail address.
 */
const bob: ContactOption = { guestmasterId: 2, guestName: 'Bob Bellamy', contactTypes: null, companyId: 6 };
const cleo: ContactOption = {
  guestmasterId: 3,
  guestName: 'Cleo Isabella - cleo@example.com',
  email: 'cleo@example.com',
  contactTypes: '3',
  companyId: 6,
};

describe('contact picker', () => {
  let picker: ContactFieldComponent;
  let fixture: ComponentFixture<ContactFieldComponent>;
  const list = signal<ContactOption[]>([]);
  const contactList = { rows: list, loading: () => false, failure: () => '' };
  // Both outputs write to this one list, so a test can check that the id is emitted before the
  // name.
  const selected = signal<unknown[]>([]);

  beforeEach(() => {
    vi.useFakeTimers();
    list.set([anne, bob, cleo]);
    selected.set([]);
    TestBed.configureTestingModule({
      imports: [MatIconTestingModule],
      providers: [
        {
          provide: ContactOptionsService,
          useValue: { contactList, getGuestForContactField: () => undefined },
        },
      ],
    });
    fixture = TestBed.createComponent(ContactFieldComponent);
    picker = fixture.componentInstance;
    picker.contactSelected.subscribe((id) => selected.update((before) => [...before, id]));
    picker.contactNameSelected.subscribe((name) => selected.update((before) => [...before, name]));
    fixture.detectChanges();
  });
  afterEach(() => vi.useRealTimers());

  const set = (inputs: Record<string, unknown>) => {
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
    // The picker reacts to a new company filter with `delay(0)`, which is a timer. Under fake
    // timers it would not run before the expectations without this step.
    vi.advanceTimersByTime(1);
  };
  const offered = () => picker.offered(true).choices.map(({ id }) => id);

  it('offers only contacts that match the inputs of the field: required values, company and type', () => {
    // The inputs add up, because all cases use the same picker. That is why a case first resets
    // what the one before it set, such as `requiredValues: []`. The id '1' is a text on purpose:
    // it must still exclude the contact with the number 1.
    const cases: [Record<string, unknown>, number[]][] = [
      [{}, [1, 2, 3]],
      [{ CurrentGuestMasterId: '1' }, [2, 3]],
      [{ CurrentGuestMasterId: '', requiredValues: ['email'] }, [1, 3]],
      [{ requiredValues: [], companyFilter: [6] }, [2, 3]],
      [{ companyFilter: [], tag: { contactTypeId: 3 } }, [1, 3]],
      [{ companyFilter: null, tag: { contactTypeId: 1 } }, [1]],
    ];
    for (const [inputs, ids] of cases) {
      set(inputs);
      expect(offered()).toEqual(ids);
    }
  });

  it('reports a chosen contact by its name without the e-mail address, and is empty when the form clears it', () => {
    const value = vi.fn();
    picker.value.subscribe(value);
    picker.choose(anne);
    expect(selected()).toEqual([1, 'Anne-Marie Bell']);
    expect(value).toHaveBeenLastCalledWith(1);
    // The form clears the field itself, so this must not be reported back to it: the count of
    // calls stays at 1.
    set({ value: null });
    expect(picker.row()).toBeUndefined();
    expect(value).toHaveBeenCalledTimes(1);
  });

  it('shows the given contact when the list has loaded, and keeps a chosen contact when the list is reloaded', () => {
    list.set([]);
    set({ selectedGuest: { guestmasterId: 3 } });
    expect(picker.row()).toBeUndefined();
    list.set([anne, bob, cleo]);
    expect(picker.row()).toBe(cleo);
    picker.choose(bob);
    // `selectedGuest` still names contact 3, so a picker that returned to it after a reload would
    // show Cleo here.
    list.set([bob, cleo]);
    expect(picker.row()).toBe(bob);
  });

  it('drops the chosen contact when the company filter changes and no longer contains their company', () => {
    // Anne belongs to company 5. Null means no filter and keeps her, but an empty list contains no
    // company and drops her, although `offers` treats an empty list like no filter.
    const cases: [number[] | null, boolean][] = [
      [[5, 6], true],
      [null, true],
      [[6], false],
      [[], false],
    ];
    for (const [companies, kept] of cases) {
      set({ companyFilter: [5] });
      picker.choose(anne);
      set({ companyFilter: companies });
      expect(Boolean(picker.row())).toBe(kept);
    }
  });
});

it.each([
  ['Anne-Marie Bell - am@example.com', 'Anne-Marie Bell'],
  ['Anne-Marie Bell-am@example.com', 'Anne-Marie Bell'],
  ['Bob Bell-+1 212 555 0101', 'Bob Bell'],
  ['Anne-Marie Bell', 'Anne-Marie Bell'],
])('takes the name from the list text "%s"', (guestName, name) => {
  // The e-mail address is given in every case, because `contactName` returns the text uncut
  // without one. In "Bob Bell-+1 212 555 0101" the hyphen counts as the separator since a plus
  // sign and a digit follow.
  expect(contactName({ guestmasterId: 1, guestName, email: 'x@example.com' })).toBe(name);
});
