import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';

import { RootModule } from './app/root.module';
import { environment } from './environments/environment';

if (environment.production) enableProdMode();

// Who is signed in needs the frame and the first list next: their code comes while the console starts.
if (location.pathname.startsWith('/main') && localStorage.getItem('CapacitorStorage.userInfo')) {
  import('./app/main-layout/frame.routes').catch(() => undefined);
  // The guests' pages have this too, so it stands in a file of its own.
  import('./app/core/notices/submit-block.component').catch(() => undefined);
}

platformBrowser()
  .bootstrapModule(RootModule)
  .catch((failure: unknown) => console.error(failure));
