/*
 * Displays a `RowList` under a heading, with buttons to add, delete and restore rows and handles
 * to reorder them. The component holds no rows itself: each action is passed to the list, and the
 * template follows the list's `rows()` and `trash()`. The parent supplies the fields as a
 * template, which is rendered once per row and receives that row as its implicit context.
 */
import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, contentChild, effect, input, type TemplateRef } from '@angular/core';
import type { AbstractControl } from '@angular/forms';

import { captions } from '../../shared/fields/field';
import type { RowList } from '../../shared/forms/row-list';
import { orderParts } from '../../shared/lists/orderable';
import { buttonParts } from '../../shared/page/button-parts';

/** A list of rows in the post form. The template `#rowFields` in its content contains the fields of a row. */
@Component({
  selector: 'app-post-rows',
  imports: [buttonParts, NgTemplateOutlet, orderParts],
  template: `
    <section>
      <header>
        <h2>{{ heading() }}</h2>
        <ng-content />
        @if (!plain() && list().trash().length) {
          <button matButton type="button" [attr.aria-label]="'Restore ' + what()" (click)="list().restore()">
            <mat-icon svgIcon="restore_from_trash" />Restore
          </button>
        }
        <button matButton="tonal" type="button" [attr.aria-label]="'Add ' + what()" (click)="list().add()">
          <mat-icon svgIcon="add" />Add
        </button>
      </header>
      <div [appOrderable]="list().rows()" [fixed]="plain()" (moved)="list().arrange($event.shown)">
        @for (row of list().rows(); track row) {
          <div class="row" [appOrderRow]="row">
            @if (!plain()) {
              <button [appOrderHandle]="what()"><mat-icon svgIcon="drag_indicator" /></button>
            }
            <div class="fields"><ng-container *ngTemplateOutlet="fields(); context: { $implicit: row }" /></div>
            <button matIconButton type="button" [attr.aria-label]="'Delete ' + what()" (click)="list().remove(row)">
              <mat-icon svgIcon="delete" />
            </button>
          </div>
        }
      </div>
    </section>
  `,
  styles: `
    :host section {
      padding-bottom: 0.75rem;
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0.5rem;
    }
    header h2 {
      flex: 1;
      margin: 0;
    }
    .row {
      display: flex;
      align-items: start;
      gap: 0.5rem;
      padding-top: 0.875rem;
    }
    .row > button {
      margin-top: 0.25rem;
    }
    .fields {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class PostRowsComponent<Row extends AbstractControl> {
  readonly heading = input.required<string>();
  /** The word for a row, for use in a sentence. */
  readonly what = input.required<string>();
  /**
   * The lists built by `postForm` are part of the form, so adding or deleting a row here changes
   * the form itself. The template tracks rows by identity, so the list has to keep the same row
   * objects when it is rearranged. Otherwise the fields would be created anew and lose the focus.
   */
  readonly list = input.required<RowList<Row>>();
  /** Whether the rows can't be reordered or restored after they were removed. */
  readonly plain = input(false, { transform: booleanAttribute });

  /**
   * Without a `#rowFields` template in the content, reading this throws an error. The context has
   * no type, so the parent must know that it receives a row.
   */
  protected readonly fields = contentChild.required<TemplateRef<unknown>>('rowFields');

  constructor() {
    // Stores the signal of the heading instead of its text, so a later reader gets the current
    // heading. This has to be an effect, because required inputs aren't set yet in the
    // constructor. It runs again if the parent passes another list.
    effect(() => captions.set(this.list(), this.heading));
  }
}
