/*
 * Derives short previews of an entry's email, SMS and push texts and passes attachment downloads
 * to the upload service. Everything shown follows from the `entry` input through computed signals,
 * so a replaced entry updates the previews without further calls.
 */
import { Component, computed, inject, input, signal } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { UploadService } from '../../core/requests/upload.service';
import type { JourneyEntry } from '../../records/open-record.model';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { asTyped } from '../../shared/html/typed-text';
import { fileIcon, mailPreview, preview } from '../journey-entry';

/** The content of a message entry: the beginning of each text, its files, and its delivery status. */
@Component({
  selector: 'app-message-body',
  imports: [ShownDatePipe],
  templateUrl: './message-body.component.html',
  styleUrl: './message-body.component.scss',
})
export class MessageBodyComponent {
  readonly #config = inject(ConfigService);
  readonly #upload = inject(UploadService);

  readonly entry = input.required<JourneyEntry>();
  readonly hasReminder = input(false);

  protected readonly fileIcon = fileIcon;
  protected readonly preview = preview;
  protected readonly showHistory = signal(false);
  /**
   * The two settings work in opposite directions: this one shows something when it is on, the next
   * one hides something when it is on.
   */
  protected readonly showsTexts = computed(() => this.#config.isOn('UI_GUESTJOURNEY_SHOWMESSAGES'));
  protected readonly showsContact = computed(() => !this.#config.isOn('UI_GUESTMANAGER_HIDECONTACT'));
  /**
   * A separate step for the string: when a reload brings a new entry object with the same email
   * text, this value stays equal and `mailPreview` doesn't run again.
   */
  readonly #emailText = computed(() => this.entry().emailText);
  protected readonly mail = computed(() => mailPreview(this.#emailText()));
  protected readonly sms = computed(() => preview(asTyped(this.entry().messageText)));
  protected readonly push = computed(() => preview(asTyped(this.entry().conciergeText)));

  protected downloadAttachment(attachment: { fileName?: string | null }): void {
    // A null or absent file name becomes an empty string, while the other fields of the attachment
    // are passed on unchanged.
    this.#upload.downloadAttachment({ ...attachment, fileName: attachment.fileName ?? '' });
  }
}
