import { Component, computed, ElementRef, inject, input, linkedSignal, output } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';
import { switchMap } from 'rxjs';

import { injectPageSettled } from '../../core/current/page-settled';
import { LoginService } from '../../core/session/login.service';
import { RecordViewService } from '../../record-views/record-view.service';
import { RecordsService } from '../../records/records.service';
import { CountComponent } from './count.component';
import { currentEntry } from './current-entry';
import type { NavigationEntry, NavigationSection } from './navigation';

/** The navigation at the side. Each entry has a count, and buttons to add something. */
@Component({
  selector: 'app-side-navigation',
  imports: [CountComponent, RouterLink, MatIcon],
  templateUrl: './side-navigation.component.html',
  styleUrl: './side-navigation.component.scss',
})
export class SideNavigationComponent {
  readonly #records = inject(RecordsService);
  readonly login = inject(LoginService);
  readonly views = inject(RecordViewService);

  /** Undefined until everything that decides about the entries is loaded, so that no entry moves later. */
  readonly sections = input.required<NavigationSection[] | undefined>();
  /** The path of the shown page. */
  readonly path = input.required<string>();
  readonly closing = output();

  /** The path of the entry to which the shown page belongs. */
  readonly current = computed(() => {
    const entries = this.sections()?.flatMap((section) => section.entries) ?? [];
    return currentEntry(entries, this.path(), this.#records.activeRecordViewId)?.path;
  });
  readonly currentSection = computed(
    () => this.sections()?.find(({ entries }) => entries.some(({ path }) => path === this.current()))?.name,
  );
  /** The names of the expanded sections. A section expands automatically when one of its pages is opened. */
  readonly unfolded = linkedSignal<string | undefined, (string | undefined)[]>({
    source: this.currentSection,
    computation: (name, before) => [...(before?.value ?? []), name],
  });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const settled = injectPageSettled();
    // Waits until the page is loaded, because measuring the navigation earlier would delay it.
    toObservable(this.current)
      .pipe(switchMap(() => settled))
      .subscribe(() => host.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' }));
  }

  toggle({ name }: NavigationSection): void {
    this.unfolded.update((names) =>
      names.includes(name) ? names.filter((other) => other !== name) : [...names, name],
    );
  }

  waitingIn({ entries }: NavigationSection): number {
    return entries.reduce((sum, { count }) => sum + (count ?? 0), 0);
  }

  protected leave({ closesDrawer }: NavigationEntry): void {
    if (closesDrawer) this.closing.emit();
  }
}
