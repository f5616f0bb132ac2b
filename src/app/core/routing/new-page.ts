import { type ActivatedRouteSnapshot, BaseRouteReuseStrategy } from '@angular/router';

/** The path of one route, without its parents. */
export const pathOf = ({ url }: ActivatedRouteSnapshot): string => url.map(({ path }) => path).join('/');

/**
 * Creates a new page component for each record. Angular would reuse the component if only a parameter of the address changes.
 * A save that is still running would then find the next record in its form.
 *
 * A page whose route has `reused` in its data is reused nevertheless, and has to follow the address itself.
 */
export class NewPageStrategy extends BaseRouteReuseStrategy {
  override shouldReuseRoute(next: ActivatedRouteSnapshot, shown: ActivatedRouteSnapshot): boolean {
    return super.shouldReuseRoute(next, shown) && (Boolean(next.data['reused']) || pathOf(next) === pathOf(shown));
  }
}
