/*
 * Shows the sharing fields for a form that the parent owns, so the parent reads the choices from
 * its own form. The form's value is followed as a signal, which decides what is visible and when
 * the list of users is requested. Which controls are enabled is not decided here but by the form's
 * own subscriptions.
 */
import { booleanAttribute, Component, computed, effect, inject, input } from '@angular/core';
import { map } from 'rxjs';

import { LoadedList } from '../../core/requests/loaded-list';
import { LoginService } from '../../core/session/login.service';
import { controlValue } from '../../shared/fields/field';
import { formParts } from '../../shared/forms/form-parts';
import { byText } from '../../shared/lists/by-text';
import { maySignIn } from '../../shared/pickers/active-users';
import { ReportShareStatus } from '../report.model';
import { ReportsService } from '../reports.service';
import type { SharingForm } from './sharing';

/** The fields for sharing a pivot report: with whom, and how. */
@Component({
  selector: 'app-report-sharing',
  imports: [formParts],
  template: `
    @let fields = form().controls;
    <div class="switches">
      <mat-slide-toggle [formControl]="fields.shareWithUsers">Share with users</mat-slide-toggle>
      @if (isShared() && notifies()) {
        <mat-checkbox [formControl]="fields.isNotify">Notify Users</mat-checkbox>
      }
    </div>
    @if (isShared()) {
      <div class="field-row">
        <app-select-field
          class="wide"
          label="Choose users"
          multiple
          [control]="fields.sharedusers"
          [options]="shareUsersList"
        />
        <app-select-field
          class="wide"
          label="Share the report as"
          hint="These users can make their own reports from this template. They see only the records that they may see."
          [control]="fields.sharestatusId"
          [options]="kinds"
        />
        @if (isNotifying()) {
          <app-text-field class="wide" label="Notiication Message" [control]="fields.notificationmessage" />
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.75rem;
    }
    .switches {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0 1.5rem;
      min-height: 2.5rem;
    }
  `,
})
export class ReportSharingComponent {
  readonly #login = inject(LoginService);
  readonly #service = inject(ReportsService);

  readonly form = input.required<SharingForm>();
  /** Whether the users can be notified. */
  readonly notifies = input(false, { transform: booleanAttribute });

  /**
   * Takes the input itself, not its value, because a required input can't be read yet while the
   * component is constructed.
   */
  readonly #entered = controlValue(this.form);
  protected readonly isShared = computed(() => this.#entered().shareWithUsers);
  /**
   * Can still be true after sharing is switched off. The template therefore asks for it only
   * inside the block for shared reports.
   */
  protected readonly isNotifying = computed(() => this.#entered().isNotify);
  protected readonly kinds = [
    { value: ReportShareStatus.template, text: 'Share as template' },
    { value: ReportShareStatus.report, text: 'Share as report' },
  ];
  /**
   * Leaves out the signed-in user. Users who may not sign in are offered only if they are already
   * selected; otherwise the field would have no text for them. The selection is read when the
   * reply arrives, so it must be set by then. A user with neither a first nor a last name is
   * listed by `userName`, and sorting uses the text that is shown.
   */
  protected readonly shareUsersList = new LoadedList(() =>
    this.#service.getShareUsersListByCustomer().pipe(
      map(({ employeeDetails = [] }) =>
        employeeDetails
          .filter(({ userId }) => userId !== this.#login.user.userId)
          .filter((user) => maySignIn(user) || this.form().controls.sharedusers.value?.includes(user.userId))
          .map(({ userId, firstName, lastName, userName }) => ({
            value: userId,
            text: `${firstName} ${lastName}`.trim() || userName,
          }))
          .sort(byText(({ text }) => text)),
      ),
    ),
  );

  constructor() {
    // Waits until sharing is on, so that the users aren't requested for a report that stays
    // private. This also covers a form in which the parent turns the switch on.
    effect(() => {
      if (this.isShared()) this.shareUsersList.load();
    });
  }
}
