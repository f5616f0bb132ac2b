import type { Routes } from '@angular/router';

import { PostListComponent } from './feed/post-list.page';

const form = { loadComponent: () => import('./form/post-form.page').then((m) => m.PostFormPage) };

export const postRoutes: Routes = [
  // The list is loaded together with these routes, because loading it separately would take another round trip.
  { path: '', pathMatch: 'full', component: PostListComponent },
  { path: 'new', ...form },
  { path: 'edit/:postId', ...form },
  { path: ':postId', loadComponent: () => import('./feed/post.page').then((m) => m.PostPageComponent) },
];
