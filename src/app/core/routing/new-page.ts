import { type ActivatedRouteSnapshot, BaseRouteReuseStrategy } from '@angular/router';

/**
 * Angular reuses the component when only a parameter of the route changes. A page that creates a record (`isNew` in the route's
 * data) must be created again instead, so that its form is empty.
 */
export class NewPageStrategy extends BaseRouteReuseStrategy {
  override shouldReuseRoute(next: ActivatedRouteSnapshot, shown: ActivatedRouteSnapshot): boolean {
    return super.shouldReuseRoute(next, shown) && !(next.data['isNew'] && next.params['id'] !== shown.params['id']);
  }
}
