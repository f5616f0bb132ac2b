/*
 * Turns typed text into places to choose from, and hands the chosen place to the dashboard
 * service. Each input goes through a subject into `#find`, which answers with places, with a short
 * message, or with neither. Coordinates are recognized without the search service, so they work
 * even if none is set up. Emptying the box takes the place back.
 */
import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { MatAutocompleteModule } from '@angular/material/autocomplete';
import { MatInputModule } from '@angular/material/input';
import { catchError, map, type Observable, of, Subject, switchMap, timer } from 'rxjs';

import { DashboardService } from '../dashboard.service';
import { coordinatesIn, type Place, PLACE_SEARCH } from './place-search';

/**
 * In milliseconds. The search starts when no further input came for this long.
 */
const typingPause = 300;

/** Finds an address. The units are then sorted by their distance from it. */
@Component({
  selector: 'app-address-search',
  imports: [MatAutocompleteModule, MatInputModule],
  template: `
    <mat-form-field>
      <input
        #box
        matInput
        placeholder="Search Address"
        aria-label="Search Address"
        [matAutocomplete]="panel"
        (input)="addressStrChanged(box.value.trim())"
      />
      <mat-autocomplete
        #panel
        autoActiveFirstOption
        [displayWith]="nameOf"
        (optionSelected)="findAddress($event.option.value)"
      >
        @for (place of found().places; track $index) {
          <mat-option [value]="place">{{ place.name }}</mat-option>
        }
        @if (found().word) {
          <!-- A hidden option, because the panel opens only if it contains one. -->
          <mat-option disabled [style.display]="'none'" />
          <p role="status">{{ found().word }}</p>
        }
      </mat-autocomplete>
    </mat-form-field>
  `,
  styles: `
    mat-form-field {
      width: 100%;

      --mat-form-field-container-height: 2.5rem;
      --mat-form-field-container-vertical-padding: 0.5rem;
      --mat-form-field-outlined-container-shape: 1.25rem;
    }
    p {
      margin: 0.25rem 1rem;
      color: var(--mat-sys-on-surface-variant);
    }
  `,
})
export class AddressSearchComponent {
  readonly #dashboard = inject(DashboardService);
  readonly #search = inject(PLACE_SEARCH);
  readonly #typed = new Subject<string>();
  /**
   * The state before typing and after emptying the box. Without a search service it carries the
   * hint, which also answers text that isn't a pair of coordinates.
   */
  readonly #atFirst = said(
    this.#search ? '' : 'The address search is not set up. Enter coordinates instead, like 40.75, -73.99',
  );

  /**
   * The autocomplete also calls this without a chosen place, so null gives an empty text.
   */
  protected readonly nameOf = (place: Place | null) => place?.name ?? '';
  /**
   * `switchMap` drops the former lookup at each input, so a late answer for "Ber" can't replace
   * the places for "Berlin".
   */
  protected readonly found = toSignal(this.#typed.pipe(switchMap((text) => this.#find(text))), {
    initialValue: this.#atFirst,
  });

  protected addressStrChanged(text: string): void {
    this.#typed.next(text);
    // Acts at once and doesn't wait for a choice, because an empty box has no option to choose.
    if (!text) this.#dashboard.addressChanged({}, false);
  }

  protected findAddress({ lat, long }: Place): void {
    this.#dashboard.addressChanged({ lat, long }, true);
  }

  #find(text: string): Observable<ReturnType<typeof said>> {
    const [typed, search] = [coordinatesIn(text), this.#search];
    // Coordinates need no request, so they skip the pause and appear as the single place.
    if (typed) return of({ places: [typed], word: '' });
    if (!text || !search) return of(this.#atFirst);
    // The pause lies inside the observable that `switchMap` cancels, so quick typing sends no
    // request. The error is also caught here, inside: an error that reached the outer stream would
    // end it, and later input would find nothing.
    return timer(typingPause).pipe(
      switchMap(() => search(text)),
      map((places) => ({ places, word: places.length ? '' : 'This place was not found' })),
      catchError(() => of(said("The address search doesn't answer"))),
    );
  }
}

/**
 * Builds a result without places. The component can use this constant although it stands below the
 * class, because it is read when an instance is created, after the module has run.
 */
const said = (word: string) => ({ places: [] as Place[], word });
