import { inject, Injectable } from '@angular/core';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';

/** `scripts/bundle.mjs` puts the drawings that the first list needs in here. */
const firstIcons = '<svg><defs></defs></svg>';

/**
 * Any Material symbol by its name: `<mat-icon svgIcon="person_add" />`.
 * The build gathers what is given to anything named `icon`, `…Icon` or `…Icons`, and fails on a name without a drawing.
 */
@Injectable({ providedIn: 'root' })
export class IconsService {
  constructor() {
    const sanitizer = inject(DomSanitizer);
    inject(MatIconRegistry)
      .addSvgIconSet(sanitizer.bypassSecurityTrustResourceUrl('assets/icons.svg'))
      .addSvgIconSetLiteral(sanitizer.bypassSecurityTrustHtml(firstIcons));
  }
}
