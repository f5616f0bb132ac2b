import { CdkTrapFocus } from '@angular/cdk/a11y';
import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatSelectModule } from '@angular/material/select';
import { MatSlideToggle } from '@angular/material/slide-toggle';

import { ConfigService } from '../../core/config.service';
import type { UserConfigEntry } from '../../core/session.model';
import { UserConfigService } from '../../core/user-config.service';
import { RecordsService } from '../../records/records.service';
import type { AutoChatResult } from './auto-chat.dialog';
import type { ListOrder, OrderChoice } from './list-order';

/** What opens behind the list's menu button. Each switch saves by itself, and goes back when that fails. */
@Component({
  selector: 'app-list-options',
  imports: [CdkTrapFocus, MatFormFieldModule, MatSelectModule, MatSlideToggle],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './list-options.component.html',
  styleUrl: './list-options.component.scss',
})
export class ListOptionsComponent {
  readonly #dialogs = inject(MatDialog);
  readonly #userConfig = inject(UserConfigService);
  readonly config = inject(ConfigService);
  readonly records = inject(RecordsService);

  readonly order = input.required<ListOrder>();
  readonly choices = input.required<OrderChoice[]>();
  readonly hideListOptions = input(false);
  readonly orderChange = output<Partial<ListOrder>>();

  readonly #settings = toSignal(this.#userConfig.settingUpdate);
  readonly labelSetting = computed(() =>
    this.#settings()?.find(({ userConfigName }) => userConfigName === 'Show Labels'),
  );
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
        // It closes without a result only when the page goes away.
        if (!result) return this.autoReply.set(false);
        const { autoChatMessage, autoChatStart, autoChatEnd } = result;
        this.config.updateAutoChatReply(
          { status: 1, message: autoChatMessage, start: autoChatStart, end: autoChatEnd },
          () => this.autoReply.set(false),
        );
      });
  }
}
