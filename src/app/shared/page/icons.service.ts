import { inject, Injectable } from '@angular/core';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import { defer, of, tap } from 'rxjs';

/**
 * Any Material symbol by its name: `<mat-icon svgIcon="person_add" />`.
 * The build gathers what is given to anything named `icon`, `…Icon` or `…Icons`, and fails on a name without a drawing.
 */
@Injectable({ providedIn: 'root' })
export class IconsService {
  constructor() {
    const registry = inject(MatIconRegistry);
    registry.addSvgIconSet(inject(DomSanitizer).bypassSecurityTrustResourceUrl('assets/icons.svg'));

    // In a set, it searches for a drawing again and dresses it anew in each place where it stands.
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
