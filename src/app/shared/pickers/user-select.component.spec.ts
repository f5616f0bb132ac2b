/*
 * Types a text into the picker and checks which user name it emits. The server stub answers at
 * once with three employees, of whom only Ann Bell may still sign in. `active` is set before
 * typing, because `offers` uses it to decide who can be chosen.
 */
import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { AppServerService } from '../../core/requests/app-server.service';
import { LoginService } from '../../core/session/login.service';
import { UserSelectComponent } from './user-select.component';

const employeeDetails = [
  { userId: 1, userName: 'abell', firstName: 'Ann', lastName: 'Bell', activeFlag: 1, expiration: '0000-00-00' },
  { userId: 2, userName: 'gone', firstName: 'Bob', lastName: 'Gone', activeFlag: 0, expiration: null },
  { userId: 3, userName: 'over', firstName: 'Cy', lastName: 'Over', activeFlag: 1, expiration: '2001-01-01' },
];

// `undefined` means that nothing was emitted, since an emptied choice would emit null. "gone"
// fails by its `activeFlag` of 0 and "over" by its expiration in 2001, so "over" is found once
// `active` is false.
it.each([
  ['bell|an', true, 'abell'],
  ['ann be', true, 'abell'],
  ['gone', true, undefined],
  ['over', true, undefined],
  ['over', false, 'over'],
])('"%s", with `active` %s, chooses %s', (typed, active, userName) => {
  TestBed.configureTestingModule({
    providers: [
      { provide: AppServerService, useValue: { getURL: () => of({ employeeDetails }) } },
      { provide: LoginService, useValue: { user: { customerId: 1 }, sessionEnded: new Subject() } },
    ],
  });
  const { componentRef, componentInstance: picker } = TestBed.createComponent(UserSelectComponent);
  componentRef.setInput('active', active);
  let heard;
  picker.selectedUsername.subscribe((name) => (heard = name));
  picker.type(typed);
  picker.takeTyped();
  expect(heard).toBe(userName);
});
