/*
 * Lists the locations in expandable panels, with a separate panel above them for a new one. The
 * rows come from the shared service, whose reload after a save also refreshes this page. An edit
 * panel closes when its form reports a save, while the panel for a new location has no such
 * handler.
 */
import { Component, inject } from '@angular/core';
import { MatAccordion } from '@angular/material/expansion';

import { EditPanelComponent } from '../../shared/lists/edit-panel.component';
import { PanelListPageComponent } from '../../shared/lists/panel-list-page.component';
import { LocationsService } from '../locations.service';
import { EmployeeService } from '../users/employee.service';
import { LocationFormComponent } from './location-form.component';
import type { LocationRecord } from './location.model';

/** Lists the customer's locations. */
@Component({
  selector: 'app-locations',
  imports: [EditPanelComponent, LocationFormComponent, MatAccordion, PanelListPageComponent],
  template: `
    <app-panel-list-page
      heading="Locations"
      listHeading="Edit Locations"
      what="locations"
      icon="location_on"
      emptyText="A location is an office or another address. Staff and posts can belong to a location."
      [list]="service.list"
    >
      <app-edit-panel adds aboveList heading="New Location">
        <ng-template><app-location-form /></ng-template>
      </app-edit-panel>
      <mat-accordion class="panels" displayMode="flat">
        @for (location of service.list.rows(); track location.locationId) {
          <app-edit-panel #panel [heading]="location.locationName" [detail]="placeOf(location)">
            <ng-template><app-location-form [location]="location" (saved)="panel.expanded.set(false)" /></ng-template>
          </app-edit-panel>
        }
      </mat-accordion>
    </app-panel-list-page>
  `,
})
export class LocationsComponent {
  readonly service = inject(LocationsService);

  constructor() {
    this.service.getLocations();
    // The address forms in the panels read the countries from this service but don't request them,
    // so the page does it.
    inject(EmployeeService).getCountryList();
  }

  placeOf({ address }: LocationRecord): string {
    // Leaves out missing parts, so no stray comma appears: "1 High Street" and "Leeds" give "1
    // High Street, Leeds", and a city alone gives "Leeds".
    return [address?.streetAddress1, address?.city].filter(Boolean).join(', ');
  }
}
