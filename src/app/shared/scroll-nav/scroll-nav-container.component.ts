import { afterRenderEffect, Component, computed, contentChildren, inject, input, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';

import { SearchFieldComponent } from '../lists/search-field.component';
import { keepInPlace } from '../page/keep-in-place';
import { PageComponent } from '../page/page.component';
import { ScrollNavSectionComponent } from './scroll-nav-section.component';

/** A page with several `app-scroll-nav-section`s and a list of links to them. Buttons with `pageActions` go into its header. */
@Component({
  selector: 'app-scroll-nav-container',
  imports: [RouterLink, PageComponent, SearchFieldComponent],
  template: `
    <app-page [heading]="heading()" [loading]="loading()">
      @if (filter()) {
        <app-search-field
          pageSearch
          [name]="filter()"
          [(text)]="filterString"
          (change)="commit()"
          (entered)="commit()"
          (cleared)="commit()"
        />
      }
      <ng-content select="[pageActions]" ngProjectAs="[pageActions]" />
      <div class="columns">
        <nav aria-label="Sections">
          @for (section of sections(); track section) {
            <a
              routerLink="."
              replaceUrl
              [fragment]="section.uniqueId()"
              [class.active]="section.active()"
              (click)="leadTo(section)"
              >{{ section.title() }}</a
            >
          }
        </nav>
        <div class="sections"><ng-content /></div>
      </div>
    </app-page>
  `,
  styleUrl: './scroll-nav-container.component.scss',
})
export class ScrollNavContainerComponent {
  readonly #fragment = toSignal(inject(ActivatedRoute).fragment);

  readonly heading = input.required<string>();
  /** While sections are loading, the page doesn't scroll to the section in the address, because that would still move. */
  readonly loading = input(false);
  /** The placeholder of the filter field. Without it, there is no such field. */
  readonly filter = input('');
  /** Emits the filter's text when the user has finished typing. */
  readonly filterValue = output<string>();

  protected readonly filterString = signal('');
  protected readonly sections = contentChildren(ScrollNavSectionComponent);
  readonly #named = computed(() =>
    this.loading() ? undefined : this.sections().find((section) => section.uniqueId() === this.#fragment()),
  );

  constructor() {
    afterRenderEffect((onCleanup) => {
      const section = this.#named();
      this.leadTo(section);
      if (section) onCleanup(keepInPlace(section.element, section.element.parentElement!));
    });
  }

  protected commit(): void {
    this.filterValue.emit(this.filterString());
  }

  protected leadTo(section: ScrollNavSectionComponent | undefined): void {
    section?.element.scrollIntoView();
    section?.element.focus({ preventScroll: true });
  }
}
