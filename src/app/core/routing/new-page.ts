import { type ActivatedRouteSnapshot, BaseRouteReuseStrategy } from '@angular/router';

/**
 * A page that makes something new (`isNew` in its route's data) begins anew also where it leads to itself, for another list.
 */
export class NewPageStrategy extends BaseRouteReuseStrategy {
  override shouldReuseRoute(next: ActivatedRouteSnapshot, shown: ActivatedRouteSnapshot): boolean {
    return super.shouldReuseRoute(next, shown) && !(next.data['isNew'] && next.params['id'] !== shown.params['id']);
  }
}
