import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

import { InvoiceScheduleService } from './invoice-schedule.service';

/** Around the list and the form: what the form chooses from is loaded once while this is shown. */
@Component({
  selector: 'app-invoice-schedule',
  imports: [RouterOutlet],
  providers: [InvoiceScheduleService],
  template: '<router-outlet />',
  styles: ':host { display: contents; } router-outlet { display: none; }',
})
export class InvoiceSchedulePageComponent {}
