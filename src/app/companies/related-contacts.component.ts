/*
 * Narrows a company's contacts by status or by type and splits what is left into pages. The
 * `contacts` input feeds `list`, whose filtered rows feed `pages`, so a change of input, filter or
 * page size works its way down that chain. The filter values live in `list.filter`, and the two
 * methods change them as a pair.
 */
import { Component, inject, input, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatExpansionModule } from '@angular/material/expansion';
import { MatFormFieldModule } from '@angular/material/form-field';

import { LoginService } from '../core/session/login.service';
import { contactPage } from '../core/session/rights.model';
import { RecordTypesService } from '../records/record-types.service';
import { selectParts } from '../shared/fields/select-parts';
import { listParts } from '../shared/lists/list-parts';
import { ListView } from '../shared/lists/list-view';
import { Pages } from '../shared/lists/pages';
import { active, all, inactive } from '../shared/lists/status-filter';
import type { RelatedContact } from './company.model';

/** Lists the contacts of a company. */
@Component({
  selector: 'app-related-contacts',
  imports: [FormsModule, listParts, MatExpansionModule, MatFormFieldModule, selectParts],
  templateUrl: './related-contacts.component.html',
  styleUrl: './related-contacts.component.scss',
})
export class RelatedContactsComponent {
  readonly types = inject(RecordTypesService).contactTypeList;
  /** Links are shown only to users who may open contacts. For others, the page would end the session. */
  readonly opensContacts = inject(LoginService).may(contactPage);

  readonly contacts = input.required<RelatedContact[]>();

  readonly list = new ListView(this.contacts, {
    filter: { activeStatus: active, contactTypes: [] as string[] },
    all: { activeStatus: all },
    // With no type chosen, the types exclude nobody; otherwise one shared type is enough:
    // `['Agent', 'Owner']` fits a contact with `'Owner,Guest'`. Names must match exactly, and a
    // space after a comma would count as part of the name.
    fits: (contact, { activeStatus, contactTypes }) =>
      (activeStatus === all || contact.activeStatus === (activeStatus === inactive ? 0 : 1)) &&
      (!contactTypes.length || contact.contactTypes.split(',').some((type) => contactTypes.includes(type))),
  });
  /**
   * Pairs of value and text, such as `[5, '5 a page']`.
   */
  readonly pageSizes = [5, 10, 20].map((size) => [size, `${size} a page`]);
  readonly pageSize = signal(10);
  readonly pages = new Pages(this.list.rows, this.pageSize);

  // Only one of the two filters can be active, so the other one is reset.

  filterByStatus(status: number): void {
    this.list.filter.activeStatus.set(status);
    this.list.filter.contactTypes.set([]);
  }

  /**
   * The status goes to `all`, not back to `active`, so a type also finds inactive contacts.
   * Clearing the types here therefore leaves every contact listed.
   */
  filterByType(types: string[]): void {
    this.list.filter.contactTypes.set(types);
    this.list.filter.activeStatus.set(all);
  }
}
