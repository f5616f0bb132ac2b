import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';

/** The area's frame. Its menu is the drawer's, so it takes no room of its own. */
@Component({
  selector: 'app-administration',
  imports: [RouterOutlet],
  template: '<router-outlet hidden />',
  styles: ':host { display: contents; }',
})
export class AdministrationComponent {}
