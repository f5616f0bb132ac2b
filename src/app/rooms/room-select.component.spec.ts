/*
 * Tests the room picker through a host form with two fields, one for a single room and one for
 * several. The server is replaced by a subject, so a test decides when the list arrives or fails.
 * Most steps follow one pattern: `arrive` delivers the sample rooms, `type` enters text and
 * returns the offered options, and `settle` lets timers and rendering catch up before anything is
 * read. Fake timers must be installed before the component is created, because its delays would
 * otherwise run in real time.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { BehaviorSubject, Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { ConfigService } from '../core/config.service';
import { LoginService } from '../core/session/login.service';
import { TranslationService } from '../core/translation.service';
import { RecordViewService } from '../record-views/record-view.service';
import type { RoomRecord } from './room.model';
import { RoomSelectComponent } from './room-select.component';

/**
 * The room number is the id as text, so typing "12" finds the room with id 12. `more` is spread
 * last and can replace the defaults.
 */
const room = (customerTabletid: number, more: Partial<RoomRecord> = {}): RoomRecord => ({
  customerTabletid,
  LocationNumber: `${customerTabletid}`,
  roomTypeName: 'Suite',
  TabletStatus: 1,
  tagvalueId: 7,
  ...more,
});
/**
 * Rooms 31 and 51 are inactive, 41 has status 2 and is for options only, and 21 is the only one in
 * building 8. None has a `tagId`, so the picker judges them by `TabletStatus`.
 */
const sample = [
  room(11),
  room(12),
  room(21, { tagvalueId: 8 }),
  room(31, { TabletStatus: 0 }),
  room(41, { TabletStatus: 2 }),
  room(51, { TabletStatus: 0 }),
];

@Component({
  imports: [ReactiveFormsModule, RoomSelectComponent],
  template: `
    <form [formGroup]="form">
      <app-room-select
        required
        formControlName="one"
        [filter]="filter"
        [buildingId]="building"
        (roomChanged)="heard.push($event)"
      />
      <app-room-select multi formControlName="several" />
    </form>
  `,
})
class HostComponent {
  /**
   * The single field starts with an inactive room. The ids 21 and 11 are out of numeric order,
   * which shows that the chips follow the order of the value.
   */
  readonly form = new FormGroup({
    one: new FormControl<number | null>(31),
    several: new FormControl<number[] | null>([21, 11]),
  });
  readonly heard: RoomRecord[] = [];
  filter = '';
  building: number | null = null;
}

