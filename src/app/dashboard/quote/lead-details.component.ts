/*
 * Turns a lead into eight pairs of caption and value and shows them as a description list. The
 * pairs are computed from the `lead` input, the translated words and the setting for counting days
 * or nights, so they follow a new lead. The template shows a dash for an empty value.
 */
import { Component, computed, inject, input } from '@angular/core';

import { ConfigService } from '../../core/config.service';
import { TranslationService } from '../../core/translation.service';
import { countsDays } from '../../records/counts-days';
import { shownDate } from '../../shared/dates/shown-date.model';
import type { Lead } from '../dashboard.model';

/** Shows for whom a quote is, and for which dates. */
@Component({
  selector: 'app-lead-details',
  template: `
    <dl>
      @for (line of lines(); track $index) {
        <div>
          <dt>{{ line[0] }}</dt>
          <dd>{{ line[1] || '–' }}</dd>
        </div>
      }
    </dl>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: repeat(4, auto);
      gap: 0.625rem 1rem;
      margin: 0;
      font: var(--mat-sys-body-medium);
      letter-spacing: 0;
    }
    @media (width <= 37.5em) {
      dl {
        grid-template-columns: 1fr 1fr;
      }
      div:is(:nth-child(3), :nth-child(4)) {
        grid-column: span 2;
      }
    }
    dt {
      color: var(--mat-sys-on-surface-variant);
      font: var(--mat-sys-body-small);
    }
    dd {
      margin: 0;
      overflow-wrap: anywhere;
    }
  `,
})
export class LeadDetailsComponent {
  readonly #config = inject(ConfigService);
  readonly #translate = inject(TranslationService);

  readonly lead = input.required<Lead>();

  /**
   * The order matters for the styles: on narrow screens the third and fourth pairs, email and
   * phone, take the full width.
   */
  protected readonly lines = computed(() => {
    // `byDays` is also used as a number: a stay of 3 nights is shown as 3, or as 4 when days are
    // counted. A missing length counts as 0, which appears as a dash when nights are counted.
    const [lead, words, byDays] = [this.lead(), this.#translate.items, countsDays(this.#config)];
    return [
      ['First Name', lead.firstName],
      ['Last Name', lead.lastName],
      ['Email', lead.email],
      ['Mobile Phone', lead.MobilePhone],
      [words['arrivedAlt'] || 'Arrived On', shownDate(lead.SessionStartDate)],
      [byDays ? 'Number of Days' : 'Number of Nights', Number(lead.lengthofstay ?? 0) + Number(byDays)],
      [words['departedAlt'] || 'Departing On', shownDate(lead.SessionEndDate)],
      [words['confirmationNum'] || 'Confirmation #', lead.confirmationNumber],
    ];
  });
}
