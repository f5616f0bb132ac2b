import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, output, signal, type TemplateRef } from '@angular/core';
import type { FormControl, FormGroup } from '@angular/forms';
import { MatExpansionModule, type MatExpansionPanel } from '@angular/material/expansion';
import { RouterLink } from '@angular/router';
import { firstValueFrom, type Observable } from 'rxjs';

import { NoticeService } from '../../core/notices/notice.service';
import type { ListSource } from '../../core/requests/loaded-list';
import { RecordViewService } from '../../record-views/record-view.service';
import { shownDate, type StoredDate } from '../../shared/dates/shown-date.model';
import { discardQuestion } from '../../shared/dialogs/dialog.component';
import { injectDialogs } from '../../shared/dialogs/dialogs';
import { keepUnsaved } from '../../shared/dialogs/may-leave';
import { LoadFailureComponent } from '../../shared/lists/load-failure.component';
import { buttonParts } from '../../shared/page/button-parts';

/** A template linked to a schedule, with the server's preview of the next charge or expense. */
export interface ShownLink {
  id: number;
  template: string;
  templateAddress: string;
  schedule: string;
  scheduleId: number;
  /** Creates the next charge or expense now. Missing if there is nothing to create. */
  create?: () => unknown;
  remove: () => unknown;
  checks: ShownCheck[];
}

export interface ShownCheck {
  err?: string;
  warn?: boolean;
  warntext?: string;
  finished: number | boolean;
  /** Details by caption. The first one is the record to which the link is assigned. */
  facts?: Facts;
  preview?: () => unknown;
}

type Facts = Record<string, string | number | null | undefined>;

export const shownSpan = (from: StoredDate, to: StoredDate) => `${shownDate(from)}-${shownDate(to)}`;

/**
 * Sends one change at a time and shows its notice. The promise tells whether it succeeded. `refresh` also runs after a failure.
 */
export function injectScheduleChange(refresh: () => void) {
  const notices = inject(NoticeService);
  const sending = signal(false);
  const send = async (request: () => Observable<unknown>, notice: string): Promise<boolean> => {
    if (sending()) return false;
    sending.set(true);
    try {
      await firstValueFrom(request());
      void notices.show(notice);
      return true;
    } catch (failure) {
      notices.failed(failure);
      return false;
    } finally {
      sending.set(false);
      refresh();
    }
  };
  return { send, sending: sending.asReadonly() };
}

/** The panel that links a record to templates and schedules, for charges or expenses. */
@Component({
  selector: 'app-schedule-panel',
  imports: [buttonParts, RouterLink, LoadFailureComponent, MatExpansionModule, NgTemplateOutlet],
  host: { class: 'panels' },
  templateUrl: './schedule-panel.component.html',
  styleUrl: './schedule-panel.component.scss',
})
export class SchedulePanelComponent {
  readonly #dialogs = injectDialogs();
  protected readonly views = inject(RecordViewService);

  readonly what = input.required<'Charge' | 'Expense'>();
  readonly list = input.required<ListSource>();
  readonly links = input.required<ShownLink[]>();
  /** True while a change is being sent. */
  readonly sending = input.required<boolean>();
  /** The fields for a new link. They are created when the panel opens. */
  readonly fields = input.required<TemplateRef<unknown>>();
  readonly form = input.required<FormGroup>();
  /** The two select fields for a new link. If one is filled, the user is asked before leaving. */
  readonly choices = input.required<FormControl[]>();
  readonly opened = output();
  readonly submitted = output();

  protected readonly entries = Object.entries;
  /** False while the list is loading, because the shown period may no longer be the next one. */
  protected readonly mayCreate = computed(() => !this.sending() && !this.list().loading());

  constructor() {
    keepUnsaved(() => this.isEntered());
  }

  protected isEntered(): boolean {
    return this.choices().some(({ value }) => value);
  }

  protected async close(panel: MatExpansionPanel): Promise<void> {
    if (this.isEntered() && !(await this.#dialogs.confirm(discardQuestion))) return;
    this.form().reset();
    panel.close();
  }

  protected async remove({ template, remove }: ShownLink): Promise<void> {
    const message = `Are you sure you want to remove the schedule of "${template}"? The charges or expenses that it has created stay.`;
    if (await this.#dialogs.confirm({ title: 'Remove Schedule', message })) remove();
  }
}
