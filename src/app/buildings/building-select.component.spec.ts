/*
 * Runs the building field with simulated services for the server, the login and the record view.
 * The single test follows one field from start to end: a value set before the list arrives gets
 * its name, the full list is offered, and typed text leads to a building and its link.
 */
import { TestBed } from '@angular/core/testing';
import { MatIconTestingModule } from '@angular/material/icon/testing';
import { delay, of, Subject } from 'rxjs';

import { AppServerService } from '../core/requests/app-server.service';
import { LoginService } from '../core/session/login.service';
import { RecordViewService } from '../record-views/record-view.service';
import { BuildingSelectComponent } from './building-select.component';

const buildings = [
  { tagvalueId: 1, valuename: 'West', active: 1 },
  { tagvalueId: 2, valuename: 'East Annex', active: 2 },
  { tagvalueId: 3, valuename: 'East', active: 1 },
];

it('offers all buildings by name, finds only active ones by search, and links to the chosen one', async () => {
  // The delay makes the reply asynchronous, so both fields are created before any building is
  // known.
  const query = vi.fn(() => of(buildings).pipe(delay(0)));
  const login = {
    user: { userId: 1, customerId: 1 },
    may: () => true,
    sessionStarted: new Subject(),
    sessionEnded: new Subject(),
  };
  TestBed.configureTestingModule({
    imports: [MatIconTestingModule],
    providers: [
      { provide: AppServerService, useValue: { query, getURL: () => of({ tagId: 9, tagName: 'House' }) } },
      { provide: LoginService, useValue: login },
      { provide: RecordViewService, useValue: { seesWholeHouse: true } },
    ],
  });
  // This first field is there only to prove that two fields cause a single request.
  TestBed.createComponent(BuildingSelectComponent);
  const fixture = TestBed.createComponent(BuildingSelectComponent);
  const picker = fixture.componentInstance;
  picker.value.set(1);
  await vi.waitFor(() => expect(picker.text()).toBe('West'));
  expect(query).toHaveBeenCalledExactlyOnceWith('/buildings/searchBuildings', {
    active: [1, 2],
    customerId: 1,
    skipLabels: true,
  });
  // Sorted by name, and including East Annex, whose `active` is 2.
  expect(picker.offered(true).choices.map(({ text }) => text)).toEqual(['East', 'East Annex', 'West']);

  // The text matches East and East Annex, but only East has `active` 1. So `takeTyped` selects
  // building 3, and the link ends with its id.
  picker.type('eas');
  picker.takeTyped();
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  expect(element.querySelector('a')!.pathname).toBe('/main/administration/buildings/3');
  expect(element.textContent).toContain('House');
});
