import { RouterLink } from '@angular/router';

import { ShownDatePipe } from '../dates/shown-date.pipe';
import { MoneyPipe } from '../money/money.pipe';
import { buttonParts } from '../page/button-parts';
import { FilterBarComponent } from './filter-bar.component';
import { ListChoiceComponent } from './list-choice.component';
import { ListEndComponent } from './list-end.component';
import { ListPageComponent } from './list-page.component';
import { ListStateComponent } from './list-state.component';
import { LoadFailureComponent } from './load-failure.component';
import { PagerComponent } from './pager.component';
import { SearchFieldComponent } from './search-field.component';
import { SortHeadComponent } from './sort-head.component';
import { TableComponent } from './table.component';

/** The components and directives for the template of a list: `imports: [listParts]`. */
export const listParts = [
  buttonParts,
  FilterBarComponent,
  ListChoiceComponent,
  ListEndComponent,
  ListPageComponent,
  ListStateComponent,
  LoadFailureComponent,
  MoneyPipe,
  PagerComponent,
  RouterLink,
  SearchFieldComponent,
  ShownDatePipe,
  SortHeadComponent,
  TableComponent,
] as const;
