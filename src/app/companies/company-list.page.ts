/*
 * Shows the companies of the service in a list that can be searched by name and filtered by
 * status. The list view keeps the filter values and asks `fits` which companies to show.
 */
import { Component, inject } from '@angular/core';

import { RecordViewService } from '../record-views/record-view.service';
import { listParts } from '../shared/lists/list-parts';
import { contains, ListView } from '../shared/lists/list-view';
import { CompanyService } from './company.service';

/** Lists the customer's companies. */
@Component({
  selector: 'app-company-list',
  imports: [listParts],
  providers: [CompanyService],
  templateUrl: './company-list.page.html',
})
export class CompanyListComponent {
  protected readonly views = inject(RecordViewService);
  readonly list = new ListView(inject(CompanyService).companyList, {
    storedAs: 'companyFilterOptions',
    filter: { filterVal: '1', companySearch: '' },
    all: { filterVal: 'all' },
    // A missing status becomes NaN and matches neither 1 nor 0. Without that, null would turn into
    // 0 and the company would be listed as inactive.
    fits: ({ companyname, active }, { filterVal, companySearch }) =>
      contains(companySearch, companyname) && (filterVal === 'all' || Number(active ?? NaN) === Number(filterVal)),
  });
  readonly statuses = [
    ['all', 'All'],
    ['1', 'Active'],
    ['0', 'In-active'],
  ];
}
