import { inject, Injectable, signal, untracked } from '@angular/core';
import { map, type Observable, takeWhile, tap } from 'rxjs';

import { AppServerService } from './app-server.service';
import { CallBlockRegistry } from './call-block-registry';
import type { NotificationChannel } from './channels.model';
import { ConfigService, type CustomerConfigMap } from './config.service';
import { LoadedList } from './loaded-list';
import { LoginService } from './login.service';
import { NoticeService } from './notices/notice.service';
import { expectLists, expectNumbers } from './replies';

expectLists({ '/getList': 'employeeDetails', security: 'security' });
expectNumbers('activeFlag systemaccess isinvoicepayee notificationFlag configOverride allowed');

export interface EmployeeRecord {
  userId: number;
  userName: string;
  firstName: string;
  lastName: string;
  departmentIds: string;
  activeFlag: number;
  expiration: string | null;
  [field: string]: unknown;
}

export interface Department {
  refDepartmentid: number;
  Description: string;
}

export interface PasswordPolicyEntry {
  key: string;
  value: number | string;
}

const faxPosition = 12;
const pushPositions = [1, 4, 6, 7, 10, 11];

/** The customer's staff, departments and message channels, each loaded once per sign-in. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  readonly #appServer = inject(AppServerService);
  readonly #callBlocks = inject(CallBlockRegistry);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  users: EmployeeRecord[] = [];
  /** The users, and whether they have come. */
  readonly staff = new LoadedList((callback?: () => void) =>
    this.#appServer
      .getURL<{ employeeDetails: EmployeeRecord[] }>(`/employee/getList/?customerId=${this.#login.user.customerId}`)
      .pipe(
        map(({ employeeDetails = [] }) => (this.users = employeeDetails)),
        tap({ complete: callback }),
      ),
  );
  readonly userList = this.staff.stream;
  departments: Department[] = [];
  /** Those that tasks can belong to. */
  readonly taskDepartments = new LoadedList(() => {
    const { customerId, roleId } = this.#login.user;
    const request = { customerId, getTaskDepartments: 1, roleId };
    return this.#appServer.query<Department[]>('/user/getDepartmentsForCustomer/', request);
  });
  readonly #channels = signal<NotificationChannel[]>([]);

  /** Reading it in a template or computation follows its changes. */
  get notificationTypes(): NotificationChannel[] {
    return this.#channels();
  }
  set notificationTypes(channels: NotificationChannel[]) {
    this.#channels.set(channels);
  }

  constructor() {
    this.#login.sessionEnded.subscribe(() => {
      this.users = [];
      this.departments = [];
      this.notificationTypes = [];
    });
  }

  /** Asks again only after a failure. */
  get(callback?: () => void): void {
    if (this.#callBlocks._users.getCalled && !untracked(this.staff.failure)) return;
    this.#callBlocks._users.getCalled = true;
    this.staff.load(callback);
  }

  /** @public No page asks for this. */
  getDepartments(): void {
    if (this.#callBlocks._users.departmentsCalled) return;
    this.#callBlocks._users.departmentsCalled = true;
    this.departments = [];
    this.#appServer
      .getURL<Department[]>(`/management/getCustomersDepartments/${this.#login.user.customerId}`)
      .subscribe({ next: (list) => (this.departments = list), error: (failure: unknown) => console.error(failure) });
  }

  getTaskDepartments(): void {
    if (this.#callBlocks._users.taskDepartmentsCalled && !untracked(this.taskDepartments.failure)) return;
    this.#callBlocks._users.taskDepartmentsCalled = true;
    this.taskDepartments.load();
  }

  getNotificationTypes(): void {
    if (this.#callBlocks._users.notificationTypesCalled) return;
    this.#callBlocks._users.notificationTypesCalled = true;
    this.notificationTypes = [];
    this.#appServer.getURL<NotificationChannel[]>('/customerMessage/fetchAllNotificationType/').subscribe({
      next: (channels) => this.#offerChannels(channels),
      error: (failure: unknown) => {
        this.#callBlocks._users.notificationTypesCalled = false;
        this.#notices.failed(failure);
      },
    });
  }

  changePassword(body: { currentPassword: string; newPassword: string }, callback: (answer: string) => void): void {
    const { userName } = this.#login.user;
    this.#appServer.post<{ mess: string }>('/employee/changePassword/', { ...body, username: userName }).subscribe({
      next: ({ mess }) => callback(mess),
      error: (failure: unknown) => this.#notices.failed(failure),
    });
  }

  getPasswordPolicy(): Observable<PasswordPolicyEntry[]> {
    return this.#appServer.getURL(`/security/getPassPolicy/${this.#login.user.customerId}`);
  }

  /** The channels are told apart by their place in the server's list. */
  #offerChannels(channels: NotificationChannel[]): void {
    const offer = (config: CustomerConfigMap | undefined) => {
      const removed = Number(config?.['UI_ENABLEFAX']?.value) ? [] : [faxPosition];
      if (config && Number(config['SETTINGS_GUESTCHAT']?.value) !== 1) removed.push(...pushPositions);
      this.notificationTypes = channels.filter((_channel, index) => !removed.includes(index + 1));
    };
    this.#config.settingUpdate.pipe(takeWhile((config) => !config, true)).subscribe(offer);
  }
}