describe('room picker', () => {
  let fixture: ComponentFixture<HostComponent>;
  let host: HostComponent;
  let lists: Subject<RoomRecord[]>;
  const reported = vi.fn();

  beforeEach(async () => {
    vi.useFakeTimers();
    lists = new Subject();
    const user = { customerId: 1, security: {} };
    // `getURL` reads the variable `lists` when it is called, so a test can put a new subject there
    // for the next request.
    TestBed.configureTestingModule({
      imports: [MatIconTestingModule],
      providers: [
        { provide: AppServerService, useValue: { getURL: () => lists, listening: new Subject() } },
        { provide: ConfigService, useValue: { settingUpdate: new BehaviorSubject({}), check: () => null } },
        { provide: LoginService, useValue: { user, may: () => false, sessionEnded: new Subject() } },
        { provide: RecordViewService, useValue: { seesWholeHouse: true } },
        {
          provide: TranslationService,
          useValue: { translationItems: new BehaviorSubject([{ key: 'roomAlt', value: 'Unit' }]) },
        },
      ],
    });
    fixture = TestBed.createComponent(HostComponent);
    host = fixture.componentInstance;
    // The mock is shared by the tests, so its calls are cleared. It is subscribed after the host
    // was created, and counts only changes of the form from then on.
    reported.mockClear();
    host.form.valueChanges.subscribe(reported);
    await settle();
  });
  afterEach(() => vi.useRealTimers());

  // Marks the view as changed, moves the fake clock by 400 ms, which also runs pending promises,
  // and then renders. Reading the page without the last step could show the state before the
  // timers ran.
  const settle = async () => {
    fixture.changeDetectorRef.markForCheck();
    await vi.advanceTimersByTimeAsync(400);
    fixture.detectChanges();
  };
  const arrive = async () => {
    lists.next(sample);
    await settle();
  };
  // Index 0 is the field for one room, and 1 is the field for several.
  const box = (index = 0) => fixture.nativeElement.querySelectorAll('input')[index] as HTMLInputElement;
  const chips = () =>
    [...fixture.nativeElement.querySelectorAll('mat-chip-row')].map((chip) => (chip as Element).textContent!.trim());
  // Focuses the field first, as a user would. The options are looked up in the whole document,
  // because Material draws them in an overlay outside the fixture's element.
  const type = async (text: string, index = 0) => {
    box(index).focus();
    box(index).value = text;
    box(index).dispatchEvent(new Event('input'));
    await settle();
    return [...document.querySelectorAll('mat-option')] as HTMLElement[];
  };
  const said = () => (fixture.nativeElement as Element).querySelector('mat-error')?.textContent.trim() ?? '';
  const texts = (options: HTMLElement[]) => options.map((option) => option.textContent!.trim());

  // Both fields stay empty until the names are known. Only the first field has a `roomChanged`
  // listener, so 31 is the only room heard. The list arrives a second time to show that a reload
  // doesn't touch the form's value either.
  it('shows a room that was set before the list had loaded, even an inactive one, and reports no change', async () => {
    expect([box().value, chips()]).toEqual(['', []]);
    await arrive();
    expect([box().value, chips()]).toEqual(['31 (Suite)', ['21 (Suite)', '11 (Suite)']]);
    expect(host.heard.map(({ customerTabletid }) => customerTabletid)).toEqual([31]);
    await arrive();
    expect(reported).not.toHaveBeenCalled();
  });

  it('becomes empty when an empty value is set', async () => {
    await arrive();
    // Both null and 0 must count as empty. The fields are filled before each round, so that the
    // second one can't pass just because the first left them empty.
    for (const empty of [null, 0]) {
      host.form.setValue({ one: 11, several: [11] }, { emitEvent: false });
      host.form.setValue({ one: empty, several: null }, { emitEvent: false });
      await settle();
      expect([box().value, chips()]).toEqual(['', []]);
    }
  });

  it('reports a choice immediately, and 0 for a cleared field, which is invalid if the field is required', async () => {
    await arrive();
    // The form has the value right after the click, before `settle`. `roomChanged` is checked
    // after it, because it is emitted by an effect.
    (await type('12'))[0]!.click();
    expect(host.form.value.one).toBe(12);
    await settle();
    expect(host.heard.map(({ customerTabletid }) => customerTabletid)).toEqual([31, 12]);
    await type('');
    // Clearing the field emits no room, so the count of heard rooms stays at 2.
    expect([host.form.value.one, host.form.controls.one.errors, host.heard.length]).toEqual([0, { required: true }, 2]);
    host.form.controls.one.setValue(11);
    expect(host.form.valid).toBe(true);
  });

  // The columns are the typed text, the value afterwards, the text shown and the error. "2" fits
  // both 12 and 21, so the value stays 31. "31" names the room that is already set and remains
  // valid, although it is inactive, while the equally inactive 51 is refused.
  it.each([
    ['12', 12, '12 (Suite)', ''],
    ['2', 31, '2', 'Several entries fit. Choose one from the list.'],
    ['attic', 31, 'attic', 'Nothing found for "attic"'],
    ['41', 31, '41', '41 is for options only'],
    ['51', 31, '51', '51 is inactive'],
    ['31', 31, '31 (Suite)', ''],
  ])('selects the only room that matches "%s", or else reports an error', async (typed, value, shown, error) => {
    // With this filter, room 41 isn't offered, and its status 2 gives the reason shown in the
    // error.
    host.filter = 'reservation';
    await arrive();
    await type(typed);
    // If no room matches, the list is loaded once more.
    await arrive();
    box().blur();
    expect([host.form.value.one, host.form.valid]).toEqual([value, !error]);
    await settle();
    expect([box().value, said()]).toEqual([shown, error]);
    // A reset must also remove the rejected text and its error, not just set the value.
    host.form.reset({ one: 31, several: [] });
    await settle();
    expect([box().value, host.form.valid]).toEqual(['31 (Suite)', true]);
  });

  it('shows the building of rooms that have the same number', async () => {
    // Ids 12 and 13 share the number "12", so these two show their building. Number 11 exists once
    // and keeps its room type.
    lists.next([
      room(11, { buildingName: 'Quay' }),
      room(12, { buildingName: 'Quay' }),
      room(13, { buildingName: 'Pier', LocationNumber: '12' }),
    ]);
    await settle();
    expect(texts(await type('1'))).toEqual(['11 (Suite)', '12 (Quay)', '12 (Pier)']);
  });

  it('reports that the list could not be loaded, and selects the typed room after a successful retry', async () => {
    lists.error('down');
    await type('12');
    box().blur();
    await settle();
    expect([said(), host.form.valid]).toEqual(["The list couldn't be loaded", false]);
    // A subject that has failed never emits again, so the retry needs a new one.
    lists = new Subject();
    fixture.nativeElement.querySelector('[aria-label="Try again"]').click();
    await arrive();
    // The text "12" was left in the field. Once the list is there, it is resolved without being
    // typed again.
    expect([host.form.value.one, host.form.valid, said()]).toEqual([12, true, '']);
  });

  it('adds and removes rooms if several can be chosen', async () => {
    await arrive();
    (await type('12', 1))[0]!.click();
    await settle();
    // The new room goes to the end of the value, and the text field is emptied for the next
    // search.
    expect([host.form.value.several, box(1).value]).toEqual([[21, 11, 12], '']);
    fixture.nativeElement.querySelector('[aria-label="Remove 21 (Suite)"]').click();
    expect(host.form.value.several).toEqual([11, 12]);
  });

  // Room 41 drops out for a reservation because of its status 2. Building 8 leaves only room 21.
  // The inactive rooms 31 and 51 are missing in all three cases.
  it.each([
    ['any active room', '', null, ['11 (Suite)', '12 (Suite)', '21 (Suite)', '41 (Suite)']],
    ['rooms for a reservation', 'reservation', null, ['11 (Suite)', '12 (Suite)', '21 (Suite)']],
    ['rooms of a building', '', 8, ['21 (Suite)']],
  ])('offers %s', async (_what, filter, building, offered) => {
    Object.assign(host, { filter, building });
    await arrive();
    expect(texts(await type(''))).toEqual(offered);
  });
});
