import { Component, computed, inject, output } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatIcon } from '@angular/material/icon';
import { MatInput } from '@angular/material/input';
import { of } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/login.service';
import type { SessionUser, UserConfigEntry } from '../../core/session.model';
import { listedIds } from '../../core/stored-values.model';
import { TranslationService } from '../../core/translation.service';
import { UserConfigService } from '../../core/user-config.service';
import { localMinute, utcMoment } from '../../shared/dates/days';
import { preset } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { selectParts } from '../../shared/forms/select-parts';
import { ticksDraft } from '../../shared/forms/ticks-draft';
import { UnsavedEntryComponent } from '../../shared/forms/unsaved-entry.component';
import { UserSwitchComponent } from '../../shared/forms/user-switch.component';

/** The user's own switches, language and availability. */
@Component({
  selector: 'app-user-settings',
  imports: [
    MatButton,
    MatFormFieldModule,
    MatIcon,
    MatIconButton,
    MatInput,
    ReactiveFormsModule,
    selectParts,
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
    <mat-form-field>
      <mat-label>Language</mat-label>
      <mat-select [formControl]="languageCode" (selectionChange)="language.leave()">
        @for (language of languages(); track language.languageCode) {
          <mat-option [value]="language.languageCode">{{ language.languageName }}</mat-option>
        }
      </mat-select>
      @if (translate.languageList.failure()) {
        <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
      }
    </mat-form-field>
    <app-unsaved-entry [editor]="language" />
    <mat-form-field>
      <mat-label>Available Until</mat-label>
      <input
        matInput
        type="datetime-local"
        #box
        [formControl]="availableUntil"
        (blur)="leaveUntil(box)"
        (keydown.enter)="box.blur()"
      />
    </mat-form-field>
    <app-unsaved-entry [editor]="until" />
    @if (offersAvailableFor) {
      <mat-form-field>
        <mat-label>Available For</mat-label>
        <mat-select multiple [formControl]="availableFor" (selectionChange)="availability.leave()">
          @for (group of groups(); track group.groupId) {
            <mat-option [value]="group.groupId">{{ group.groupName }}</mat-option>
          }
        </mat-select>
        @if (translate.availabilityGroups.failure()) {
          <mat-hint class="list-failed">The list couldn't be loaded</mat-hint>
        }
      </mat-form-field>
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

  readonly offersAvailableFor = inject(ConfigService).isOn('WIDGET_SHOWAVAILABLEFOR');
  readonly languages = toSignal(this.translate.languages, { requireSync: true });
  readonly groups = toSignal(this.translate.configureGroupLable, { requireSync: true });
  readonly switches = computed(() =>
    (this.#login.user.userConfig ?? []).filter(({ userConfigType }) => userConfigType === 'boolean'),
  );

  readonly #own = { shown: () => this.#login.user, load: () => of(this.#login.user) };
  protected readonly languageCode = preset('');
  protected readonly language = new Editor({
    form: new FormGroup({ languageCode: this.languageCode }),
    ...this.#own,
    save: ({ languageCode }) => this.translate.saveUserLanguage(languageCode),
  });
  protected readonly availableUntil = preset('');
  protected readonly until = new Editor({
    form: new FormGroup({ availableUntil: this.availableUntil }),
    ...this.#own,
    values: ({ availableUntil }) => ({ availableUntil: localMinute(availableUntil) }),
    save: ({ availableUntil }) => this.translate.saveUserAvailableUntil(utcMoment(availableUntil)),
  });
  protected readonly availableFor = preset<number[]>([]);
  protected readonly availability = new Editor({
    form: new FormGroup({ availableFor: this.availableFor }),
    derived: ['availableFor'],
    drafts: [ticksDraft(this.availableFor, ({ availableFor }: SessionUser) => listedIds(availableFor))],
    shown: this.#own.shown,
    load: () => this.#config.getNewestUser(),
    save: ({ availableFor }) => this.translate.saveUserAvailableFor(availableFor),
  });

  /** Ends with the first change: it may be older than that. */
  protected readonly settling = this.#config
    .getSettingsObservable()
    .pipe(takeUntilDestroyed())
    .subscribe({ next: (entries) => this.#followStored(entries), error: () => undefined });

  constructor() {
    if (!this.languages().length) this.translate.getLnaguageList();
    if (!this.groups().length) this.translate.getUserSettingConfigLable();
  }

  protected leaveUntil(box: HTMLInputElement): void {
    if (box.validity.badInput) this.availableUntil.reset(localMinute(this.#login.user.availableUntil));
    else void this.until.leave();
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
}
