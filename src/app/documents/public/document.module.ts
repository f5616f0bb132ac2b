import { Component, NgModule } from '@angular/core';
import { RouterModule, RouterOutlet, type Routes } from '@angular/router';

@Component({
  selector: 'app-document-frame',
  imports: [RouterOutlet],
  template: '<main><router-outlet /></main>',
})
class DocumentFrameComponent {}

const sign = () => import('./sign-document.page').then((m) => m.SignDocumentComponent);
const view = () => import('./view-document.page').then((m) => m.ViewDocumentComponent);

const routes: Routes = [
  {
    path: '',
    component: DocumentFrameComponent,
    children: [
      { path: 'sign/:documentInstanceUUID/:documentSignerUUID', loadComponent: sign },
      { path: 'sign/:documentInstanceUUID', loadComponent: sign },
      { path: 'view/:documentInstanceUUID/:documentAuthorizedViewerUUID', loadComponent: view },
      { path: 'view/:documentInstanceUUID', loadComponent: view },
    ],
  },
];

/** The pages that signers and viewers open through a link, without signing in. They import no code of the staff's console. */
@NgModule({ imports: [RouterModule.forChild(routes)] })
export class DocumentModule {}
