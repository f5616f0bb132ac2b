import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

import { InvoiceScheduleService } from './invoice-schedule.service';

/** The parent page of the list and the form. It loads the lists that the form needs, once for both. */
@Component({
  selector: 'app-invoice-schedule',
  imports: [RouterOutlet],
  providers: [InvoiceScheduleService],
  template: '<router-outlet />',
  styles: ':host { display: contents; } router-outlet { display: none; }',
})
export class InvoiceSchedulePageComponent {}
