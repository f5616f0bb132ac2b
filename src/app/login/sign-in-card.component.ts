/*
 * Gives the sign-in pages their common frame: a logo, a heading and whatever content the page
 * places inside. It holds no sign-in state, so forms and messages remain with the host page.
 */
import { Component, input } from '@angular/core';

import { environment } from '../../environments/environment';

/** The centred card on all pages before the sign-in. */
@Component({
  selector: 'app-sign-in-card',
  template: `
    <main>
      <img [src]="'assets/' + logoFile" alt="" height="44" />
      <h1>{{ heading() }}</h1>
      <ng-content />
    </main>
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      min-height: 100dvh;
      padding: 1rem;
      box-sizing: border-box;
      background:
        radial-gradient(60rem 40rem at 110% -10%, #cfe8e6 0, transparent 70%),
        radial-gradient(50rem 36rem at -20% 110%, #dfe9f2 0, transparent 70%), var(--mat-sys-surface-container-low);
    }
    main {
      width: min(24rem, 100%);
      padding: 2rem clamp(1.25rem, 6vw, 2.25rem) 1.75rem;
      box-sizing: border-box;
      border-radius: 1rem;
      background: var(--mat-sys-surface-container-lowest);
      box-shadow:
        0 1px 2px rgb(16 40 44 / 8%),
        0 12px 40px rgb(16 40 44 / 10%);
    }
    h1 {
      margin: 1.5rem 0 1rem;
      font: var(--mat-sys-title-large);
      font-weight: 600;
      text-wrap: balance;
    }
  `,
})
export class SignInCardComponent {
  /**
   * Rendered as the `h1` of the page, so the projected content shouldn't bring another one.
   */
  readonly heading = input.required<string>();
  /**
   * Chosen once per card from the configured server address. Both files are expected directly in
   * `assets/`, because the template only puts that folder in front of the name.
   */
  readonly logoFile = environment.serverURL.includes('parvoke')
    ? 'Parvoke_logo_horizontal-min.png'
    : 'Tolvi_logo_horizontal-min.png';
}
