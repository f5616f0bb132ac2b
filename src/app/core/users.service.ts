/*
 * Loads the customer's staff, departments and message channels through the app server and offers
 * them as lists that are filled on request. Each loader takes the customer or role from the
 * signed-in user where its request needs them. The channels pass through one more step, which
 * drops those that the configuration switches off. Password changes and the password policy bypass
 * the lists and go straight to the server.
 */
import { computed, inject, Injectable } from '@angular/core';
import { map, type Observable, tap } from 'rxjs';

import type { NotificationChannel } from './channels.model';
import { ConfigService } from './config.service';
import { NoticeService } from './notices/notice.service';
import { AppServerService } from './requests/app-server.service';
import { LoadedList } from './requests/loaded-list';
import { LoginService } from './session/login.service';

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

/**
 * Positions count from 1, because the filter compares them with `index + 1`.
 */
const faxPosition = 12;
/**
 * These are removed together when `SETTINGS_GUESTCHAT` is off.
 */
const pushPositions = [1, 4, 6, 7, 10, 11];

/** The customer's staff, departments and message channels, each loaded once per sign-in. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  readonly #appServer = inject(AppServerService);
  readonly #config = inject(ConfigService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);

  /**
   * The callback runs when the request completes, so a failed request doesn't run it. An answer
   * without `employeeDetails` gives an empty list.
   */
  readonly staff = new LoadedList((callback?: () => void) =>
    this.#appServer
      .getURL<{ employeeDetails: EmployeeRecord[] }>(`/employee/getList/?customerId=${this.#login.user.customerId}`)
      .pipe(
        map(({ employeeDetails = [] }) => employeeDetails),
        tap({ complete: callback }),
      ),
  );
  readonly userList = this.staff.stream;
  readonly departments = new LoadedList(() =>
    this.#appServer.getURL<Department[]>(`/management/getCustomersDepartments/${this.#login.user.customerId}`),
  );
  /** The departments to which tasks can belong. */
  readonly taskDepartments = new LoadedList(() => {
    const { customerId, roleId } = this.#login.user;
    const request = { customerId, getTaskDepartments: 1, roleId };
    return this.#appServer.query<Department[]>('/user/getDepartmentsForCustomer/', request);
  });
  /**
   * `tap` shows the failure as a notice but doesn't swallow it, so the list still receives the
   * error.
   */
  readonly #channels = new LoadedList(() =>
    this.#appServer
      .getURL<NotificationChannel[]>('/customerMessage/fetchAllNotificationType/')
      .pipe(tap({ error: (failure: unknown) => this.#notices.failed(failure) })),
  );
  /** The channels that the customer uses. A channel is identified by its position in the server's list. */
  readonly #offered = computed(() => {
    const removed = this.#config.isOn('UI_ENABLEFAX') ? [] : [faxPosition];
    if (!this.#config.isOn('SETTINGS_GUESTCHAT')) removed.push(...pushPositions);
    // Tests the index in the complete list, so all removals must happen in this one pass. If the
    // fax is off and the chat is on, `removed` is [12] and only index 11 is dropped. Removing
    // channels in two passes would shift the positions for the second one.
    return this.#channels.rows().filter((_channel, index) => !removed.includes(index + 1));
  });

  get users(): EmployeeRecord[] {
    return this.staff.rows();
  }

  /** The channels that the customer uses. It reads a signal, so templates follow its changes. */
  get notificationTypes(): NotificationChannel[] {
    return this.#offered();
  }

  get(callback?: () => void): void {
    this.staff.loadOnce(callback);
  }

  /** @public No page asks for this. */
  getDepartments(): void {
    this.departments.loadOnce();
  }

  getTaskDepartments(): void {
    this.taskDepartments.loadOnce();
  }

  getNotificationTypes(): void {
    this.#channels.loadOnce();
  }

  /**
   * The callback receives the server's `mess` from a successful answer. A failed request only
   * shows a notice. The user name is set after the spread, so it is the one of the signed-in user.
   */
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
}
