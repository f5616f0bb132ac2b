/*
 * Loads the staff and the choices for the user form, and saves staff users. The lists stay in this
 * singleton, and their get methods load them once for all callers. Users from the server go
 * through `employeeRecord` before they enter `users`. After a save the service changes that list
 * itself, so that the user page is current without another request.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';

import type { Country } from '../../companies/company.model';
import type { NotificationChannel } from '../../core/channels.model';
import { AppServerService } from '../../core/requests/app-server.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { versionOf } from '../../core/requests/version.model';
import { LoginService } from '../../core/session/login.service';
import { listedIds } from '../../core/stored-values.model';
import type { Department } from '../../core/users.service';
import { type EmployeeRecord, employeeRecord, expiredLast, expiry } from './employee-record';
import type { ListedEmployee, UserRole } from './employee.model';
import type { EmployeeRequest } from './user-form';

/** Requests for managing the customer's staff, and the lists for the user form. */
@Injectable({ providedIn: 'root' })
export class EmployeeService {
  readonly #appServer = inject(AppServerService);
  readonly #login = inject(LoginService);

  /**
   * The rows are converted records and not the server's own format, so code that adds rows must
   * convert them too.
   */
  readonly users = new LoadedList(() => this.#askForUsers());
  readonly notificationTypes = new LoadedList(() =>
    this.#appServer.getURL<NotificationChannel[]>('/customerMessage/fetchAllNotificationType/'),
  );
  readonly userRoles = new LoadedList(() => this.#appServer.getURL<UserRole[]>('/employee/getRoles/'));
  readonly departments = new LoadedList(() =>
    this.#appServer.query<Department[]>('/employee/getDepartments/', { customerId: this.#login.user.customerId }),
  );
  readonly countryList = new LoadedList(() => this.#appServer.getURL<Country[]>('/country/getCountryList/'));

  getUsers(): void {
    this.users.loadOnce();
  }

  getNotificationTypes(): void {
    this.notificationTypes.loadOnce();
  }

  getUserRoles(): void {
    this.userRoles.loadOnce();
  }

  getUserDepartments(): void {
    this.departments.loadOnce();
  }

  getCountryList(): void {
    this.countryList.loadOnce();
  }

  /**
   * Both save requests return the text of the notice. They don't add the signed-in user's id, because `userId` is the edited
   * user.
   */
  addUser(record: EmployeeRequest): Observable<string> {
    // The customer id is added here, because the form's request has none for a new user.
    const body = { ...record, customerId: this.#login.user.customerId };
    return this.#appServer.post<{ response?: ListedEmployee[] }>('/employee/newEmployee/', body, true).pipe(
      map(({ response = [] }) => {
        // After a failed load the list has no reliable rows, and adding one would make the new
        // user look like the only one. The whole list is therefore requested again.
        if (this.users.failure()) this.users.retry();
        else this.users.set(expiredLast([...this.users.rows(), ...response.map(employeeRecord)]));
        return 'User Added';
      }),
    );
  }

  /**
   * The reply has no user in it, so the changed row is built from the request.
   */
  editUser(record: EmployeeRequest): Observable<string> {
    return this.#appServer
      .update<{ openTasks?: number } | null>('/employee/update/', record, versionOf(record), true)
      .pipe(
        map((reply) => {
          // The request and the list differ in some fields, so these are set after `...record`.
          // The digest of a new password must not stay in the list, `expired` is derived from the
          // new date, and ids such as [4, 9] become ["4", "9"] again. The default view has another
          // name in the request. Without that last line, the form would show the previous default
          // view when it opens again.
          const saved = (user: EmployeeRecord): EmployeeRecord => ({
            ...user,
            ...record,
            ...expiry(record.expiration),
            password: null,
            availableFor: listedIds(record.availableFor).map(String),
            defaultcustomerrecordviewId: record.lnkdefaultcustomerrecordviewId,
          });
          // The user keeps the same position, even if `expired` changed.
          this.users.set(this.users.rows().map((user) => (user.userId === record.userId ? saved(user) : user)));
          // A null reply or one without `openTasks` counts as 0, which gives the short notice.
          const left = Number(reply?.openTasks ?? 0);
          if (!left) return 'User Updated';
          // For example, 1 gives "one open task" and 3 gives "3 open tasks".
          const tasks = left === 1 ? 'one open task' : `${left} open tasks`;
          return `User Updated. Nobody is responsible for ${tasks} any more. Use "Show Me" in the task filter to find them.`;
        }),
      );
  }

  /**
   * A reply without `employeeDetails` gives an empty list.
   */
  #askForUsers(): Observable<EmployeeRecord[]> {
    return this.#appServer
      .getURL<{ employeeDetails?: ListedEmployee[] }>(`/employee/getList/?customerId=${this.#login.user.customerId}`)
      .pipe(map(({ employeeDetails = [] }) => expiredLast(employeeDetails.map(employeeRecord))));
  }
}
