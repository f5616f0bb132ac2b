import { Directive, inject, input } from '@angular/core';
import { Router } from '@angular/router';

/**
 * A link for lists of thousands of rows: `routerLink` takes longer to work out its address than such a row takes to be drawn.
 * It takes an absolute address. Without one, it leads nowhere.
 */
@Directive({ selector: 'a[appLink]', host: { '[attr.href]': 'appLink()', '(click)': 'follow($event)' } })
export class LinkDirective {
  readonly #router = inject(Router);

  readonly appLink = input.required<string | null | undefined>();

  protected follow(click: MouseEvent): void {
    const address = this.appLink();
    // With a key held, the browser opens a tab or a window.
    if (!address || click.button || click.ctrlKey || click.shiftKey || click.altKey || click.metaKey) return;
    click.preventDefault();
    void this.#router.navigateByUrl(address);
  }
}
