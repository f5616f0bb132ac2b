import { Component, input } from '@angular/core';

import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { ForeignHtmlComponent } from '../../shared/html/foreign-html.component';
import type { SentInvoiceMessage } from '../invoice.model';

/**
 * `emailSubject` is shown inside the block for `emailText`, so without a text the subject is left
 * out too. The literal "UTC" has to agree with the pipe's `'utc'` argument.
 */
@Component({
  selector: 'app-sent-invoice-message',
  imports: [ForeignHtmlComponent, ShownDatePipe],
  template: `
    @let sent = message();
    <section>
      <h2>{{ sent.Description }}</h2>
      <p class="about">
        Sent by {{ sent.userName || 'N/A' }} on {{ sent.messageSentOn | shownDate: 'moment' : 'utc' }} UTC
        @if (sent.emailRecipients) {
          <br />Sent to {{ sent.emailRecipients }}
        }
        @if (sent.emailCCRecipients) {
          <br />CC: {{ sent.emailCCRecipients }}
        }
        @if (sent.emailBCCRecipients) {
          <br />BCC: {{ sent.emailBCCRecipients }}
        }
      </p>
      @if (sent.messageText) {
        <p>Text message: {{ sent.messageText }}</p>
      }
      @if (sent.emailText) {
        <b>{{ sent.emailSubject }}</b>
        <app-foreign-html [html]="sent.emailText" />
      }
    </section>
  `,
  styles: `
    section h2 {
      margin: 0;
    }
    .about {
      margin-top: 0;
      color: var(--mat-sys-on-surface-variant);
      overflow-wrap: anywhere;
    }
  `,
})
export class SentInvoiceMessageComponent {
  readonly message = input.required<SentInvoiceMessage>();
}
