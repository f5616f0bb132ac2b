import type { Routes } from '@angular/router';

import { askBeforeLeaving } from '../shared/forms/unsaved-input';

const form = {
  loadComponent: () => import('./form/post-form.page').then((m) => m.PostFormPage),
  canDeactivate: [askBeforeLeaving],
};

export const postRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./feed/post-list.page').then((m) => m.PostListComponent),
  },
  { path: 'new', ...form },
  { path: 'edit/:postId', ...form },
  { path: ':postId', loadComponent: () => import('./feed/post.page').then((m) => m.PostPageComponent) },
];
