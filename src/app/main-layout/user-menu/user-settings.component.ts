/*
 * Lets users edit their own settings, each group with its own `FieldEditor`, so that language, end
 * of availability and groups are saved independently. All editors read the user from the session
 * through `#shown`, and the template calls `leave` on an editor when its field is finished. The
 * two fields for day and time form one value, so they are completed by `leaveDay` and `leaveTime`
 * before their editor is left. Alongside, the stored switches are requested once and merged into
 * the session's user.
 */
import { Component, computed, inject, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormGroup } from '@angular/forms';
import type { DateTime } from 'luxon';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/session/login.service';
import type { SessionUser, UserConfigEntry } from '../../core/session/session.model';
import { listedIds } from '../../core/stored-values.model';
import { TranslationService } from '../../core/translation.service';
import { UserConfigService } from '../../core/user-config.service';
import { dayAndTime, today, utcAt } from '../../shared/dates/days';
import { DateFieldComponent } from '../../shared/fields/date-field.component';
import { SelectFieldComponent } from '../../shared/fields/select-field.component';
import { TextFieldComponent } from '../../shared/fields/text-field.component';
import { optional, preset } from '../../shared/forms/controls';
import { FieldEditor } from '../../shared/forms/field-editor';
import { ticksDraft } from '../../shared/forms/ticks-draft';
import { UnsavedEntryComponent } from '../../shared/forms/unsaved-entry.component';
import { UserSwitchComponent } from '../../shared/forms/user-switch.component';
import { buttonParts } from '../../shared/page/button-parts';

/** The user's own settings: switches, language and availability. */
@Component({
  selector: 'app-user-settings',
  imports: [
    buttonParts,
    DateFieldComponent,
    SelectFieldComponent,
    TextFieldComponent,
    UnsavedEntryComponent,
    UserSwitchComponent,
  ],
  host: { '(change)': 'settling.unsubscribe()' },
  template: `
    <header>
      <button class="back" matIconButton aria-label="Back to the account" (click)="back.emit()">
        <mat-icon svgIcon="arrow_back" />
      </button>
      <strong>User Settings</strong>
    </header>
    @for (entry of switches(); track entry.userConfigKeyId) {
      <app-user-switch line [entry]="entry">{{ entry.userConfigName }}</app-user-switch>
    }
    <app-select-field
      label="Language"
      optionValue="languageCode"
      optionText="languageName"
      [control]="languageCode"
      [options]="translate.languageList"
      (finished)="language.leave()"
    />
    <app-unsaved-entry [editor]="language" />
    <app-date-field coming label="Available Until" [control]="untilDay" (dayChange)="leaveDay()" />
    <app-text-field type="time" label="Time" [control]="untilTime" (finished)="leaveTime()" />
    <app-unsaved-entry [editor]="until" />
    @if (offersAvailableFor) {
      <app-select-field
        multiple
        label="Available For"
        optionValue="groupId"
        optionText="groupName"
        [control]="availableFor"
        [options]="translate.availabilityGroups"
        (finished)="availability.leave()"
      />
      <app-unsaved-entry [editor]="availability" />
    }
    <button matButton (click)="twoFactor.emit()"><mat-icon svgIcon="password" />Set TFA Preference</button>
  `,
  styleUrl: './user-menu.component.scss',
})
export class UserSettingsComponent {
  readonly #config = inject(UserConfigService);
  readonly #login = inject(LoginService);
  protected readonly translate = inject(TranslationService);
  readonly back = output();
  readonly twoFactor = output();

