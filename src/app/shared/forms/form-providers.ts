import type { Provider } from '@angular/core';

import '../../core/reply-numbers';
import { provideConsoleDates } from '../dates/console-dates';
import { formFieldDefaults } from './form-fields';

/** What fields need, on pages and in dialogs. */
export const formProviders: Provider[] = [provideConsoleDates(), formFieldDefaults];
