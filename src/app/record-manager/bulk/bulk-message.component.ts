/*
 * Offers the stored messages that suit the selected stays and passes the chosen one to a preview
 * dialog. Opening the form reloads the messages, and the options are computed again when that list
 * changes. On submit, the prepare step turns the stays into recipients and waits for the preview,
 * whose result becomes the answer to the editor. The editor gets no save step, so this form sends
 * no request of its own.
 */
import { Component, computed, inject } from '@angular/core';
import { FormGroup } from '@angular/forms';

import { withRows } from '../../core/requests/loaded-list';
import { GuestMessageService } from '../../guest-messages/guest-message.service';
import { injectMessageDialogs } from '../../guest-messages/message-dialogs';
import type { BulkRecipient } from '../../guest-messages/message.model';
import { required } from '../../shared/forms/controls';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { audienceOf } from './audience';
import { injectBulk } from './bulk-form';

/**
 * Chooses a stored message for all selected stays. It is sent from its preview, which also lists the guests that it didn't
 * reach.
 */
@Component({
  selector: 'app-bulk-message',
  imports: [formParts],
  template: `
    <app-dialog size="small" [heading]="bulk.heading" [subheading]="bulk.subheading">
      <form [formGroup]="form" [appForm]="editor">
        <app-select-field
          label="Choose Message"
          optionValue="CustomerMessageId"
          optionText="Description"
          [control]="form.controls.bulkMessage"
          [options]="bulkMessages"
          [hint]="hasNone() ? 'There is no message that can be sent to this selection' : ''"
        />
      </form>
      <app-save-bar label="Send" close="Close" [editor]="editor" />
    </app-dialog>
  `,
})
export class BulkMessageComponent {
  readonly #dialogs = injectMessageDialogs();
  readonly #messages = inject(GuestMessageService);
  protected readonly bulk = injectBulk();

  /**
   * The audience of the selection limits the list first. Then messages whose status is 0, "0",
   * empty or missing are dropped, because Number makes each of these 0 or NaN.
   */
  protected readonly bulkMessages = withRows(
    this.#messages.list,
    computed(() =>
      this.#messages.getBulkList(audienceOf(this.bulk.guests)).filter(({ messageStatus }) => Number(messageStatus)),
    ),
  );
  /**
   * Waits for the end of loading, so that the hint about missing messages doesn't show while the
   * list is still on its way.
   */
  protected readonly hasNone = computed(() => !this.bulkMessages.loading() && !this.bulkMessages.rows().length);

  readonly form = new FormGroup({ bulkMessage: required<number>() });
  readonly editor = new Editor({ form: this.form, prepare: ({ bulkMessage }) => this.sendBulkMessage(bulkMessage!) });

  constructor() {
    this.#messages.reload();
  }

  async sendBulkMessage(id: number): Promise<boolean> {
    const message = this.bulkMessages.rows().find(({ CustomerMessageId }) => CustomerMessageId === id);
    // The recipient model spells the phone field differently from the stay, so it is renamed here.
    const setRecipients = this.bulk.guests.map(
      ({ customerguestinstanceId, firstName, lastName, email, MobilePhone }): BulkRecipient => ({
        customerguestinstanceId,
        name: `${firstName} ${lastName}`,
        recipientIsGuest: 1,
        email,
        Mobilephone: MobilePhone,
      }),
    );
    // The recipients and the bulk flag come after the spread, so they win over members of the same
    // name in the stored message. A dismissed preview with an empty result gives false.
    return Boolean(await this.#dialogs.preview({ ...message, setRecipients, sendBulk: true }));
  }
}
