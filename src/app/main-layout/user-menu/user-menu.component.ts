/*
 * Holds the state and actions of the account menu. The notification switch goes through a
 * `FieldEditor`, which reads the user from the session and saves through the config service. The
 * pause of push messages bypasses that editor: two signals are filled from the device's
 * preferences at the start, change at once when the user chooses a duration, and are read again
 * from the device if the request fails. The actions that leave the menu close it first and then
 * open a dialog or sign out.
 */
import { Component, inject, signal } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { Router } from '@angular/router';
import { Preferences } from '@capacitor/preferences';

import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import type { SessionUser } from '../../core/session/session.model';
import { isOn } from '../../core/stored-values.model';
import { UserConfigService } from '../../core/user-config.service';
import { shownDate } from '../../shared/dates/shown-date.model';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { Leaving } from '../../shared/dialogs/may-leave';
import { PopoverComponent } from '../../shared/dialogs/popover.component';
import { FinishedChoiceDirective } from '../../shared/fields/finished-choice.directive';
import { selectParts } from '../../shared/fields/select-parts';
import { preset } from '../../shared/forms/controls';
import { FieldEditor } from '../../shared/forms/field-editor';
import { UnsavedEntryComponent } from '../../shared/forms/unsaved-entry.component';
import { buttonParts } from '../../shared/page/button-parts';
import { PushNotificationService } from '../push/push-notification.service';
import { UserSettingsComponent } from './user-settings.component';

/**
 * The import stands inside a function, so the code of the dialog is fetched when that function is
 * called and not together with the menu.
 */
const resetPasswordFormDialog = lazyDialog(() => import('../../login/reset-password-form.dialog'));
const twoFactorAuthUpdateDialog = lazyDialog(() => import('../../login/two-factor-auth-update.dialog'));

/**
 * `updateSnooze` passes the minutes on unchanged, so "None" reaches the push service as -10 and
 * not as 0.
 */
const timeFrames = [
  { minutes: -10, label: 'None' },
  { minutes: 30, label: '30 minutes' },
  { minutes: 60, label: '1 hour' },
  { minutes: 120, label: '2 hours' },
  { minutes: 240, label: '4 hours' },
  { minutes: 1440, label: '1 day' },
  { minutes: 10_080, label: '7 days' },
];

/** The menu of the user's account. Each change is saved at once, and undone if that fails. */
@Component({
  selector: 'app-user-menu',
  imports: [
    buttonParts,
    FinishedChoiceDirective,
    MatFormFieldModule,
    MatSlideToggle,
    PopoverComponent,
    ReactiveFormsModule,
    selectParts,
    UnsavedEntryComponent,
    UserSettingsComponent,
  ],
  templateUrl: './user-menu.component.html',
  styleUrl: './user-menu.component.scss',
})
export class UserMenuComponent {
  readonly #config = inject(UserConfigService);
  readonly #dialogs = injectDialogs();
  readonly #leaving = inject(Leaving);
  readonly #notices = inject(NoticeService);
  readonly #push = inject(PushNotificationService);
  readonly #router = inject(Router);
  readonly login = inject(LoginService);
  readonly dialog = injectDialog();

  readonly timeFrames = timeFrames;
  protected readonly notificationFlag = preset(false);
  protected readonly notifications = new FieldEditor({
    form: new FormGroup({ notificationFlag: this.notificationFlag }),
    // The stored flag is turned into a boolean here, because the control behind the switch holds
    // one.
    values: ({ notificationFlag }: SessionUser) => ({ notificationFlag: isOn(notificationFlag) }),
    shown: () => this.login.user,
    // The request also contains the channel, so the newest settings are loaded first.
    load: () => this.#config.getNewestUser(),
    save: ({ notificationFlag }, stored) => this.#config.updateNotification(notificationFlag, stored!.channelPref),
  });
  /**
   * The chosen duration in minutes. The end of the pause is kept separately in `snoozeResume`,
   * because the duration alone doesn't tell when the pause began.
   */
  readonly snoozeTime = signal(0);
  readonly snoozeResume = signal('');
  readonly showSettings = signal(false);

  constructor() {
    void this.#readSnooze();
  }

  /** The time at which paused push messages start again. Empty if they aren't paused. */
  resumes(): string {
    const end = new Date(this.snoozeResume());
    // The comparison is negated on purpose: an empty text gives an invalid date whose time is NaN,
    // and every comparison with NaN is false. So no pause and a past end both return here, whereas
    // a test with `<=` would let the invalid date through.
    if (!(end.getTime() > Date.now())) return '';
    // An end later today is shown as a time only. After a choice of 7 days the end falls on
    // another date, so the longer form is used.
    const today = end.toDateString() === new Date().toDateString();
    return shownDate(end, today ? 'time' : 'longMoment');
  }

  /**
   * Shows the choice before the server has answered. The end of the pause comes from the answer,
   * so `snoozeResume` keeps its former value until then.
   */
  updateSnooze(minutes: number): void {
    this.snoozeTime.set(minutes);
    this.#push.snoozeNotifications(minutes).subscribe({
      next: (end) => this.snoozeResume.set(end),
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        // The signal already holds the rejected choice, so both values are taken from the device
        // again.
        void this.#readSnooze();
      },
    });
  }

  openDialog(): void {
    this.dialog.close();
    void this.#dialogs.open(resetPasswordFormDialog);
  }

  openTFA(): void {
    this.dialog.close();
    void this.#dialogs.open(twoFactorAuthUpdateDialog);
  }

  async logout(): Promise<void> {
    this.dialog.close();
    // Unless `maySignOut` agrees, the user stays signed in and on the same page. The menu is
    // already closed by then.
    if (!(await this.#leaving.maySignOut())) return;
    void this.login.logout();
    void this.#router.navigateByUrl('/login');
  }

  /**
   * `Promise.all` keeps the order of the keys, so the first result is the duration and the second
   * the end. A key that was never stored yields null, which becomes 0 or an empty text; a stored
   * "60" becomes the number 60.
   */
  async #readSnooze(): Promise<void> {
    const [setting, end] = await Promise.all(['snoozeSetting', 'snoozeTime'].map((key) => Preferences.get({ key })));
    this.snoozeTime.set(Number(setting!.value ?? 0));
    this.snoozeResume.set(end!.value ?? '');
  }
}
