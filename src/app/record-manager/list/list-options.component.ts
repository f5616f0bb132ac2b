import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { ConfigService } from '../../core/config.service';
import type { UserConfigEntry } from '../../core/session.model';
import { UserConfigService } from '../../core/user-config.service';
import type { AutoChatResult } from './auto-chat.dialog';

/** The switches of the stay list. Each saves by itself, and goes back when that fails. */
@Component({
  selector: 'app-list-options',
  imports: [MatSlideToggle],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @if (!hideListOptions() && labelSetting(); as setting) {
      <mat-slide-toggle [checked]="showLabels()" (change)="saveShowLabels(setting, $event.checked)">Show Labels</mat-slide-toggle>
    }
    @if (config.check('SETTINGS_GUESTCHAT')) {
      <mat-slide-toggle [checked]="autoReply()" (change)="openAutoChatEditor($event.checked)">Auto Reply</mat-slide-toggle>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 0.5rem;
    }
  `,
})
export class ListOptionsComponent {
  readonly #dialogs = inject(MatDialog);
  readonly #userConfig = inject(UserConfigService);
  readonly config = inject(ConfigService);

  readonly hideListOptions = input(false);
  readonly #settings = toSignal(this.#userConfig.settingUpdate);
  readonly labelSetting = computed(() => this.#settings()?.find(({ userConfigName }) => userConfigName === 'Show Labels'));
  readonly showLabels = linkedSignal(() => Boolean(this.labelSetting()?.userConfigValue));
  readonly autoReply = linkedSignal(() => this.config.isOn('CHAT_AUTO_ACTIVE'));

  saveShowLabels(setting: UserConfigEntry, shown: boolean): void {
    this.showLabels.set(shown);
    this.#userConfig.saveSetting(setting, shown, () => this.showLabels.set(!shown));
  }

  async openAutoChatEditor(on: boolean): Promise<void> {
    this.autoReply.set(on);
    const message = String(this.config.check('CHAT_AUTO_MESSAGE') ?? '');
    if (!on) return this.config.updateAutoChatReply({ status: 0, message }, () => this.autoReply.set(true));
    const { AutoChatPopupComponent } = await import('./auto-chat.dialog');
    this.#dialogs
      .open<unknown, string, AutoChatResult>(AutoChatPopupComponent, { data: message, disableClose: true })
      .afterClosed()
      .subscribe((result) => {
        // It closes without a result only when the user is signed out meanwhile.
        if (!result) return this.autoReply.set(false);
        const { autoChatMessage, autoChatStart, autoChatEnd } = result;
        this.config.updateAutoChatReply({ status: 1, message: autoChatMessage, start: autoChatStart, end: autoChatEnd }, () =>
          this.autoReply.set(false),
        );
      });
  }
}
