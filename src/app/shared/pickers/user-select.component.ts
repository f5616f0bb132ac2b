import { booleanAttribute, Component, inject, input, output } from '@angular/core';

import { type EmployeeRecord, UsersService } from '../../core/users.service';
import { maySignIn } from './active-users';
import { Picker } from './picker';
import { PickerComponent } from './picker.component';

/** A picker for a member of staff. Its value is the `userId`, and its caption is the `tagName` of its `tag`. */
@Component({
  selector: 'app-user-select',
  imports: [PickerComponent],
  template: `<app-picker label="User" noneText="None" [picker]="this" />`,
})
export class UserSelectComponent extends Picker<EmployeeRecord> {
  readonly #users = inject(UsersService);

  /** Offers only users who can still sign in. */
  readonly active = input(false, { transform: booleanAttribute });
  readonly selectedUsername = output<string | null>();

  readonly list = this.#users.staff;

  constructor() {
    super();
    this.#users.get();
  }

  protected choiceOf({ userId, userName, firstName, lastName }: EmployeeRecord) {
    const name = `${firstName} ${lastName}`;
    const text = `${name} (${userName})`;
    return { id: userId, text, name: userName, words: `${userName}|${text}` };
  }

  protected override offers(user: EmployeeRecord): boolean {
    return !this.active() || maySignIn(user) || Number(user.userId) === Number(this.value());
  }

  protected override picked(user: EmployeeRecord | null): void {
    this.selectedUsername.emit(user?.userName ?? null);
  }
}
