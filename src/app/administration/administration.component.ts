import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** The parent of all administration pages. It draws nothing itself, because its menu is in the drawer. */
@Component({
  selector: 'app-administration',
  imports: [RouterOutlet],
  template: '<router-outlet hidden />',
  styles: ':host { display: contents; }',
})
export class AdministrationComponent {}
