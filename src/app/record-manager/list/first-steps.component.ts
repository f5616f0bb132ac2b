/*
 * Renders a fixed, numbered list from a single array. Each entry becomes a link below
 * '/main/administration/', followed by its explanation as plain text. There are no inputs and no
 * requests, so the component never changes once drawn.
 */
import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';

/** Explains in which order to set up a new property. It is shown while no data has been entered. */
@Component({
  selector: 'app-first-steps',
  imports: [RouterLink],
  template: `
    <ol>
      @for (step of steps; track step.path) {
        <li>
          <a [routerLink]="'/main/administration/' + step.path">{{ step.name }}</a>
          {{ step.gives }}
        </li>
      }
    </ol>
  `,
  styles: `
    ol {
      display: grid;
      gap: 0.5rem;
      max-width: 32rem;
      margin: 0 0 1.25rem;
      padding-inline-start: 1.5rem;
      color: var(--mat-sys-on-surface-variant);
      text-align: start;
    }
    a {
      color: var(--mat-sys-primary);
      font-weight: 600;
    }
  `,
})
export class FirstStepsComponent {
  /**
   * The numbering follows the order of this array. The name and "gives" are read as one sentence,
   * as in "Rooms are what you rent out.", so each text has to continue its name. The path ends the
   * link address and is also the track key, so it must be unique.
   */
  protected readonly steps = [
    { name: 'Configuration', path: 'configuration', gives: 'decides what the forms ask for, like the room of a stay.' },
    {
      name: 'Buildings',
      path: 'buildings',
      gives: 'are where your rooms are. One building is enough. The "Rate Grid" needs at least one.',
    },
    { name: 'Rooms', path: 'rooms', gives: 'are what you rent out.' },
    { name: 'Record Views', path: 'record-views', gives: 'are your lists of stays, like "Arrivals".' },
    { name: 'Users', path: 'users', gives: 'are your colleagues. You decide what each of them may do.' },
  ];
}
