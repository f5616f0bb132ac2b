import { Injectable } from '@angular/core';

const flags = () => ({
  _config: { getCalled: false },
  _guests: { filterCalled: false },
  _rooms: { getCalled: false },
  _users: { getCalled: false, departmentsCalled: false, taskDepartmentsCalled: false, notificationTypesCalled: false },
  _userConfig: { getCalled: false },
  _invoice: { getListWithDataCalled: false },
});

/** One flag for each shared list that is loaded once per sign-in; its owner sets it before the first load. */
@Injectable({ providedIn: 'root' })
export class CallBlockRegistry {
  readonly _config = flags()._config;
  readonly _guests = flags()._guests;
  readonly _rooms = flags()._rooms;
  readonly _users = flags()._users;
  readonly _userConfig = flags()._userConfig;
  readonly _invoice = flags()._invoice;

  resetCallBlocks(): void {
    Object.entries(flags()).forEach(([group, cleared]) =>
      Object.assign(this[group as keyof typeof this] as object, cleared),
    );
  }
}
