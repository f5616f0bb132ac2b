import { inject, Injectable } from '@angular/core';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';

/**
 * Any Material symbol by its name: `<mat-icon svgIcon="person_add" />`.
 * The build gathers the names that stand on lines with the word "icon".
 */
@Injectable({ providedIn: 'root' })
export class IconsService {
  constructor() {
    const set = inject(DomSanitizer).bypassSecurityTrustResourceUrl('assets/icons.svg');
    inject(MatIconRegistry).addSvgIconSet(set);
  }
}
