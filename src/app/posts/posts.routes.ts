import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../shared/forms/may-leave';
import { PostListComponent } from './feed/post-list.page';

const canDeactivate = [askBeforeLeaving];
const form = { loadComponent: () => import('./form/post-form.page').then((m) => m.PostFormPage), canDeactivate };

export const postRoutes: Routes = [
  // It comes with these routes, which saves its first opening a round trip.
  { path: '', pathMatch: 'full', component: PostListComponent, canDeactivate },
  { path: 'new', ...form },
  { path: 'edit/:postId', ...form },
  { path: ':postId', loadComponent: () => import('./feed/post.page').then((m) => m.PostPageComponent), canDeactivate },
];
