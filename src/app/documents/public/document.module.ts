import { Component, inject, NgModule } from '@angular/core';
import { RouterModule, RouterOutlet, type Routes } from '@angular/router';

import { SubmitBlockComponent } from '../../core/notices/submit-block.component';
import { DocumentSignService } from './document-sign.service';

@Component({
  selector: 'app-document-frame',
  imports: [RouterOutlet, SubmitBlockComponent],
  template: `
    <main><router-outlet /></main>
    @if (docSign.submitCount()) {
      <app-submit-block />
    }
  `,
  styles: `
    app-submit-block {
      z-index: 2;
      background: rgb(0 0 0 / 20%);
    }
  `,
})
class DocumentFrameComponent {
  protected readonly docSign = inject(DocumentSignService);
}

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

/** The pages that signers and viewers open by a link, without signing in. They import nothing of the staff's console. */
@NgModule({ imports: [RouterModule.forChild(routes)] })
export class DocumentModule {}
