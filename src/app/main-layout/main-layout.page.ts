import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatToolbar } from '@angular/material/toolbar';
import { Router, RouterOutlet } from '@angular/router';

import { environment } from '../../environments/environment';
import { LoginService } from '../core/login.service';
import { IconsService } from '../shared/icons.service';

/** The frame in which every area is shown. */
@Component({
  selector: 'app-main-layout',
  imports: [MatButton, MatToolbar, RouterOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <mat-toolbar>
      <img [src]="logo" [alt]="login.user.customerName" height="32" />
      <span></span>
      <button matButton (click)="logout()">Logout</button>
    </mat-toolbar>
    <main><router-outlet /></main>
  `,
  styleUrl: './font.css',
  styles: `
    :host {
      display: grid;
      grid-template-rows: auto 1fr;
      height: 100dvh;
    }
    span {
      flex: 1;
    }
    main {
      overflow: auto;
    }
  `,
})
export class MainLayoutComponent {
  readonly login = inject(LoginService);
  readonly #router = inject(Router);
  readonly logo = environment.fileStorageUrl + this.login.user.logoURL;

  constructor() {
    inject(IconsService);
  }

  logout(): void {
    void this.login.logout();
    void this.#router.navigateByUrl('/login');
  }
}
