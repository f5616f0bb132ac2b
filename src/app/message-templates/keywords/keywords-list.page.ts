/*
 * Lists the keywords with the descriptions of the messages that answer them. The two come from
 * different services and are joined only here, through the message id. A search narrows the rows
 * by the keyword alone.
 */
import { Component, computed, inject } from '@angular/core';

import { listParts } from '../../shared/lists/list-parts';
import { contains, ListView } from '../../shared/lists/list-view';
import { CustomerMessageService } from '../customer-message.service';
import { KeywordService } from './keyword.service';

@Component({
  selector: 'app-keywords-list',
  imports: [listParts],
  template: `
    <app-list-page
      heading="Keyword Responses"
      what="keywords"
      icon="vpn_key"
      emptyText="When a guest sends a keyword, the guest gets a stored message as the answer."
      [list]="list"
    >
      <app-search-field pageSearch name="Search Keywords" [(text)]="list.filter.search" />
      <a pageActions matButton="filled" routerLink="new"><mat-icon svgIcon="add" />New Keyword</a>
      <a whenEmpty matButton="tonal" routerLink="new">Enter the first keyword</a>
      <app-load-failure aboveList what="messages" [lists]="[messages]" />

      <app-table [list]="list">
        <thead>
          <tr>
            <th sortBy="keyword">Keyword</th>
            <th>Message</th>
            <th class="row-actions"><span class="cdk-visually-hidden">Edit</span></th>
          </tr>
        </thead>
        <tbody>
          @for (row of list.shown(); track row.customerKeywordId) {
            <tr>
              <td>
                <a class="opens" [routerLink]="['update', row.customerKeywordId]">{{ row.keyword }}</a>
              </td>
              <td>{{ messageNames().get(row.customerMessageId) }}</td>
              <td class="row-actions"><mat-icon svgIcon="edit" /></td>
            </tr>
          }
        </tbody>
      </app-table>
    </app-list-page>
  `,
})
export class KeywordsListComponent {
  readonly #keywords = inject(KeywordService);
  readonly #messageService = inject(CustomerMessageService);

  /**
   * Built on the list that the keyword service keeps. A keyword saved in the form is put into that
   * list if it has rows, so it shows here without another request.
   */
  readonly list = new ListView(this.#keywords.keywords, {
    filter: { search: '' },
    fits: ({ keyword }, { search }) => contains(search, keyword),
  });
  protected readonly messages = this.#messageService.allMessages;
  /**
   * A map spares each row a search through the messages. Until they have arrived, or if a message
   * isn't among them, `get` returns undefined and the cell stays empty.
   */
  protected readonly messageNames = computed(
    () => new Map(this.messages.rows().map((message) => [message.CustomerMessageId, message.Description])),
  );

  constructor() {
    // Makes a request only if the service has no rows yet.
    this.#keywords.getKeywords();
    this.#messageService.getMessages();
  }
}
