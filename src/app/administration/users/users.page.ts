/*
 * Lists the staff users with a search text and sortable columns, and opens the user form for a new
 * or an existing user. The constructor starts both requests through the employee service, whose
 * users and departments then feed the list and the department names. The small text functions also
 * serve as sort keys, so that sorting follows the text they return.
 */
import { Component, computed, inject } from '@angular/core';

import { listedIds } from '../../core/stored-values.model';
import { shownDate } from '../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import type { EmployeeRecord } from './employee-record';
import { EmployeeService } from './employee.service';

const userFormDialog = lazyDialog(() => import('./user-form.dialog'));

/**
 * A missing systemaccess counts as access, because null and undefined become 1.
 */
const hasAccess = ({ systemaccess }: EmployeeRecord) => Number(systemaccess ?? 1) === 1;
const nameOf = ({ firstName, lastName }: EmployeeRecord) => `${firstName ?? ''} ${lastName ?? ''}`;

/**
 * The order decides: an expired user is Expired even without access, and activeFlag matters only
 * for users with access.
 */
function statusOf(user: EmployeeRecord): string {
  if (user.expired) return 'Expired';
  if (!hasAccess(user)) return 'No console access';
  return Number(user.activeFlag) === 1 ? 'Active' : 'Inactive';
}

/** Lists the customer's staff users. */
@Component({
  selector: 'app-user',
  imports: [listParts],
  templateUrl: './users.page.html',
  styles: `
    .person mat-icon {
      width: 1.25rem;
      height: 1.25rem;
      margin-inline-end: 0.5rem;
      color: var(--mat-sys-on-surface-variant);
      vertical-align: middle;

      &.expired {
        color: var(--mat-sys-error);
      }
    }
  `,
})
export class UsersComponent {
  readonly #dialogs = injectDialogs();
  readonly #employees = inject(EmployeeService);
  readonly departments = this.#employees.departments;
  readonly #departmentNames = computed(
    () => new Map(this.departments.rows().map((department) => [department.refDepartmentid, department.Description])),
  );

  readonly nameOf = nameOf;
  readonly statusOf = statusOf;
  /**
   * An id without a known department yields an empty array, which flatMap drops, so that no stray
   * comma appears.
   */
  readonly departmentsOf = ({ departmentIds }: EmployeeRecord) =>
    listedIds(departmentIds)
      .flatMap((id) => this.#departmentNames().get(id) ?? [])
      .join(', ');
  readonly lastDayOf = ({ expiration }: EmployeeRecord) => shownDate(expiration?.toISO());

  readonly list = new ListView(this.#employees.users, {
    filter: { text: '' },
    // Without a search text every user fits. With one, users without console access are left out
    // even if their name matches.
    fits: (user, { text }) => !text || (hasAccess(user) && contains(text, `${nameOf(user)} ${user.userName}`)),
    sortValues: { name: nameOf, departments: this.departmentsOf, status: statusOf },
    atOnce: 40,
  });

  constructor() {
    this.#employees.getUsers();
    this.#employees.getUserDepartments();
  }

  openDialog(user: EmployeeRecord): void {
    void this.#dialogs.open(userFormDialog, { user });
  }

  async add(): Promise<void> {
    if (!(await this.#dialogs.open(userFormDialog, {}))) return;
    this.list.showAll();
  }
}
