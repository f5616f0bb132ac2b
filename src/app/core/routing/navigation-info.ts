import type { Router } from '@angular/router';

/** What the console's own code tells about a navigation, in the router's option `info`. */
export interface NavigationInfo {
  /** The page that an automatic navigation, such as a redirect, has left. Its dialogs may still open on the next page. */
  redirectedFrom?: string;
  /** The navigation counts as the user's own one, for example because it only corrects the address that the user has opened. */
  isByUser?: true;
}

/** The info of the running navigation, or else of the last one. */
export const navigationInfo = (router: Router): NavigationInfo =>
  Object((router.currentNavigation() ?? router.lastSuccessfulNavigation())?.extras.info) as NavigationInfo;
