/*
 * Edits the guest app's style in one form, with an `Editor` that is given functions for loading,
 * converting, saving and reporting. The stored record is turned into form values by `styleValues`,
 * and the form values become a request body through `styleBody`. Both conversions need the stored
 * record's shape, so they are kept together outside the component.
 */
import { Component, inject } from '@angular/core';

import { environment } from '../../../environments/environment';
import { NoticeService } from '../../core/notices/notice.service';
import { basedOn } from '../../core/requests/version.model';
import { PlaceholderInsertComponent } from '../../placeholders/placeholder-insert.component';
import { Editor } from '../../shared/forms/editor';
import { formParts } from '../../shared/forms/form-parts';
import { AdminConfigService } from './admin-config.service';
import { styleBody, styleForm, styleValues } from './concierge-style';
import { type StyleColor, styleColors } from './configuration.model';

/** Configures the look of the guest app and the blocks on its screens. */
@Component({
  selector: 'app-config-concierge-style',
  imports: [formParts, PlaceholderInsertComponent],
  templateUrl: './concierge-style.component.html',
  styles: `
    h3 {
      margin: 0 0 0.5rem;
      font: var(--mat-sys-title-small);
    }
    p {
      margin: 0 0 0.75rem;
      color: var(--mat-sys-on-surface-variant);
    }
    .grid {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(var(--least, 8rem), 1fr));
      column-gap: 0.75rem;
    }
    .colors {
      --least: 15.5rem;

      row-gap: 0.5rem;
    }
    app-placeholder-insert {
      margin-top: 0.75rem;
    }
    .icon {
      --preview-height: 3rem;
    }
    .strip {
      --preview-width: 600px;
      --preview-height: 50px;
    }
  `,
})
export class ConfigConciergeStyleComponent {
  readonly #config = inject(AdminConfigService);
  readonly #notices = inject(NoticeService);

  readonly environment = environment;
  /**
   * `Object.entries` types its keys as plain strings, so the cast restores the color names. The
   * pairs keep the order in which `styleColors` declares them.
   */
  readonly colors = Object.entries(styleColors) as [StyleColor, string][];
  readonly form = styleForm();
  readonly editor = new Editor({
    form: this.form,
    values: styleValues,
    captions: () => ({ ...styleColors, chatImage: 'Chat Icon', background: 'Background Image' }),
    load: () => this.#config.getConciergeConfig(),
    // `styleBody` needs the stored record to tell a removed value from one that was never set.
    // `basedOn` connects the new body with that record, because `saveWebAppConfig` calls
    // `versionOf` on the body. Without a stored record, an empty one is used.
    save: (values, stored = {}) => this.#config.saveWebAppConfig(basedOn(stored, styleBody(values, stored))),
    saved: () => this.#notices.show('WebApp Settings Saved'),
  });
}
