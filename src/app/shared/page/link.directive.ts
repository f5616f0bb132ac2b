import { Location } from '@angular/common';
import { booleanAttribute, computed, Directive, inject, input } from '@angular/core';
import { ActivatedRoute, type Params, Router } from '@angular/router';

/** The `info` of its navigations, which tells them from those with which a page leads on by itself. */
export const byLink = { isByLink: true };

type Piece = string | number | Params | null | undefined;

/**
 * A link to a page of the console: its address as text, or in pieces, of which the first may hold several steps. It is
 * relative to the shown page unless it begins with `/`. The router's own link takes longer to work out its address than its
 * row takes to be drawn.
 */
@Directive({
  selector: 'a[routerLink]',
  exportAs: 'link',
  host: { '[attr.href]': 'href()', '(click)': 'follow($event)' },
})
export class LinkDirective {
  readonly #location = inject(Location);
  readonly #route = inject(ActivatedRoute);
  readonly #router = inject(Router);

  /** Without one, it leads nowhere. */
  readonly routerLink = input.required<string | readonly Piece[] | null | undefined>();
  readonly queryParams = input<Params>();
  readonly fragment = input<string>();
  readonly state = input<object>();
  /** The way back passes over the page that is left. */
  readonly replaceUrl = input(false, { transform: booleanAttribute });

  readonly #address = computed(() => {
    const link = this.routerLink();
    if (link == null) return undefined;
    const [start, ...pieces] = typeof link === 'string' ? [link] : link;
    const [, path, rest] = /^([^?#]*)(.*)$/s.exec(String(start))!;
    // A page stays when only its record changes, and its links follow.
    const steps = path!.startsWith('/') ? [] : (this.#router.lastSuccessfulNavigation(), pathOf(this.#route));
    for (const step of path!.split('/')) {
      if (step === '..') steps.pop();
      else if (step && step !== '.') steps.push(step);
    }
    for (const piece of pieces) {
      if (typeof piece === 'object' && piece) steps.push(steps.pop() + asText(piece, ';'));
      else steps.push(encodeURIComponent(String(piece)));
    }
    const query = asText(this.queryParams() ?? {}, '&').replace('&', '?');
    const fragment = this.fragment();
    return `/${steps.join('/')}${rest}${query}${fragment ? `#${encodeURIComponent(fragment)}` : ''}`;
  });
  protected readonly href = computed(() => {
    const address = this.#address();
    return address === undefined ? null : this.#location.prepareExternalUrl(address);
  });
  /** Whether this page, or one below it, is the shown one. */
  readonly isActive = computed(() => {
    this.#router.lastSuccessfulNavigation();
    const [shown] = this.#router.url.split(/[?#]/);
    return `${shown}/`.startsWith(`${this.#address()}/`);
  });

  protected follow(click: MouseEvent): void {
    const address = this.#address();
    const { target } = click.currentTarget as HTMLAnchorElement;
    const isForBrowser = click.button || click.ctrlKey || click.shiftKey || click.altKey || click.metaKey;
    if (address === undefined || isForBrowser || (target && target !== '_self')) return;
    click.preventDefault();
    const [replaceUrl, state] = [this.replaceUrl(), this.state()];
    void this.#router.navigateByUrl(address, { replaceUrl, state, info: byLink });
  }
}

const pathOf = ({ snapshot }: ActivatedRoute): string[] => snapshot.pathFromRoot.flatMap(({ url }) => url.map(String));

/** Each value with its name, behind the `mark`. What isn't there is left out. */
const asText = (values: Params, mark: string): string =>
  Object.entries(values)
    .filter(([, value]) => value != null)
    .map(([name, value]) => `${mark}${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('');
