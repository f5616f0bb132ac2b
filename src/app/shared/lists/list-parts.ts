import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { ListChoiceComponent } from './list-choice.component';
import { ListPageComponent } from './list-page.component';
import { ListStateComponent } from './list-state.component';
import { SearchFieldComponent } from './search-field.component';
import { SortHeadComponent } from './sort-head.component';
import { TableComponent } from './table.component';

/** What the template of a list uses: `imports: [listParts]`. */
export const listParts = [
  ListChoiceComponent,
  ListPageComponent,
  ListStateComponent,
  MatButton,
  MatIcon,
  MatIconButton,
  RouterLink,
  SearchFieldComponent,
  SortHeadComponent,
  TableComponent,
] as const;
