import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { ListPageComponent } from '../../shared/lists/list-page.component';
import { EmployeeService } from '../users/employee.service';
import { LocationFormComponent } from './location-form.component';
import type { LocationRecord } from './location.model';
import { LocationsService } from './locations.service';

/** The customer's named addresses. */
@Component({
  selector: 'app-locations',
  imports: [ListPageComponent, LocationFormComponent, MatExpansionModule],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-list-page
      heading="Locations"
      what="locations"
      icon="location_on"
      emptyText="Offices and other addresses that staff and posts can belong to."
      [list]="service.list"
    >
      <div aboveList class="panels">
        <mat-expansion-panel>
          <mat-expansion-panel-header><mat-panel-title>New Location</mat-panel-title></mat-expansion-panel-header>
          <ng-template matExpansionPanelContent><app-location-form /></ng-template>
        </mat-expansion-panel>
      </div>
      <mat-accordion class="panels" displayMode="flat">
        @for (location of service.list.rows(); track location.locationId) {
          <mat-expansion-panel #panel>
            <mat-expansion-panel-header>
              <mat-panel-title>{{ location.locationName }}</mat-panel-title>
              <mat-panel-description>{{ placeOf(location) }}</mat-panel-description>
            </mat-expansion-panel-header>
            <ng-template matExpansionPanelContent>
              <app-location-form [location]="location" (saved)="panel.close()" />
            </ng-template>
          </mat-expansion-panel>
        }
      </mat-accordion>
    </app-list-page>
  `,
  styles: '[aboveList] { margin-bottom: 1rem; }',
})
export class LocationsComponent {
  readonly service = inject(LocationsService);

  constructor() {
    this.service.getLocations();
    inject(EmployeeService).getCountryList();
  }

  placeOf({ address }: LocationRecord): string {
    return [address?.streetAddress1, address?.city].filter(Boolean).join(', ');
  }
}
