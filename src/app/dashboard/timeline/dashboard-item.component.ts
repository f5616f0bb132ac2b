import { Component, computed, ElementRef, inject, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { shownDate } from '../../shared/dates/shown-date.model';
import { injectDialogs, lazyDialog } from '../../shared/dialogs/dialogs';
import { barColors } from '../../shared/page/colors';
import { LinkDirective } from '../../shared/page/link.directive';
import { scaled } from '../../shared/page/text-scale';
import type { DashboardItem } from '../dashboard.model';
import { DashboardService } from '../dashboard.service';
import { DashboardIconComponent } from './dashboard-icon.component';
import { placeOf, sectionsOf, shownPart, type Span } from './geometry';
import { DashboardLinks } from './links';
import { markEdges, marksOf } from './marks';
import type { Look } from './row-layout';

const itemCard = lazyDialog(() => import('./item-card.component'));

const optionStates: Record<number, { icon: string; text: string } | undefined> = {
  1: { icon: 'pending', text: 'Open option' },
  2: { icon: 'send', text: 'Sent option' },
  3: { icon: 'check_circle', text: 'Booked option' },
};

const lengthOf = ({ from, to }: Span) => to - from;

/** How much fits into a caption of this width: the initials, the name, or also the company and the button for details. */
const sizeOf = (pixels: number) => (pixels < scaled(44) ? 'tiny' : pixels < scaled(125) ? 'short' : 'long');

const letterWidth = scaled(10);

function initialsOf(name: string): string {
  const [first = '', ...others] = name.match(/(?<!\S)\p{L}/gu) ?? [];
  return first + (others.at(-1) ?? '');
}

/** A cache of formatted dates. Thousands of bars share a few dates, and formatting a date takes longer than drawing a bar. */
const dayNames = new Map<string | undefined, string>();
function dayName(date: string | undefined): string {
  if (!dayNames.has(date)) dayNames.set(date, shownDate(date, 'dayOfYear', 'local'));
  return dayNames.get(date)!;
}

/**
 * A bar with its caption and its icons, or the icons of a unit. It is positioned in the row's box, which is as wide as the
 * period.
 */
@Component({
  selector: 'app-dashboard-item',
  imports: [DashboardIconComponent, LinkDirective, MatIcon],
  host: { '[class]': 'item().type', '[class.compact]': '!full()', '(click)': 'forward($event.target)' },
  templateUrl: './dashboard-item.component.html',
  styleUrl: './dashboard-item.component.scss',
})
export class DashboardItemComponent {
  readonly #dashboard = inject(DashboardService);
  readonly #dialogs = injectDialogs();
  readonly #host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #links = inject(DashboardLinks);

  readonly item = input.required<DashboardItem>();
  readonly look = input.required<Look>();
  /** The width of the period in pixels. */
  readonly periodWidth = input.required<number>();
  /** Whether the icons of a bar are shown. */
  readonly full = input(true);

  /**
   * The colored sections of the bar. One of them has the caption: the section with the stay itself, or if that is out of view,
   * the one with the largest visible part.
   */
  protected readonly sections = computed(() => {
    const [item, { axis, shown }] = [this.item(), this.look()];
    const sections = item.type === 'room' ? [] : sectionsOf(item, shown);
    const inSight = sections.filter((section) => lengthOf(shownPart(section, axis)) > 0);
    const [longest] = inSight.toSorted((a, b) => lengthOf(shownPart(b, axis)) - lengthOf(shownPart(a, axis)));
    const ground = inSight.find(({ prop }) => prop === 'start') ?? longest ?? sections[0];
    return sections.map((section) => {
      const [whole, part] = [placeOf(section, axis), placeOf(shownPart(section, axis), axis)];
      const { border, ink } = barColors(section.color);
      const pixels = (part.width / 100) * this.periodWidth();
      const caption = {
        ink: item.type === 'option' ? undefined : ink,
        size: sizeOf(pixels),
        text: sizeOf(pixels) === 'tiny' ? initialsOf(item.text ?? '').slice(0, pixels / letterWidth) : item.text,
        padding: `${part.x - whole.x}% ${Math.max(0, whole.width - part.width - (part.x - whole.x))}%`,
      };
      return { prop: section.prop, ...whole, border, caption: section === ground ? caption : undefined };
    });
  });

  protected readonly link = computed(() => this.#links.dashboardItemLink(this.item()));
  protected readonly optionState = computed(() => optionStates[this.item().dealStatusId ?? 0]);
  protected readonly company = computed(() => (this.look().shown['showCompany'] && this.item().companyname) || '');
  protected readonly summary = computed(() => {
    const { text, start, end, type, status } = this.item();
    const days = [start, end].map(dayName).join(' – ');
    // The visible text comes first, so that users of voice control can call the bar by it.
    return [
      text,
      this.company(),
      type === 'option' && (this.optionState()?.text ?? 'Option'),
      this.#dashboard.statusNames().get(status),
      days,
    ]
      .filter(Boolean)
      .join(', ');
  });

  protected readonly marks = computed(() => {
    const { axis, shown } = this.look();
    const marks = this.full() || this.item().type === 'room' ? marksOf(this.item(), axis, shown) : [];
    return markEdges(marks, axis).map((left, index) => ({ left, mark: marks[index]! }));
  });

  /** A click on the bar itself works like a click on the first link or button in it. */
  protected forward(target: EventTarget | null): void {
    if (target instanceof HTMLElement && target.matches('.section, .words'))
      this.#host.querySelector<HTMLElement>('.words > :is(button, a)')?.click();
  }

  protected openOverlay(click: Event): void {
    void this.#dialogs.popover(click, itemCard, this.item());
  }
}
