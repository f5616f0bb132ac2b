import type { Subscription } from 'rxjs';
import { Component, inject, linkedSignal, output } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { withTicks } from '../../core/newest';
import { NoticeService } from '../../core/notices/notice.service';
import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import type { UserConfigEntry } from '../../core/session.model';
import { isOn, listedIds } from '../../core/stored-values.model';
import { TranslationService } from '../../core/translation.service';
import { UserConfigService } from '../../core/user-config.service';
import { localMinute, utcMoment } from '../../shared/dates/days';
import { selectParts } from '../../shared/forms/select-parts';

/** The user's own switches, language and availability. */
@Component({
  selector: 'app-user-settings',
  imports: [MatButton, MatFormFieldModule, MatIcon, MatIconButton, MatInput, MatSlideToggle, selectParts],
  template: `
    <header>
      <button class="back" matIconButton aria-label="Back to the account" (click)="back.emit()">
        <mat-icon svgIcon="arrow_back" />
      </button>
      <strong>User Settings</strong>
    </header>
    @for (entry of switches(); track entry.userConfigKeyId) {
      <mat-slide-toggle
        class="line"
        [checked]="entry.on"
        [title]="entry.userConfigDesc"
        (change)="changeOption($event.checked, entry)"
      >
        {{ entry.userConfigName }}
      </mat-slide-toggle>
    }
    <mat-form-field>
      <mat-label>Language</mat-label>
      <mat-select [value]="languageCode()" (selectionChange)="updateLanguage($event.value)">
        @for (language of languages(); track language.languageCode) {
          <mat-option [value]="language.languageCode">{{ language.languageName }}</mat-option>
        }
      </mat-select>
      @if (translate.languageList.failure()) {
        <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
      }
    </mat-form-field>
    <mat-form-field>
      <mat-label>Available Until</mat-label>
      <input
        matInput
        type="datetime-local"
        [value]="availableUntil()"
        #until
        (blur)="updateAvailableUntil(until)"
        (keydown.enter)="until.blur()"
      />
    </mat-form-field>
    @if (offersAvailableFor) {
      <mat-form-field>
        <mat-label>Available For</mat-label>
        <mat-select multiple [value]="availableFor()" (selectionChange)="updateAvailableFor($event.value)">
          @for (group of groups(); track group.groupId) {
            <mat-option [value]="group.groupId">{{ group.groupName }}</mat-option>
          }
        </mat-select>
        @if (translate.availabilityGroups.failure()) {
          <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
        }
      </mat-form-field>
    }
    <button matButton (click)="twoFactor.emit()"><mat-icon svgIcon="password" />Set TFA Preference</button>
  `,
  styleUrl: './user-menu.component.scss',
})
export class UserSettingsComponent {
  readonly #config = inject(UserConfigService);
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  #asking: Subscription | undefined;
  protected readonly translate = inject(TranslationService);
  readonly back = output();
  readonly twoFactor = output();

  readonly offersAvailableFor = inject(ConfigService).isOn('WIDGET_SHOWAVAILABLEFOR');
  readonly languages = toSignal(this.translate.languages, { requireSync: true });
  readonly groups = toSignal(this.translate.configureGroupLable, { requireSync: true });

  // What is shown runs ahead of what is stored while a change is on its way.
  readonly switches = linkedSignal(() =>
    (this.#login.user.userConfig ?? [])
      .filter(({ userConfigType }) => userConfigType === 'boolean')
      .map((entry) => ({ ...entry, on: isOn(entry.userConfigValue) })),
  );
  readonly languageCode = linkedSignal(() => this.#login.user.languageCode);
  readonly availableUntil = linkedSignal(() => localMinute(this.#login.user.availableUntil));
  readonly availableFor = linkedSignal(() => listedIds(this.#login.user.availableFor));

  readonly #settling = this.#config
    .getSettingsObservable()
    .pipe(takeUntilDestroyed())
    .subscribe({ next: (entries) => this.#followStored(entries), error: () => undefined });

  constructor() {
    if (!this.languages().length) this.translate.getLnaguageList();
    if (!this.groups().length) this.translate.getUserSettingConfigLable();
  }

  /** A reload may have cut off the answer to a change: then this device still keeps the former value. */
  #followStored(entries: UserConfigEntry[]): void {
    const { userConfig = [] } = this.#login.user;
    const followed = userConfig.map((kept) => {
      const stored = entries.find(({ userConfigKeyId }) => userConfigKeyId === kept.userConfigKeyId) ?? kept;
      return { ...kept, userConfigValue: stored.userConfigValue };
    });
    const differs = ({ userConfigValue }: UserConfigEntry, place: number) =>
      String(userConfigValue) !== String(userConfig[place]!.userConfigValue);
    if (followed.some(differs)) this.#login.updateUserProperty('userConfig', followed);
  }

  changeOption(on: boolean, entry: UserConfigEntry): void {
    this.#settling.unsubscribe();
    const show = (shown: boolean) =>
      this.switches.update((switches) =>
        switches.map((each) => (each.userConfigKeyId === entry.userConfigKeyId ? { ...each, on: shown } : each)),
      );
    show(on);
    this.#config.saveSetting(entry, on, () => show(!on));
  }

  updateLanguage(languageCode: string): void {
    this.languageCode.set(languageCode);
    this.translate.saveUserLanguage(languageCode, () => this.languageCode.set(this.#login.user.languageCode));
  }

  updateAvailableUntil(field: HTMLInputElement): void {
    // The last entry may still be on its way.
    const shown = this.availableUntil();
    if (field.validity.badInput) field.value = shown;
    if (field.value === shown) return;
    const stored = localMinute(this.#login.user.availableUntil);
    this.availableUntil.set(field.value);
    this.translate.saveUserAvailableUntil(utcMoment(field.value), () => this.availableUntil.set(stored));
  }

  updateAvailableFor(groupIds: number[]): void {
    const before = listedIds(this.#login.user.availableFor);
    const failed = () => this.availableFor.set(listedIds(this.#login.user.availableFor));
    this.availableFor.set(groupIds);
    this.#asking?.unsubscribe();
    this.#asking = this.#config.getOwnEntry().subscribe({
      next: ({ availableFor: stored = before }) =>
        this.translate.saveUserAvailableFor(withTicks(listedIds(stored as string), before, groupIds), failed),
      error: (failure: unknown) => {
        this.#notices.failed(failure);
        failed();
      },
    });
  }
}
