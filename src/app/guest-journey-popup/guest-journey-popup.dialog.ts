import { ChangeDetectorRef, Component, computed, inject, type Type } from '@angular/core';

import { environment } from '../../environments/environment';
import { ConfigService } from '../core/config.service';
import { LoginService } from '../core/session/login.service';
import { deviceWord } from '../journey-item/journey-entry';
import { injectTranslate } from '../journey-item/translate';
import type { JourneyEntry, JourneyResponse } from '../records/open-record.model';
import { ShownDatePipe } from '../shared/dates/shown-date.pipe';
import { injectDialog, type OpenDialog } from '../shared/dialogs/dialog';
import { DialogComponent } from '../shared/dialogs/dialog.component';
import { injectDialogs } from '../shared/dialogs/dialogs';
import { fileAddress } from '../shared/files/file-address';
import { ForeignHtmlComponent } from '../shared/html/foreign-html.component';
import { MarkupDirective } from '../shared/html/markup.directive';
import { buttonParts } from '../shared/page/button-parts';
import { withLinks } from './with-links';

/** Shows a complete journey entry: a survey with its answers, a message, or a picture or recording. */
@Component({
  selector: 'guest-journey-popup',
  imports: [buttonParts, DialogComponent, ForeignHtmlComponent, MarkupDirective, ShownDatePipe],
  templateUrl: './guest-journey-popup.dialog.html',
  styleUrl: './guest-journey-popup.dialog.scss',
})
export class GuestJourneyPopupComponent {
  readonly #changes = inject(ChangeDetectorRef);
  readonly #config = inject(ConfigService);
  readonly #dialogs = injectDialogs();
  readonly #translate = injectTranslate();
  readonly dialog = injectDialog<Partial<JourneyEntry>>();

  readonly entry = this.dialog.data;
  readonly isSurvey = this.entry.type === 'group';
  readonly title = this.isSurvey
    ? (this.entry.responses?.[0]?.surveyName ?? '')
    : this.entry.media
      ? 'Media'
      : 'Sent Messages';
  readonly device = deviceWord(this.entry);
  readonly sms = withLinks(this.entry.messageText ?? '');
  readonly fileStore = environment.fileStorageUrl;
  protected readonly fileAddress = fileAddress;
  readonly language = inject(LoginService).user.languageCode;
  readonly showsRecipients = computed(() => !this.#config.isOn('UI_GUESTMANAGER_HIDECONTACT'));

  constructor() {
    // Loads the settings, because some pages that open this dialog don't.
    if (!this.#config.settingUpdate.value) this.#config.get();
  }

  openMessages(fileName: string): void {
    const popup: Type<{ dialog: OpenDialog<Partial<JourneyEntry>> }> = GuestJourneyPopupComponent;
    void this.#dialogs.open(popup, { media: this.fileStore + fileName });
  }

  /**
   * Translates an answer. The translation is stored in the entry itself, so that it is shown when the dialog is opened again.
   */
  async translateResponse(response: JourneyResponse, field: 'responseDescription' | 'additionalText'): Promise<void> {
    response[field] = (await this.#translate(response[field] ?? '', response.languageCode)) ?? response[field] ?? null;
    this.#changes.markForCheck();
  }
}
