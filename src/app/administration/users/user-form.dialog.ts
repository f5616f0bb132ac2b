/*
 * Lets an administrator create or change a staff user with their rights, record views and
 * password. The dialog's data decide the mode: with a `user` it edits, without one it starts from
 * `newUser`. The editor fills the form, hashes the password in `prepare`, and then builds and
 * sends the request in `save`. Signals made from the form's changes drive the parts that depend on
 * each other, such as the rights, the chosen views and the warning about them. The checkboxes for
 * rights have no controls of their own and write to the `security` control through `allow` and
 * `selectAll`.
 */
import { Component, computed, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl } from '@angular/forms';

import { CompanySelectComponent } from '../../companies/company-select.component';
import { NoticeService } from '../../core/notices/notice.service';
import { withRows } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { startPage } from '../../core/routing/start-page';
import { digest } from '../../core/session/digest';
import { isUserName } from '../../core/session/session.model';
import { TranslationService } from '../../core/translation.service';
import { UserSecurityService } from '../../core/user-security.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { ContactFieldComponent } from '../../records/contact-field/contact-field.component';
import { injectDialog } from '../../shared/dialogs/dialog';
import { editedRow } from '../../shared/forms/edited-row';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { ListStateComponent } from '../../shared/lists/list-state.component';
import { ListView } from '../../shared/lists/list-view';
import { LocationsService } from '../locations.service';
import type { EmployeeRecord } from './employee-record';
import { EmployeeService } from './employee.service';
import { newUser, userForm, userRequest, userValues } from './user-form';

/** Creates or changes a staff user. Closes with true after saving. */
@Component({
  selector: 'user-form',
  imports: [CompanySelectComponent, ContactFieldComponent, formParts, ListStateComponent],
  templateUrl: './user-form.dialog.html',
  styles: `
    .rights {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(21rem, 100%), 1fr));
      align-items: center;
      column-gap: 1rem;

      span {
        color: var(--mat-sys-on-surface-variant);
        font: var(--mat-sys-body-small);
      }
    }
    .all {
      grid-column: 1 / -1;
      margin-bottom: 0.25rem;
      border-bottom: 1px solid var(--mat-sys-outline-variant);
    }
  `,
})
export class UserFormComponent {
  readonly #notices = inject(NoticeService);
  readonly #security = inject(UserSecurityService);
  readonly #views = inject(RecordViewService);
  readonly employees = inject(EmployeeService);
  readonly locations = inject(LocationsService);
  readonly translate = inject(TranslationService);
  readonly dialog = injectDialog<{ user?: EmployeeRecord }, true>();
  readonly user = this.dialog.data.user;

  readonly form = userForm();
  /**
   * The callbacks use `rights` and `views`, which are declared further down. This works because
   * they run after all fields have been initialized.
   */
  readonly editor = new Editor<ReturnType<typeof userForm>, EmployeeRecord, string, string | null>({
    form: this.form,
    values: userValues,
    captions: () => ({ guestMasterId: 'Contact', companyId: 'Company', security: 'the permissions' }),
    ...editedRow<EmployeeRecord>(
      () => this.user,
      'userId',
      () => this.employees.users.newest(),
    ),
    // An empty password is passed on without hashing, and `userRequest` turns it into null.
    // Otherwise the digest of an empty text would be sent as a new password.
    prepare: ({ password }) => password && digest(password),
    // `password` is the result of `prepare` and replaces the typed text in the values, so the text
    // itself never gets into the request.
    save: (values, stored, password) => {
      const request = userRequest({ ...values, password }, this.rights.rows(), stored);
      return stored ? this.employees.editUser(basedOn(stored, request)) : this.employees.addUser(request);
    },
    saved: (notice) => {
      void this.#notices.show(notice, 'OK', 10_000);
      // The views are loaded again, because they contain the number of their users.
      this.views.load();
      // True tells the opener that something was saved.
      this.dialog.close(true);
    },
  });

