/*
 * Resets the 2-factor authentication of one user, who is chosen in two steps: first the customer,
 * then one of that customer's users. The customers are loaded once at the start, and the users
 * again after each choice of a customer. Both ids are required, and the button is disabled while
 * the editor reports the form as invalid or is saving. The editor sends the form's values and
 * shows a notice after success.
 */
import { Component, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { NoticeService } from '../core/notices/notice.service';
import { LoadedList } from '../core/requests/loaded-list';
import { required } from '../shared/forms/controls';
import { Editor } from '../shared/forms/editor';
import { formParts } from '../shared/forms/form-parts';
import { TfaResetAdminService } from './tfa-reset-admin.service';
import type { ResetCustomer, ResetUser, TfaResetRequest } from './tolvi-admin.model';

@Component({
  selector: 'app-tfa-reset',
  imports: [formParts],
  template: `
    <app-page heading="Reset 2-factor Authentication">
      <form [formGroup]="form" [appForm]="editor">
        <section>
          <p>
            2-Factor Auth is an important security point! Please double+triple check that the request is coming from the
            actual user and that you select the correct user to reset below.
          </p>
          <p><strong>This can not be reversed</strong></p>
          <div class="field-row">
            <app-select-field
              class="wide"
              label="Customer"
              optionValue="customerId"
              optionText="customerName"
              [control]="form.controls.resetCustomerId"
              [options]="customers"
              (chosen)="customerSelected()"
            />
            <app-select-field
              class="wide"
              label="User"
              optionValue="userId"
              optionText="userName"
              [control]="form.controls.resetUserId"
              [options]="users"
            />
          </div>
          <button matButton="filled" [disabled]="editor.invalid() || editor.saving()">Reset</button>
        </section>
      </form>
    </app-page>
  `,
  styles: ':host { display: block; max-width: 34rem; margin-inline: auto; }',
})
export class TfaResetComponent {
  readonly #service = inject(TfaResetAdminService);
  readonly #notices = inject(NoticeService);

  /**
   * Both lists come from the same operation. An empty body asks for the customers, and a
   * `resetCustomerId` for that customer's users, so the row type must be given by hand to match
   * the body.
   */
  readonly customers = new LoadedList(() => this.#service.getResetLists<ResetCustomer>({}));
  readonly users = new LoadedList((resetCustomerId: number) =>
    this.#service.getResetLists<ResetUser>({ resetCustomerId }),
  );
  readonly form = new FormGroup({ resetCustomerId: required<number>(), resetUserId: required<number>() });
  readonly editor = new Editor({
    form: this.form,
    // The controls can be null, but the request needs both ids. The cast relies on the required
    // fields being filled before the editor saves.
    save: (values) => this.#service.resetTfa(values as TfaResetRequest),
    next: () => ({}),
    saved: () => void this.#notices.show('2-Factor Auth Reset'),
  });

  constructor() {
    this.customers.load();
  }

  customerSelected(): void {
    // Without this, a user of the previous customer could stay selected under the new one, and the
    // request would combine ids that don't belong together. The required field is empty again, so
    // a user must be chosen anew.
    this.form.controls.resetUserId.reset();
    // Removes the previous customer's users before the new ones arrive, so that they aren't
    // offered in the meantime.
    this.users.clear();
    // The value is read from the control, which holds the new customer when the select field
    // reports the choice.
    this.users.load(this.form.controls.resetCustomerId.value!);
  }
}
