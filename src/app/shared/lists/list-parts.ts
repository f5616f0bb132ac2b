import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { ListChoiceComponent } from './list-choice.component';
import { ListPageComponent } from './list-page.component';
import { ListStateComponent } from './list-state.component';
import { SearchFieldComponent } from './search-field.component';
import { SortHeadComponent } from './sort-head.component';
import { TableComponent } from './table.component';

/** The components and directives for the template of a list: `imports: [listParts]`. */
export const listParts = [
  RouterLink,
  ListChoiceComponent,
  ListPageComponent,
  ListStateComponent,
  MatButton,
  MatIcon,
  MatIconButton,
  SearchFieldComponent,
  SortHeadComponent,
  TableComponent,
] as const;
