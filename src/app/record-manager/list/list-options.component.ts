/*
 * Backs the menu with the list's order, the switches and the entry to the room upgrades. The
 * search bar that opens the menu passes in the order and a callback for sorting, while the other
 * settings come from the injected services. The switch for the automatic reply moves first and is
 * set back through a callback if saving fails.
 */
import { Component, computed, inject, linkedSignal, resource, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatFormFieldModule } from '@angular/material/form-field';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { firstValueFrom } from 'rxjs';

import { ConfigService } from '../../core/config.service';
import { NoticeService } from '../../core/notices/notice.service';
import { LoginService } from '../../core/session/login.service';
import { TranslationService } from '../../core/translation.service';
import { UserConfigService } from '../../core/user-config.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { RecordsService } from '../../records/records.service';
import { injectDialog } from '../../shared/dialogs/dialog';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { PopoverComponent } from '../../shared/dialogs/popover.component';
import { selectParts } from '../../shared/fields/select-parts';
import { UserSwitchComponent } from '../../shared/forms/user-switch.component';
import { buttonParts } from '../../shared/page/button-parts';
import { areUpgradesSeen, markUpgradesSeen } from '../upgrades/upgrade-reminder';
import type { ListOrder, OrderChoice } from './list-order';

const roomUpgradePopup = lazyDialog(() => import('../upgrades/room-upgrade-popup.dialog'));
const autoChatDialog = lazyDialog(() => import('./auto-chat.dialog'));

/**
 * What the opener passes in. The order is a signal, so the open menu follows each change made
 * through sort(). The choices and hideListOptions are plain values, fixed when the menu opens.
 */
interface ListOptions {
  order: Signal<ListOrder>;
  choices: OrderChoice[];
  hideListOptions: boolean;
  sort: (order: Partial<ListOrder>) => void;
}

/** The menu of the list. Each switch saves at once, and returns to its former position if that fails. */
@Component({
  selector: 'app-list-options',
  imports: [buttonParts, MatFormFieldModule, MatSlideToggle, PopoverComponent, selectParts, UserSwitchComponent],
  templateUrl: './list-options.component.html',
  styleUrl: './list-options.component.scss',
})
export class ListOptionsComponent {
  readonly #dialogs = injectDialogs();
  readonly #login = inject(LoginService);
  readonly #notices = inject(NoticeService);
  readonly #userConfig = inject(UserConfigService);
  readonly config = inject(ConfigService);
  readonly records = inject(RecordsService);
  readonly translate = inject(TranslationService);

  readonly dialog = injectDialog<ListOptions>();
  readonly list = this.dialog.data;

  readonly #settings = toSignal(this.#userConfig.settingUpdate);
  readonly labelSetting = computed(() =>
    this.#settings()?.find(({ userConfigName }) => userConfigName === 'Show Labels'),
  );
  /**
   * The automatic reply and the upgrade prices affect all guests of the property. So users who are limited to one company can't
   * change them.
   */
  readonly seesWholeHouse = inject(RecordViewService).seesWholeHouse;
  /**
   * Follows the setting but can also be set by hand, so the switch can move before the server has
   * answered. A changed setting replaces the manual value.
   */
  readonly autoReply = linkedSignal(() => this.config.isOn('CHAT_AUTO_ACTIVE'));
  readonly #reminder = computed(() => String(this.config.check('SETTINGS_ROOMUPGRADE_REMINDER') || ''));
  readonly #upgradesSeen = resource({ loader: areUpgradesSeen });
  /**
   * The comparison with false matters: the value is undefined while it loads, and the reminder
   * must not flash up in that time.
   */
  readonly upgradesDue = computed(() => Boolean(this.#reminder()) && this.#upgradesSeen.value() === false);

  async openRoomUpgrades(): Promise<void> {
    // Set locally, so the reminder disappears at once without waiting for the mark to be stored.
    this.#upgradesSeen.set(true);
    if (this.#reminder()) void markUpgradesSeen(this.#reminder(), this.#login.user.timeZone);
    await this.#dialogs.open(roomUpgradePopup);
    this.dialog.close();
  }

  /**
   * Switching off saves status 0 directly. Switching on first asks for the text and hours, and
   * saves status 1 only with a result from the dialog.
   */
  async openAutoChatEditor(on: boolean): Promise<void> {
    this.autoReply.set(on);
    const failed = () => this.autoReply.set(!on);
    if (!on) return this.config.updateAutoChatReply({ status: 0 }, failed);
    try {
      const stored = String((await firstValueFrom(this.config.getNewest('CHAT_AUTO_MESSAGE'))) ?? '');
      const result = await this.#dialogs.open(autoChatDialog, stored);
      // Closing the dialog without saving turns the switch off again.
      if (!result) return failed();
      const { autoChatMessage, autoChatStart: start, autoChatEnd: end } = result;
      // An unchanged message is passed as undefined, so only an edited text is handed over for
      // saving.
      const message = autoChatMessage === stored ? undefined : autoChatMessage;
      this.config.updateAutoChatReply({ status: 1, message, start, end }, failed);
    } catch (failure) {
      // Reached if the stored message or the dialog can't be loaded.
      this.#notices.failed(failure);
      failed();
    }
  }
}
