import { inject, Pipe, type PipeTransform } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import type { HintedField } from '../../core/field-hints.model';

/**
 * What the server says about a field, or an empty text: `[hint]="'companyLease' | fieldHint"`. Use it for a setting that only
 * some servers act on. It isn't pure, because the configuration can load after the page.
 */
@Pipe({ name: 'fieldHint', pure: false })
export class FieldHintPipe implements PipeTransform {
  readonly #config = inject(ConfigService);

  transform(field: HintedField): string {
    return this.#config.config.fieldHints?.value[field] ?? '';
  }
}
