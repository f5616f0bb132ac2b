import { inject, Injectable } from '@angular/core';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import { defer, of, tap } from 'rxjs';

/**
 * Provides all Material symbols by their names: `<mat-icon svgIcon="person_add" />`. The build collects the names from
 * attributes and variables that are called `icon`, `…Icon` or `…Icons`, and fails if there is no such symbol.
 */
@Injectable({ providedIn: 'root' })
export class IconsService {
  constructor() {
    const registry = inject(MatIconRegistry);
    registry.addSvgIconSet(inject(DomSanitizer).bypassSecurityTrustResourceUrl('assets/icons.svg'));

    // A cache: for each `mat-icon`, Material would search the whole set and prepare the drawing again.
    const find = registry.getNamedSvgIcon.bind(registry);
    const drawings = new Map<string, Node>();
    registry.getNamedSvgIcon = (name, namespace) =>
      defer(() => {
        const drawing = drawings.get(name)?.cloneNode(true);
        return drawing
          ? of(drawing as SVGElement)
          : find(name, namespace).pipe(tap((found) => drawings.set(name, found.cloneNode(true))));
      });
  }
}
