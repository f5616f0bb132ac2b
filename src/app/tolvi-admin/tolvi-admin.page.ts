/*
 * Shows the start page of the operators' area: a heading and a grid of links, built from one list
 * of tiles whose paths lead to the sibling routes.
 */
import { Component } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { showAsTitle } from '../shared/page/page-title';

/**
 * Three columns hold the three tiles in one row; a fourth would start a second row. The name's row
 * is two lines high whether or not the name wraps, which keeps the icons level.
 */
@Component({
  selector: 'app-tolvi-admin',
  imports: [RouterLink, MatIcon],
  template: `
    <h1>Tolvi Admin</h1>
    <nav>
      @for (tile of tiles; track tile.path) {
        <a [routerLink]="tile.path"><mat-icon aria-hidden="true" [svgIcon]="tile.icon" />{{ tile.name }}</a>
      }
    </nav>
  `,
  styles: `
    :host {
      display: block;
      max-width: 40rem;
      margin-inline: auto;
      padding: 10dvh var(--page-gap);
      text-align: center;
    }
    h1 {
      margin: 0 0 2rem;
      font: var(--mat-sys-title-large);
      font-weight: 600;
    }
    nav {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: min(1.25rem, 2vw);
    }
    a {
      display: grid;
      grid-template-rows: auto 2lh;
      place-content: center;
      justify-items: center;
      gap: 0.5rem;
      min-height: min(12rem, 30vw);
      padding: 0.5rem;
      box-sizing: border-box;
      border: 1px solid var(--mat-sys-outline-variant);
      border-radius: 0.75rem;
      color: inherit;
      background: var(--mat-sys-surface-container-lowest);
      text-decoration: none;

      &:hover {
        border-color: var(--mat-sys-primary);
      }
    }
    mat-icon {
      width: 3em;
      height: 3em;
      color: var(--mat-sys-primary);
    }
  `,
})
export class TolviAdminComponent {
  /**
   * Without a leading slash, routerLink resolves the paths relative to this page's route. Each has
   * to match a child path in the module, or the '**' route brings the user back here. They are
   * also the track key and must stay distinct.
   */
  readonly tiles = [
    { name: 'Update Tax Rates', icon: 'local_atm', path: 'tax-rates' },
    { name: 'Reset 2-factor Authentication', icon: 'lock_reset', path: 'tfa-reset' },
    { name: 'API Access', icon: 'api', path: 'api-access' },
  ];

  constructor() {
    showAsTitle(() => 'Tolvi Admin');
  }
}
