import { Dialog } from '@angular/cdk/dialog';
import { MatDialog } from '@angular/material/dialog';
import type { Provider } from '@angular/core';

import { provideConsoleDates } from '../dates/console-dates';
import { formFieldDefaults } from './form-fields';

/** What fields need. With dialogs of their own, so that the fields in those have the same settings as the pages'. */
export const formProviders: Provider[] = [Dialog, MatDialog, provideConsoleDates(), formFieldDefaults];