  /**
   * A stored user brings the list of rights along. For a new user it comes from the security
   * service, which the constructor asks for it.
   */
  readonly rights = new ListView(this.user ? () => this.user!.security : this.#security.userSecurityList);
  /**
   * `valueChanges` doesn't emit the current value, so the signal needs an initial one until the
   * control changes.
   */
  readonly allowed = toSignal(this.form.controls.security.valueChanges, { initialValue: [] as string[] });
  /**
   * Comparing the counts is enough as long as each allowed name is one of `rights` and occurs
   * once, which `allow` and `selectAll` ensure. It is also true while both lists are empty.
   */
  readonly allAllowed = computed(() => this.allowed().length === this.rights.rows().length);
  /**
   * Builds the kind of object that `startPage` takes. For example, ["recordManager"] becomes {
   * recordManager: 1 }.
   */
  readonly opensAnything = computed(() => startPage(Object.fromEntries(this.allowed().map((name) => [name, 1]))));
  /**
   * "None" comes first and isn't part of the shared list, which stays unchanged.
   */
  readonly channels = withRows(this.employees.notificationTypes, () => [
    none,
    ...this.employees.notificationTypes.rows(),
  ]);
  readonly views = this.#views.customerViews;
  readonly #chosen = toSignal(this.form.controls.lnkcustomerrecordviewId.valueChanges, {
    initialValue: [] as number[],
  });
  readonly chosenViews = computed(() =>
    this.views.rows().filter(({ customerrecordviewId }) => this.#chosen().includes(customerrecordviewId)),
  );
  /**
   * Undefined until the control changes, which `beyondCompany` treats like no company.
   */
  readonly #companyId = toSignal(this.form.controls.companyId.valueChanges);
  /**
   * Views that show more than the company's records. The form warns about them, because a user with a company should be limited
   * to it.
   */
  readonly beyondCompany = computed(() => {
    // Inactive views don't count, even if they are not limited to the company.
    const wider = this.chosenViews().filter(({ active, onlycompanyrecords }) => active && !onlycompanyrecords);
    // An empty text means that there is nothing to warn about.
    if (!this.#companyId() || !wider.length) return '';
    const names = wider.map(({ recordViewName }) => recordViewName).join(', ');
    return `This user sees the guests of all companies, because of these record views: ${names}`;
  });
  readonly yesOrNo = [
    { value: 1, text: 'Yes' },
    { value: 0, text: 'No' },
  ];

  /**
   * Requests the choices that the fields offer. What follows the check for `user` is for new users
   * only.
   */
  constructor() {
    this.employees.getNotificationTypes();
    this.employees.getUserRoles();
    this.employees.getUserDepartments();
    this.locations.getLocations();
    this.views.loadOnce();
    this.translate.availabilityGroups.loadOnce();
    // If a property has no departments, the field must not be required. Otherwise no user could be added.
    effect(() => {
      // The effect runs again when one of these signals changes. An empty list counts only after a
      // successful load, because it is also empty before the reply and after a failure. In those
      // cases the field stays required.
      const { rows, loading, failure } = this.employees.departments;
      if (loading() || failure() || rows().length) return;
      this.form.controls.departmentIds.clearValidators();
      // Removing validators doesn't change the current status. Without this call the field would
      // stay invalid.
      this.form.controls.departmentIds.updateValueAndValidity();
    });
    // Added to the `required` validator from `userForm`, not in place of it.
    this.form.controls.userName.addValidators(signsInOr(this.user?.userName));
    if (this.user) return;
    // Sets just the four fields in `newUser` and leaves the others at their initial values.
    this.form.patchValue(newUser);
    this.#security.getUserSecurity();
  }

  allow(name: string, isAllowed: boolean): void {
    // The name is taken out first in both cases, so allowing a right twice doesn't list it twice.
    const others = this.allowed().filter((allowedName) => allowedName !== name);
    this.#give(isAllowed ? [...others, name] : others);
  }

  selectAll(isAllowed: boolean): void {
    this.#give(isAllowed ? this.rights.rows().map(({ securityOptionName }) => securityOptionName) : []);
  }

  /** The default view must be one of the chosen views. */
  viewsChosen(): void {
    const byDefault = this.form.controls.lnkdefaultcustomerrecordviewId;
    // For example, if view 9 is the default and only 4 and 5 remain chosen, the default becomes
    // null.
    if (!this.#chosen().includes(byDefault.value!)) byDefault.setValue(null);
  }

  #give(names: string[]): void {
    // A value set from code doesn't make a control dirty, so the change must be marked here.
    this.form.controls.security.markAsDirty();
    // Sorting makes the value independent of the order of clicks, and it matches the order from
    // `userValues`. It happens in place, which is fine because both callers pass a new array.
    this.form.controls.security.setValue(names.sort());
  }
}

/**
 * The user name must be valid for signing in. A name that is stored `already` stays valid, because other systems may use it.
 */
const signsInOr =
  (already?: string) =>
  ({ value }: AbstractControl<string | null>) =>
    value === already || isUserName(value ?? '') ? null : { email: true };

/**
 * The id 0 is also what `newUser` and `employeeRecord` use if no channel is set.
 */
const none = { refNotificationTypeId: 0, refNotificationTypeDescription: 'None' };
