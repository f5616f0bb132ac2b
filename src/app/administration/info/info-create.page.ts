/*
 * Lets the user create, edit and reorder the sub-categories of the guest information. One list
 * holds the loaded rows, and an ordering built on it supplies the rows on the page and saves a new
 * order. Each row opens a form in a panel. When a form has saved, the page puts the result into
 * the stored list itself: a new section goes to the end, and a changed one takes the place of the
 * old.
 */
import { Component, inject } from '@angular/core';
import { tap } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import { LoadedList } from '../../core/requests/loaded-list';
import { basedOn } from '../../core/requests/version.model';
import { EditPanelComponent } from '../../shared/lists/edit-panel.component';
import { orderParts } from '../../shared/lists/orderable';
import { Ordering } from '../../shared/lists/ordering';
import { PanelListPageComponent } from '../../shared/lists/panel-list-page.component';
import { AdministrationService } from '../administration.service';
import { type GuestInfoSubCategory, infoCategories, unnamed } from './info.model';
import { SubCategoryFormComponent } from './sub-category-form.component';

/** Manages the sections of the guest app's information pages. All categories share one order. */
@Component({
  selector: 'app-info-create',
  imports: [EditPanelComponent, orderParts, PanelListPageComponent, SubCategoryFormComponent],
  template: `
    <app-panel-list-page
      heading="Sub-categories"
      listHeading="Edit a section"
      what="sub-categories"
      icon="info"
      emptyText="Sub-categories are the headings of the information in the guest app."
      [list]="sections"
    >
      <h2 aboveList>New sub-category</h2>
      <app-edit-panel adds aboveList heading="Create sub-category">
        <ng-template><app-sub-category-form (saved)="stored.set([...sections.rows(), $event])" /></ng-template>
      </app-edit-panel>
      <div class="panels" [appOrderable]="sections.rows()" (moved)="sections.move($event)">
        @for (section of sections.rows(); track section.customerInfoCategoryId) {
          <app-edit-panel
            [appOrderRow]="section"
            [heading]="section.title"
            [untitled]="unnamed"
            [detail]="categoryOf(section)"
          >
            <button [appOrderHandle]="section.title"></button>
            <ng-template
              ><app-sub-category-form [subCategory]="section" (saved)="replace(section, $event)"
            /></ng-template>
          </app-edit-panel>
        }
      </div>
    </app-panel-list-page>
  `,
  styles: 'h2 { margin: 0 0 0.5rem; font: var(--mat-sys-title-medium); }',
})
export class InfoCreateComponent {
  readonly #administration = inject(AdministrationService);
  readonly #notices = inject(NoticeService);
  /**
   * A template can read only members of its class, so the imported constant is repeated here.
   */
  protected readonly unnamed = unnamed;

  /**
   * Must be declared before the ordering, which receives it when the fields are initialized.
   */
  protected readonly stored = new LoadedList(() => this.#administration.getInfoTitles());
  protected readonly sections = new Ordering<GuestInfoSubCategory>(this.stored, {
    id: 'customerInfoCategoryId',
    // Sends the ids of all sections in their new order, not just the moved one. Rows 4, 9 and 2
    // give sortedIds [4, 9, 2]. The notice appears only after the request has succeeded.
    save: (all) =>
      this.#administration
        .updateInfoCategoryOrder(
          basedOn(all, { sortedIds: all.map(({ customerInfoCategoryId }) => customerInfoCategoryId) }),
        )
        .pipe(tap(() => void this.#notices.show('Category Order Updated'))),
  });

  constructor() {
    this.stored.load();
  }

  /**
   * Turns the stored category value into its display text. An unknown value gives undefined, so
   * the panel has no detail to show.
   */
  protected categoryOf({ category }: GuestInfoSubCategory): string | undefined {
    return infoCategories.find(({ value }) => value === category)?.text;
  }

  /**
   * Finds the section by identity, not by id, so the first argument must be the very object from
   * the displayed rows. The other rows stay the same objects.
   */
  protected replace(before: GuestInfoSubCategory, saved: GuestInfoSubCategory): void {
    // Starts from the rows as the page shows them, so the saved section keeps its position in the
    // current order.
    this.stored.set(this.sections.rows().map((section) => (section === before ? saved : section)));
  }
}
