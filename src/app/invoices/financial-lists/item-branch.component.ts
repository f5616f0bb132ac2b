/*
 * Shows the accounts of an item and a panel for each child, which in turn contains this component
 * for that child. The content of a panel is a lazy template, so a deeper level is created when its
 * panel is first opened. A child with neither children nor accounts gets a disabled panel, which
 * ends the recursion. The name of the item itself isn't shown here; that is left to whatever
 * contains the component.
 */
import { Component, computed, input } from '@angular/core';
import { MatExpansionModule } from '@angular/material/expansion';

import { type Branch, holdsMore } from './item-tree';

/** Shows an item of a financial list with its accounts and sub-items. The user opens the tree level by level. */
@Component({
  selector: 'app-item-branch',
  imports: [MatExpansionModule],
  host: { class: 'panels' },
  template: `
    @if (accounts().length) {
      <div class="accounts">
        Accounts
        @for (account of accounts(); track $index) {
          <span class="badge active">{{ account }}</span>
        }
      </div>
    }
    @for (child of item().children; track child.financiallistId) {
      <mat-expansion-panel [hideToggle]="!holdsMore(child)" [disabled]="!holdsMore(child)">
        <mat-expansion-panel-header>
          <mat-panel-title>
            {{ titled(child.listitemname) }}
            @if (child.active === 0) {
              <span class="badge">Inactive</span>
            }
          </mat-panel-title>
          <mat-panel-description>{{ titled(child.listitemfullname) }}</mat-panel-description>
        </mat-expansion-panel-header>
        <ng-template matExpansionPanelContent><app-item-branch [item]="child" /></ng-template>
      </mat-expansion-panel>
    }
  `,
  styles: `
    :host {
      --mat-expansion-header-disabled-state-text-color: var(--mat-sys-on-surface);
    }
    .accounts,
    mat-panel-title {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;
    }
  `,
})
export class ItemBranchComponent {
  readonly item = input.required<Branch>();

  /**
   * A template can reach only members of its class, so the imported function is made available
   * here.
   */
  protected readonly holdsMore = holdsMore;
  /**
   * An account is either plain text or an object. For an object, `listitemname` is used if `name`
   * is null or undefined.
   */
  protected readonly accounts = computed(() =>
    (this.item().refAccounts ?? []).map((account) =>
      typeof account === 'string' ? account : (account.name ?? account.listitemname),
    ),
  );

  /** Full names look like "parent:child", so a word also begins after a colon. */
  protected titled(name: string | null | undefined): string {
    // "ASSETS:CASH ON HAND" becomes "Assets:Cash On Hand". The lookbehind leaves the separator out
    // of the match, and `\p{L}` also covers letters such as "é". A missing name gives an empty
    // text.
    return (name ?? '').toLowerCase().replace(/(?<=^|[\s:])\p{L}/gu, (letter) => letter.toUpperCase());
  }
}
