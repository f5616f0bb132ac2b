import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';

import { ConfigService } from '../core/config.service';
import { NoticeService } from '../core/notices/notice.service';
import { injectDialogs, lazyDialog } from '../shared/dialogs/dialogs';
import { GuestMessageService, type PreviewedMessage } from './guest-message.service';
import {
  alreadySent,
  type CustomMessageData,
  type MessagePreview,
  type MessageSendResult,
  type MessageTarget,
  resendQuestion,
} from './message.model';

const customMessageDialog = lazyDialog(() => import('./custom/guest-message-custom.dialog'));
const guestMessageResultDialog = lazyDialog(() => import('./guest-message-result.dialog'));
const messageLookDialog = lazyDialog(() => import('./preview/message-look.dialog'));
const guestMessagePreviewDialog = lazyDialog(() => import('./preview/guest-message-preview.dialog'));

type Sent = Promise<MessageSendResult | undefined>;

/**
 * Sends messages, for example `await this.#messages.write({ guest })`. Each function shows the dialogs, the errors and the
 * result. It returns the server's reply if something was sent, and undefined if the user has cancelled.
 */
export function injectMessageDialogs() {
  const dialogs = injectDialogs();
  const messages = inject(GuestMessageService);
  const notices = inject(NoticeService);
  const config = inject(ConfigService);

  function withResult(reply: MessageSendResult | undefined) {
    if (reply) void dialogs.open(guestMessageResultDialog, reply);
    return reply;
  }

  /** Shows a preview that the caller has loaded: for an invoice, a background check, or a stored message to several stays. */
  async function preview(data: MessagePreview): Sent {
    if (data.btnSendMess) return dialogs.open(messageLookDialog, data).then(() => undefined);
    const reply = await dialogs.open(guestMessagePreviewDialog, data);
    const isAllSaid = data.isBackgroundCheck || (data.sendBulk && !reply?.result?.fail?.length);
    return isAllSaid ? reply : withResult(reply);
  }

  /** Sends a stored message to a stay or a contact, or about a room. `extra` overrides fields of its preview. */
  async function sendStored(message: PreviewedMessage, target: MessageTarget, extra?: MessagePreview): Sent {
    const { overrideSendLimit } = message;
    let filled: MessagePreview | undefined;
    try {
      filled = (await firstValueFrom(messages.previewMessage(message, target), { defaultValue: undefined }))?.result;
    } catch (failure) {
      if (failure !== alreadySent || overrideSendLimit) notices.failed(failure);
      else if (await dialogs.confirm(resendQuestion))
        return sendStored({ ...message, overrideSendLimit: true }, target, extra);
    }
    return filled && preview({ ...filled, ...idsOf(target), overrideSendLimit, ...extra });
  }

  /** Opens the dialog for a free message. */
  async function write(data: CustomMessageData): Sent {
    const template = 'SETTINGS_CUSTOMMESSAGE_TEMPLATE';
    // The template is reloaded if it contains labels, because their placeholders may have been renamed since the user signed
    // in.
    if (/label\./i.test(String(config.check(template)))) await config.renew(template);
    return withResult(await dialogs.open(customMessageDialog, data));
  }

  return { sendStored, preview, write };
}

function idsOf({ customerGuestInstanceId, guestMasterId, customerTabletId }: MessageTarget): MessagePreview {
  if (customerGuestInstanceId) return { guestId: customerGuestInstanceId };
  return guestMasterId ? { guestMasterId } : { customerTabletId };
}