  /**
   * Evaluated once, when the component is created. The template uses it to leave out the field for
   * the groups together with its editor's messages.
   */
  readonly offersAvailableFor = inject(ConfigService).isOn('WIDGET_SHOWAVAILABLEFOR');
  /**
   * Entries of other types stay in the user's list but get no switch here.
   */
  readonly switches = computed(() =>
    (this.#login.user.userConfig ?? []).filter(({ userConfigType }) => userConfigType === 'boolean'),
  );

  /**
   * A function and not a value, so that the editors get the session's current user with each call,
   * also after `updateUserProperty` has changed it.
   */
  readonly #shown = () => this.#login.user;
  protected readonly languageCode = preset('');
  protected readonly language = new FieldEditor({
    form: new FormGroup({ languageCode: this.languageCode }),
    shown: this.#shown,
    save: ({ languageCode }) => this.translate.saveUserLanguage(languageCode),
  });
  protected readonly untilDay = optional<DateTime>();
  protected readonly untilTime = optional();
  /**
   * One stored moment is edited in two controls. `values` splits it into day and time, and `save`
   * joins them again.
   */
  protected readonly until = new FieldEditor({
    form: new FormGroup({ day: this.untilDay, time: this.untilTime }),
    shown: this.#shown,
    values: ({ availableUntil }) => dayAndTime(availableUntil),
    // Without a day, the empty value of the day itself is passed on and the time is ignored, so
    // clearing the day clears the whole moment.
    save: ({ day, time }) => this.translate.saveUserAvailableUntil(day && utcAt(day, time)),
  });
  protected readonly availableFor = preset<number[]>([]);
  protected readonly availability = new FieldEditor({
    form: new FormGroup({ availableFor: this.availableFor }),
    derived: ['availableFor'],
    drafts: [ticksDraft(this.availableFor, ({ availableFor }: SessionUser) => listedIds(availableFor))],
    shown: this.#shown,
    // Fetches the newest user for this editor, whereas the editors for language and moment work
    // without a `load` step.
    load: () => this.#config.getNewestUser(),
    save: ({ availableFor }) => this.translate.saveUserAvailableFor(availableFor),
  });

  /** Loads the settings. It is cancelled when the user changes something, because the answer may be older than the change. */
  protected readonly settling = this.#config
    .getSettingsObservable()
    .pipe(takeUntilDestroyed())
    .subscribe({ next: (entries) => this.#followStored(entries), error: () => undefined });

  /**
   * Both lists belong to the translation service, so they are requested only while they have no
   * rows. A list that stays empty is requested again each time these settings are opened.
   */
  constructor() {
    if (!this.translate.languageList.rows().length) this.translate.getLnaguageList();
    if (!this.translate.availabilityGroups.rows().length) this.translate.getUserSettingConfigLable();
  }

  /** If the user enters a day without a time, the end of that day is used. */
  protected leaveDay(): void {
    const [day, time] = [this.untilDay, this.untilTime];
    // The time changes in two cases. With a day but no time it becomes 23:59, and without a day it
    // takes over the day's empty value, so no time is left alone. If both are filled, for example
    // with 10:15, the time is kept, and an invalid day changes nothing.
    if (day.valid && !(day.value && time.value)) time.setValue(day.value && '23:59');
    void this.until.leave();
  }

  /**
   * The counterpart of `leaveDay`: a time without a day counts for today, so entering 10:15 alone
   * means today at 10:15. Emptying the time while a day is set brings back 23:59, so the moment is
   * removed through the day and not through the time.
   */
  protected leaveTime(): void {
    const [day, time] = [this.untilDay, this.untilTime];
    if (day.valid && time.value && !day.value) day.setValue(today());
    // Must follow the line above, because it reads the day that may just have been filled in. A
    // time that has a value is never replaced here.
    if (time.valid && day.value && !time.value) time.setValue('23:59');
    void this.until.leave();
  }

  /**
   * Updates the settings on this device. They can be outdated if the page was reloaded before the answer to a change arrived.
   */
  #followStored(entries: UserConfigEntry[]): void {
    // The list on the device decides which entries exist and in which order. Only their values are
    // taken over: an entry missing from the answer keeps its value, and one that exists only in
    // the answer is ignored.
    const { userConfig = [] } = this.#login.user;
    const followed = userConfig.map((kept) => {
      const stored = entries.find(({ userConfigKeyId }) => userConfigKeyId === kept.userConfigKeyId) ?? kept;
      return { ...kept, userConfigValue: stored.userConfigValue };
    });
    // Compares as text, so a stored "1" and a kept 1 count as equal. The place fits both lists,
    // because `map` keeps length and order.
    const differs = ({ userConfigValue }: UserConfigEntry, place: number) =>
      String(userConfigValue) !== String(userConfig[place]!.userConfigValue);
    // The session is written only if at least one value differs, so an answer without news causes
    // no update.
    if (followed.some(differs)) this.#login.updateUserProperty('userConfig', followed);
  }
}
