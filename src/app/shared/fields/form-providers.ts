import type { Provider } from '@angular/core';

import { provideConsoleDates } from '../dates/console-dates';
import { formFieldDefaults } from './form-fields';

/** The providers for form fields, on pages and in dialogs. */
export const formProviders: Provider[] = [provideConsoleDates(), formFieldDefaults];
