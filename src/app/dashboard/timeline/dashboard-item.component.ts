import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';

import { shownDate } from '../../shared/dates/shown-date';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import type { DashboardItem } from '../dashboard.model';
import { barColors } from './colors';
import { DashboardIconComponent } from './dashboard-icon.component';
import { placeOf, sectionsOf, shownPart, type Span } from './geometry';
import { DashboardLinks } from './links';
import { markEdges, marksOf } from './marks';
import type { Look } from './row-layout';

const optionStates: Record<number, { icon: string; text: string } | undefined> = {
  1: { icon: 'pending', text: 'Open option' },
  2: { icon: 'send', text: 'Sent option' },
  3: { icon: 'check_circle', text: 'Booked option' },
};

const lengthOf = ({ from, to }: Span) => to - from;

/** A bar with its caption and its points, or the points of a unit, in a box as wide as the period. */
@Component({
  selector: 'app-dashboard-item',
  imports: [DashboardIconComponent, MatIcon, RouterLink],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'item().type', '[class.compact]': '!full()', '(click)': 'forward($event.target)' },
  templateUrl: './dashboard-item.component.html',
  styleUrl: './dashboard-item.component.scss',
})
export class DashboardItemComponent {
  readonly #dialogs = injectDialogs();
  readonly #links = inject(DashboardLinks);

  readonly item = input.required<DashboardItem>();
  readonly look = input.required<Look>();
  /** False leaves out the points of a bar. */
  readonly full = input(true);

  protected readonly sections = computed(() => {
    const { axis, shown } = this.look();
    const sections = this.item().type === 'room' ? [] : sectionsOf(this.item(), shown);
    return sections.map((section) => ({ ...section, ...placeOf(section, axis), ...barColors(section.color) }));
  });

  /** It stands on one colour, and in sight: on the item's own section, else on the one of which most is shown. */
  protected readonly caption = computed(() => {
    const { axis } = this.look();
    const parts = this.sections()
      .map((section) => ({ ...section, ...shownPart(section, axis) }))
      .sort((one, other) => lengthOf(other) - lengthOf(one));
    const ground = parts.find((part) => part.prop === 'start' && lengthOf(part) > 0) ?? parts[0];
    return ground && { ...placeOf(ground, axis), ink: this.item().type === 'option' ? undefined : ground.ink };
  });

  protected readonly link = computed(() => this.#links.dashboardItemLink(this.item()));
  protected readonly optionState = computed(() => optionStates[this.item().dealStatusId ?? 0]);
  protected readonly company = computed(() => (this.look().shown['showCompany'] && this.item().companyname) || '');
  protected readonly summary = computed(() => {
    const { text, start, end, type } = this.item();
    const days = [start, end].map((date) => shownDate(date, 'dayOfYear', 'local')).join(' – ');
    return [type === 'option' && (this.optionState()?.text ?? 'Option'), text, this.company(), days]
      .filter(Boolean)
      .join(', ');
  });

  protected readonly marks = computed(() => {
    const { axis, shown } = this.look();
    const marks = this.full() || this.item().type === 'room' ? marksOf(this.item(), axis, shown) : [];
    return markEdges(marks, axis).map((left, index) => ({ left, mark: marks[index]! }));
  });

  /** A click on the bar beside its words does what their first control does. */
  protected forward(target: EventTarget | null): void {
    if (target instanceof HTMLElement && target.matches('.caption, .words'))
      target.querySelector<HTMLElement>('button, a')?.click();
  }

  protected openOverlay(click: Event): void {
    void this.#dialogs.popover(click, import('./item-card.component'), this.item());
  }
}
