import { inject, Injectable } from '@angular/core';
import { MatIconRegistry } from '@angular/material/icon';
import { DomSanitizer } from '@angular/platform-browser';
import { defer, of, tap } from 'rxjs';

/** `scripts/bundle.mjs` puts the drawings that the first list needs in here. */
const firstIcons = '<svg><defs></defs></svg>';

/**
 * Any Material symbol by its name: `<mat-icon svgIcon="person_add" />`.
 * The build gathers what is given to anything named `icon`, `…Icon` or `…Icons`, and fails on a name without a drawing.
 */
@Injectable({ providedIn: 'root' })
export class IconsService {
  readonly #registry = inject(MatIconRegistry);

  constructor() {
    const sanitizer = inject(DomSanitizer);
    const registry = this.#registry;
    registry
      .addSvgIconSet(sanitizer.bypassSecurityTrustResourceUrl('assets/icons.svg'))
      .addSvgIconSetLiteral(sanitizer.bypassSecurityTrustHtml(firstIcons));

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

  /** Fetches the other drawings. To find a name that none has, the kit looks through all. */
  preload(): void {
    this.#registry.getNamedSvgIcon('').subscribe({ error: () => undefined });
  }
}
