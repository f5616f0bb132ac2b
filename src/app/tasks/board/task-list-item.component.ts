import { afterNextRender, Component, computed, ElementRef, inject, Injector, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';

import { ConfigService } from '../../core/config.service';
import { LoginService } from '../../core/session/login.service';
import { NoticeService } from '../../core/notices/notice.service';
import { injectSetUpAddress } from '../../record-views/set-up-address';
import { Clock } from '../../core/current/clock';
import { ShownDatePipe } from '../../shared/dates/shown-date.pipe';
import { labelInk } from '../../shared/page/colors';
import { LinkDirective } from '../../shared/page/link.directive';
import { MarkComponent } from '../../shared/page/mark.component';
import { TaskBulkService } from '../bulk/task-bulk.service';
import { injectWords, responsibleList, statusTones } from '../task-texts';
import { TaskWorkService } from '../task-work.service';
import { canStart, isClosed, isPressing, isPutAside, isRunning, type Task } from '../task.model';

/** A card on the task board. It must not hold any state, because virtual scrolling reuses it for other tasks. */
@Component({
  selector: 'task-list-item',
  imports: [LinkDirective, MarkComponent, MatIcon, ShownDatePipe],
  templateUrl: './task-list-item.component.html',
  styleUrl: './task-list-item.component.scss',
})
export class TaskListItemComponent {
  readonly #clock = inject(Clock);
  readonly #config = inject(ConfigService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #injector = inject(Injector);
  readonly #login = inject(LoginService);
  readonly #roomAddress = injectSetUpAddress('room');
  readonly #buildingAddress = injectSetUpAddress('buildings');
  readonly #notices = inject(NoticeService);
  protected readonly work = inject(TaskWorkService);

  readonly task = input.required<Task>();

  protected readonly onBoard: boolean = true;
  protected readonly ticks = inject(TaskBulkService).selectedTasksForBulkUpdate;
  protected readonly words = injectWords();
  protected readonly labelInk = labelInk;
  protected readonly entry = computed(() => this.work.entryOf(this.task()));
  protected readonly note = computed(() => this.work.notes()[this.entry()?.maintenanceWorklogId ?? 0]);

  /** The texts and links of the card. A link is shown only if the user may open its page. */
  protected readonly card = computed(() => {
    const task = this.task();
    const { customerGuestInstanceId, reqcustomerGuestInstanceId, guestMasterId, customerTabletId, buildingtagId } =
      task;
    const link = (address: string, id: number | null | undefined) =>
      id && this.#login.may('recordManager') ? `${address}/${id}` : null;
    const roomFirst = this.#config.isOn('UI_TASKS_SHOWGUESTROOM') && (task.roomNum || reqcustomerGuestInstanceId);
    return {
      /** The end of each button's label for screen readers. It tells the buttons of different cards apart. */
      about: `: ${task.issueDesc?.slice(0, 60) ?? task.maintenanceId}`,
      guestLeads: Boolean(task.displayName) && !roomFirst,
      detailedRooms: this.#config.isOn('UI_GUESTMANAGER_DETAILEDROOMS'),
      page: `/main/task/${task.maintenanceId}`,
      checklistPage: `/main/task/${task.maintenanceId}/evaluation`,
      editPage: `/main/task/${task.maintenanceId}/update`,
      guestLink: link(this.words().stays, customerGuestInstanceId) ?? link('/main/records/contact', guestMasterId),
      requestLink: link(this.words().stays, reqcustomerGuestInstanceId),
      roomLink: this.#roomAddress(customerTabletId),
      buildingLink: this.#buildingAddress(buildingtagId),
      building: task.buildingName || task.buildingLocation,
      responsible: responsibleList(task),
      tone: statusTones[task.maintenancestatusId],
      canStart: canStart(task),
      isRunning: isRunning(task),
      canUndo: isPutAside(task),
    };
  });
  protected readonly isPressing = computed(() => isPressing(this.task(), this.#clock.now()));
  protected readonly isOverdue = computed(
    () => !isClosed(this.task()) && Date.parse(this.task().duedate ?? '') < this.#clock.now(),
  );

  protected acknowledge(): void {
    this.work.acknowledgeTask(this.task()).subscribe({ error: (failure: unknown) => this.#notices.failed(failure) });
  }

  /** Opens the comment field before work is paused or completed. Without `ending`, it is closed. */
  protected ask(ending?: 'pause' | 'complete'): void {
    const entry = this.entry();
    if (!entry) return;
    this.work.note(entry, { ending });
    // On touch screens, the button gets the focus instead of the text field. Otherwise the keyboard would cover the button, and
    // most users enter no comment.
    const next = ending ? (matchMedia('(hover: hover)').matches ? 'textarea' : '.confirm') : '.actions button';
    afterNextRender(() => this.#element.querySelector<HTMLElement>(next)?.focus(), { injector: this.#injector });
  }

  protected end(): void {
    if (this.note()?.ending === 'pause') void this.work.stopTask(this.entry()!, this.task());
    else void this.work.completeTask(this.entry()!, this.task());
  }
}
